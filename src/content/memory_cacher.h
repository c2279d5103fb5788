#pragma once

#include <algorithm>
#include <list>
#include <optional>

namespace game {

// The last few things loaded, the oldest first.
template <class Key, class T>
class MemoryCacher {
 public:
  explicit MemoryCacher(size_t count) : count_(count) {}

  std::optional<T> CheckCacheIfHas(const Key& key) const {
    const auto kept = std::ranges::find(kept_, key, &Entry::first);
    return kept == kept_.end() ? std::nullopt : std::optional(kept->second);
  }
  void Add(const Key& key, T value) {
    if (const auto kept = std::ranges::find(kept_, key, &Entry::first); kept != kept_.end())
      kept->second = std::move(value);
    else kept_.emplace_back(key, std::move(value));
    if (kept_.size() > count_) kept_.pop_front();
  }
  void Clear() { kept_.clear(); }

 private:
  using Entry = std::pair<Key, T>;
  size_t count_;
  std::list<Entry> kept_;
};

}  // namespace game
