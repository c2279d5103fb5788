/*
 * Keeps typed values in a map and stores them as lines of text, headed by a digest that shows
 * whether the file is whole. The constructor reads the file, or its copy when the digest doesn't
 * match. Setters change only the map and raise changed_, and Flush writes both files when that
 * flag is set. Prefs opens the one shared instance on first use.
 */
#include "platform/data/preferences.h"

#include <charconv>
#include <memory>
#include <optional>
#include <sstream>
#include <utility>

#include "platform/data/digest.h"
#include "platform/data/files.h"

namespace platform {

namespace {

// A text that can't be read, or doesn't fit T, gives 0.
template <class T>
T Number(std::string_view text) {
  T number{};
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

template <class T>
std::string Text(T number) {
  char text[32];
  return {text, std::to_chars(text, text + sizeof(text), number).ptr};
}

constexpr const char* kCopy = ".copy";

// The first line is the digest of all others. None when the file is not as it was written.
std::optional<std::string> ReadWhole(const std::string& file) {
  // A missing file gives an empty text, which has no line end and so fails like a damaged one.
  const std::string text = FileExists(file) ? ReadFile(file) : "";
  const size_t end = text.find('\n');
  if (end == text.npos || text.substr(0, end) != Md5(text.substr(end + 1))) return std::nullopt;
  return text.substr(end + 1);
}

std::string ReadBest(const std::string& file) {
  if (const auto text = ReadWhole(file)) return *text;
  if (const auto text = ReadWhole(file + kCopy)) return *text;
  return FileExists(file) ? ReadFile(file) : "";  // of a version that wrote no digest, or what is left
}

}  // namespace

// One entry a line: the type's letter, the escaped key, the value. Texts may hold any bytes, so they are escaped too.
Preferences::Preferences(std::string file) : file_(std::move(file)) {
  std::istringstream lines(ReadBest(file_));
  for (std::string line; std::getline(lines, line);) {
    // In "i volume 5" the search from index 2 finds the space at 8, so the key is "volume" and the
    // value "5". This needs escaped keys without spaces, and keys and texts without line breaks.
    const size_t end = line.find(' ', 2);
    if (end == line.npos) continue;
    const std::string key = UnescapeQuery(line.substr(2, end - 2)), value = line.substr(end + 1);
    if (line[0] == 't') entries_[key] = UnescapeQuery(value);
    if (line[0] == 'i') entries_[key] = Number<int32_t>(value);
    if (line[0] == 'f') entries_[key] = Number<float>(value);
  }
}

template <class T>
T Preferences::Get(const std::string& key, T otherwise) const {
  const auto found = entries_.find(key);
  if (found == entries_.end()) return otherwise;
  const T* value = std::get_if<T>(&found->second);
  return value ? *value : otherwise;
}

std::string Preferences::GetText(const std::string& key, const std::string& otherwise) const {
  return Get(key, otherwise);
}
int32_t Preferences::GetInt(const std::string& key, int32_t otherwise) const { return Get(key, otherwise); }
float Preferences::GetFloat(const std::string& key, float otherwise) const { return Get(key, otherwise); }

void Preferences::Set(const std::string& key, Entry value) {
  const auto found = entries_.find(key);
  // Equality covers the type too, so an int 1 over a float 1 is a change. An equal value spares
  // the next flush the writing.
  if (found != entries_.end() && found->second == value) return;
  entries_.insert_or_assign(key, std::move(value));
  changed_ = true;
}
void Preferences::SetText(const std::string& key, std::string value) { Set(key, std::move(value)); }
void Preferences::SetInt(const std::string& key, int32_t value) { Set(key, value); }
void Preferences::SetFloat(const std::string& key, float value) { Set(key, value); }

void Preferences::Delete(const std::string& key) { changed_ |= entries_.erase(key) > 0; }

void Preferences::DeleteAll() {
  changed_ |= !entries_.empty();
  entries_.clear();
}

void Preferences::Flush() {
  if (!changed_) return;
  std::string lines;
  for (const auto& [key, entry] : entries_) {
    const std::string name = ' ' + EscapeQuery(key) + ' ';
    if (const auto* text = std::get_if<std::string>(&entry)) lines += 't' + name + EscapeQuery(*text);
    if (const auto* value = std::get_if<int32_t>(&entry)) lines += 'i' + name + Text(*value);
    if (const auto* value = std::get_if<float>(&entry)) lines += 'f' + name + Text(*value);
    lines += '\n';
  }
  // The digest covers the entry lines only. With no entries it still heads a valid file, so
  // deleted values don't come back from the copy.
  lines.insert(0, Md5(lines) + '\n');
  WriteFile(file_, lines);
  WriteFile(file_ + kCopy, lines);
  // Cleared last: when a write throws, the flag stays and the next flush tries again.
  changed_ = false;
}

namespace {
std::unique_ptr<Preferences> preferences;
}

Preferences& Prefs() {
  if (!preferences) ReopenPrefs();
  return *preferences;
}

// Destroys the former instance, so a reference kept from Prefs() dangles afterwards.
void ReopenPrefs() { preferences = std::make_unique<Preferences>(PersistentDirectory() + "/preferences"); }

}  // namespace platform
