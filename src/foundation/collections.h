#pragma once
// The few things that the standard library lacks.

#include <algorithm>
#include <string>
#include <vector>

namespace game {

// The element at an index or under a key, or the default.
template <class T>
T GetValueWithDefaultValue(const std::vector<T>& list, int64_t index, std::type_identity_t<T> otherwise = {}) {
  return index >= 0 && index < std::ssize(list) ? list[index] : otherwise;
}
template <class Map>
  requires requires { typename Map::mapped_type; }
typename Map::mapped_type GetValueWithDefaultValue(const Map& map, const typename Map::key_type& key,
                                                   typename Map::mapped_type otherwise = {}) {
  const auto found = map.find(key);
  return found == map.end() ? otherwise : found->second;
}

template <class T>
void AddIfNotContains(std::vector<T>& list, const std::type_identity_t<T>& item) {
  if (std::ranges::find(list, item) == list.end()) list.push_back(item);
}
template <class T>
void RemoveIfContains(std::vector<T>& list, const std::type_identity_t<T>& item) {  // the first one
  if (const auto found = std::ranges::find(list, item); found != list.end()) list.erase(found);
}

// The first element of each key, in order.
template <class T, class KeyOf>
std::vector<T> DistinctBy(const std::vector<T>& list, KeyOf key_of) {
  std::vector<std::decay_t<std::invoke_result_t<KeyOf, const T&>>> seen;
  std::vector<T> kept;
  for (const T& item : list) {
    auto key = key_of(item);
    if (std::ranges::find(seen, key) != seen.end()) continue;
    seen.push_back(std::move(key));
    kept.push_back(item);
  }
  return kept;
}

// What follows the first match at or after a start, the first element after the last one; null without a match.
template <class T, class Matches>
const T* NextOrDefault(const std::vector<T>& list, size_t start, Matches matches) {
  for (size_t i = start; i < list.size(); ++i)
    if (matches(list[i])) return &list[(i + 1) % list.size()];
  return nullptr;
}

std::string IntToRoman(int number);  // "" below 1
std::string FirstLetters(std::string text, size_t bytes);  // as many whole ones as fit

}  // namespace game
