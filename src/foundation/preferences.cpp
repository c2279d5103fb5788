#include "foundation/preferences.h"

#include <charconv>
#include <map>

#include "platform/data/json.h"
#include "platform/data/preferences.h"

namespace game {
namespace {

template <class T>
struct Dictionary {
  const char* stored_as;
  std::map<std::string, T> values;

  void Read() {
    const std::string text = Prefs().GetText(stored_as);
    if (text.empty()) return;
    values.clear();
    values = ParseJson<std::map<std::string, T>>(text);
  }
  // An empty one too, or deleted keys would come back.
  void Write() const {
    if (!values.empty() || Prefs().Has(stored_as)) Prefs().SetText(stored_as, ToJson(values));
  }
  template <class ReadEntry>
  const T& Get(const std::string& key, ReadEntry read_entry) {
    const auto found = values.find(key);
    return found != values.end() ? found->second : values[key] = read_entry();
  }
};

Dictionary<std::string> strings{"PPSM.SSD"};
Dictionary<int32_t> ints{"PPSM.SID"};
Dictionary<float> floats{"PPSM.SFD"};

}  // namespace

using Store = PlayerPrefsSaveManager;

// A damaged text costs its own dictionary, not the start of the game.
void Store::ReadData() {
  const bool old = !Prefs().Has(strings.stored_as);
  Guarded([] { strings.Read(); });
  if (old) Guarded(ClearOldData);
  Guarded([] { floats.Read(); });
  Guarded([] { ints.Read(); });
}

void Store::SetData() {
  strings.Write();
  ints.Write();
  floats.Write();
}

void Store::Save() {
  SetData();
  Guarded([] { Prefs().Flush(); });
}

std::string Store::GetString(const std::string& key, const std::string& otherwise) {
  return strings.Get(key, [&] { return Prefs().GetText(key, otherwise); });
}
int32_t Store::GetInt(const std::string& key, int32_t otherwise) {
  return ints.Get(key, [&] { return Prefs().GetInt(key, otherwise); });
}
float Store::GetFloat(const std::string& key, float otherwise) {
  return floats.Get(key, [&] { return Prefs().GetFloat(key, otherwise); });
}
bool Store::GetBool(const std::string& key, bool otherwise) { return GetInt(key, otherwise) != 0; }
int64_t Store::GetLong(const std::string& key, int64_t otherwise) {
  const std::string text = GetString(key, std::to_string(otherwise));
  int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? number : otherwise;
}

void Store::SetString(const std::string& key, const std::string& value) { strings.values[key] = value; }
void Store::SetInt(const std::string& key, int32_t value) { ints.values[key] = value; }
void Store::SetFloat(const std::string& key, float value) { floats.values[key] = value; }
void Store::SetBool(const std::string& key, bool value) { SetInt(key, value); }
void Store::SetLong(const std::string& key, int64_t value) { SetString(key, std::to_string(value)); }

bool Store::HasIntKey(const std::string& key) { return ints.values.contains(key); }

void Store::DeleteKey(const std::string& key) {
  Prefs().Delete(key);
  strings.values.erase(key);
  ints.values.erase(key);
  floats.values.erase(key);
}

void Store::DeleteAll() {
  strings.values.clear();
  ints.values.clear();
  floats.values.clear();
  Prefs().DeleteAll();
  Wiped();
}

std::string Store::GetStringWithoutStore(const std::string& key, const std::string& otherwise) {
  return Prefs().GetText(key, otherwise);
}
void Store::SetStringWithoutStore(const std::string& key, const std::string& value) { Prefs().SetText(key, value); }

}  // namespace game
