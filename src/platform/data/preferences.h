#pragma once
// Small values that outlive the run. Sets are seen at once and reach the disk with the next flush: the frame loop
// flushes on pause and on quit. A copy lies beside the file, for the day when that is damaged. Main thread only.

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace platform {

class Preferences {
 public:
  explicit Preferences(std::string file);  // reads what is there

  // The default also answers for an entry of another type.
  std::string GetText(const std::string& key, const std::string& otherwise = "") const;
  int32_t GetInt(const std::string& key, int32_t otherwise = 0) const;
  float GetFloat(const std::string& key, float otherwise = 0) const;
  void SetText(const std::string& key, std::string value);
  void SetInt(const std::string& key, int32_t value);
  void SetFloat(const std::string& key, float value);
  bool Has(const std::string& key) const { return entries_.count(key) > 0; }
  void Delete(const std::string& key);
  void DeleteAll();
  void Flush();  // throws FileError; the file on disk is then still the old one

 private:
  using Entry = std::variant<std::string, int32_t, float>;
  template <class T>
  T Get(const std::string& key, T otherwise) const;
  void Set(const std::string& key, Entry value);

  std::string file_;
  std::map<std::string, Entry> entries_;
  bool changed_ = false;
};

Preferences& Prefs();  // the game's own
void ReopenPrefs();    // forgets what was not flushed and reads the file again, as a new start of the game does

}  // namespace platform
