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

  static bool HasStringKey(const std::string& key);
  static bool HasIntKey(const std::string& key);
  static bool HasKey(const std::string& key);  // as an entry of its own, outside the dictionaries
  static void DeleteKey(const std::string& key);
  static void DeleteAll();

  // Past the dictionaries.
  static std::string GetStringWithoutStore(const std::string& key, const std::string& otherwise = "");
  static void SetStringWithoutStore(const std::string& key, const std::string& value);

  static inline Signal<> Wiped;  // after DeleteAll: forget what was read before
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

// Keys that several folders share.
struct PrefKeyCenter {
  static constexpr const char* VS_PASS_NOT_FIRST_ENTER = "Pref.VSPass.VS_PASS_NOT_FIRST_ENTER";  // with "_" and the season
  static constexpr const char* VS_TeamRoles_CacheRoles = "Pref.VS.TeamRole.CacheRoles";
  static constexpr const char* NEED_PUSH_QUEUE_DESCRIPTION_DIALOG = "need.push.queue.description.dialog";
  static constexpr const char* VS_SEASON_DESCRIPTION = "Pref.VS.Season.Description";
  static constexpr const char* VS_SEASON_DESCRIPTION_DETAIL = "Pref.VS.Season.Description.Detail";
  static constexpr const char* VS_IS_IN_VERSUS_GAME = "Pref.ZodezaRadori.IsInVersusGame";
  static constexpr const char* VS_S_TOKEN = "Pref.ZodezaRadori.Stoken";
  static constexpr const char* VS_LAST_MATCH_ID = "Pref.ZodezaRadori.last.match.id.saved";
  static constexpr const char* VS_LAST_MATCH_ROOM_ID = "Pref.ZodezaRadori.last.match.room.id";
  static constexpr const char* VS_LAST_MATCH_TYPE = "Pref.ZodezaRadori.last.match.type";
  static constexpr const char* ARENA_IN_ARENA_GAME = "Pref.Arena.IsInArenaGame";
  static constexpr const char* ARENA_LAST_TICKET_ID = "Pref.Arena.LastTicketID";
  static constexpr const char* ONLINE_VS_LAST_ROOM_ID = "Pref.OnlineVS.LastRoomID";
  static constexpr const char* PREF_KEY_LAST_SIGN_IN_PLATFORM = "Pref.SignIn.LastSignInPlatform";
  static constexpr const char* PREF_KEY_IS_SIGNIN = "Pref.SignIn.IsSignIn";
  static constexpr const char* PREF_KEY_IS_SIGN_OUT_PLATFORM = "Pref.SignIn.IsSignOutPLATFORM";
  static constexpr const char* BEGINNER_GUIDER_SHOWED = "Pref.BeginnerGuider.Showed";
  static constexpr const char* HOLIDAY_LAST_POPUP_HOLIDAY_ID = "Pref.Holiday.last.popup.holiday.id";
  static constexpr const char* HOLIDAY_LAST_POPUP_SHOWN_TIMESTAMP = "Pref.Holiday.last.popup.shown.timestamp";
  static constexpr const char* GUILD_LAST_ID = "Pref.Guild.last.id";
  static constexpr const char* GUILD_LAST_STARTUP_POPUP_TYPE = "Pref.Guild.last.start.popup.type";
  static constexpr const char* GUILD_LAST_APPLY_VIEWED_TS = "Pref.Guild.last.apply.viewed";
  static constexpr const char* GUILD_LAST_INVITE_VIEWED_TS = "Pref.Guild.last.invite.viewed";
  static constexpr const char* TRIAL_LAST_POPUP_TRIAL_ID = "Pref.Trial.last.popup.trial.id";
  static constexpr const char* TRIAL_LAST_POPUP_SHOWN_TIMESTAMP = "Pref.Trial.last.popup.shown.timestamp";
};

}  // namespace game
