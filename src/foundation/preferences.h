#pragma once
// The game's settings and marks. Three dictionaries in memory, each stored as one JSON text, in front of the engine
// layer's preferences. A write reaches them with SetData() and the disk with Save(). Main thread only.
//
//   const PlayerPrefNormalBool kGuideShown{"Pref.Guide.Shown", false};
//   if (!kGuideShown) kGuideShown = true;

#include <string>

#include "platform/run/value.h"

namespace game {

struct PlayerPrefsSaveManager {
  static void ReadData();  // takes the stored state; what was not written meanwhile is lost
  static void SetData();
  static void Save();  // what the disk refuses is reported, and stays for the next time

  // The first read of a missing key fixes its value, the default included.
  static std::string GetString(const std::string& key, const std::string& otherwise = "");
  static int32_t GetInt(const std::string& key, int32_t otherwise = 0);
  static float GetFloat(const std::string& key, float otherwise = 0);
  static bool GetBool(const std::string& key, bool otherwise = false);
  static int64_t GetLong(const std::string& key, int64_t otherwise = 0);
  static void SetString(const std::string& key, const std::string& value);
  static void SetInt(const std::string& key, int32_t value);
  static void SetFloat(const std::string& key, float value);
  static void SetBool(const std::string& key, bool value);
  static void SetLong(const std::string& key, int64_t value);

  static bool HasIntKey(const std::string& key);
  static void DeleteKey(const std::string& key);
  static void DeleteAll();

  // Past the dictionaries.
  static std::string GetStringWithoutStore(const std::string& key, const std::string& otherwise = "");
  static void SetStringWithoutStore(const std::string& key, const std::string& value);

  static inline Signal<> Wiped;                              // after DeleteAll: forget what was read before
  static inline std::function<void()> ClearOldData = [] {};  // the stored values may be older than the dictionaries
};

template <class T>
class PlayerPrefNormal {
 public:
  using Store = PlayerPrefsSaveManager;
  PlayerPrefNormal(std::string key, T otherwise) : key_(std::move(key)), default_(std::move(otherwise)) {}

  T Get() const {
    if constexpr (std::is_same_v<T, bool>) return Store::GetBool(key_, default_);
    else if constexpr (std::is_same_v<T, int32_t>) return Store::GetInt(key_, default_);
    else if constexpr (std::is_same_v<T, int64_t>) return Store::GetLong(key_, default_);
    else if constexpr (std::is_same_v<T, float>) return Store::GetFloat(key_, default_);
    else return Store::GetString(key_, default_);
  }
  void Set(const T& value) const {
    if constexpr (std::is_same_v<T, bool>) Store::SetBool(key_, value);
    else if constexpr (std::is_same_v<T, int32_t>) Store::SetInt(key_, value);
    else if constexpr (std::is_same_v<T, int64_t>) Store::SetLong(key_, value);
    else if constexpr (std::is_same_v<T, float>) Store::SetFloat(key_, value);
    else Store::SetString(key_, value);
  }
  operator T() const { return Get(); }
  const PlayerPrefNormal& operator=(const T& value) const { return Set(value), *this; }

 private:
  std::string key_;
  T default_;
};
using PlayerPrefNormalBool = PlayerPrefNormal<bool>;
using PlayerPrefNormalInt = PlayerPrefNormal<int32_t>;
using PlayerPrefNormalLong = PlayerPrefNormal<int64_t>;
using PlayerPrefNormalFloat = PlayerPrefNormal<float>;
using PlayerPrefNormalString = PlayerPrefNormal<std::string>;

}  // namespace game
