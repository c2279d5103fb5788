#pragma once
// The app's settings that the server decides. Each has a default, so that a start without network plays as well; the
// last ones received hold until new ones come.
//
//   if (AppConfigManager::DecorEnable()) ...

#include "foundation/singleton.h"
#include "net/ab_manager.h"

namespace game {

// One setting. What cannot be read is reported.
template <class T>
struct ConfigKey {
  const char* name;
  T absent;
  T unreadable = absent;
  T operator()() const;
};

// Of the socket that the player keeps open through the whole run. Times in ms.
struct AppWebSocketConfig {
  int GeneralInterval = 5000;  // between signs of life
  int GamingInterval = 2000;   // the same in a game's room
  int GeneralToleranceTime = 600000;
  std::string GeneralWSURL = ABManager::WebSocketHost() + "/ws/home";
  void Json(JsonFields& f) {
    f("general_interval", GeneralInterval), f("gaming_interval", GamingInterval);
    f("general_tolerance_time", GeneralToleranceTime), f("general_ws_url", GeneralWSURL);
  }
};

class AppConfigManager : public Singleton<AppConfigManager> {
 public:
  AppConfigManager();
  Task<> FetchAsync(int timeout, std::function<void()> finished = {});  // timeout in s; never fails
  static Task<> DidFinishLaunchAsync(int timeout) { return Instance().FetchAsync(timeout); }
  static void DidFinishLaunch(std::function<void()> finished = {}) { Instance().FetchAsync(15, std::move(finished)); }

  static constexpr ConfigKey<bool>
      CloseTutorial{"gbjc", true},
      IgnoreTouchEnabled{"ignore_touch_enabled", false, true},
      NeedDebugTracker{"tc_1", false},
      CloseStoryMode{"close_story", false, true},
      IsStoryInternalADNeeded{"story_interval_ad", true},
      FastADFill{"fast_ad_fill", true},
      DecorEnable{"decor_enable", false, true},
      FeedbackEnable{"common_feedback_enable", true},
      AutoRefreshSeasonEnable{"auto_refresh_season_enable", true},
      WorldBossIdleClickEnable{"idle_click_enable", true},
      UseEndEffect{"use_end_effect", true},
      CanResetMatchType{"reset_match_type", false},
      PreWarmShader{"pre_warm_shader", true},
      DisableMAXAudioSessionExtra{"ad_max_disable_audio_session", false};

  static constexpr ConfigKey<int>
      RoomIDLength{"room_id_length", 6},
      DeleteLoginUserRemainDays{"delete_user_remain_days", 7},
      VSMatchTimeoutDuration{"vs_match_duration", 60},  // this and the next ones in s
      VSGodSlayingTimeoutDuration{"vs_god_slaying_duration", 120},
      VSLoadAssetTimeoutDuration{"vs_load_asset_duration", 120},
      VSLoadSelfAssetTimeoutDuration{"vs_self_load_asset_duration", 60},
      BossFightLoadingTimeoutDuration{"bossfight_load_duration", 120},
      BossFightLoadAssetTimeoutDuration{"bossfight_load_asset_duration", 32},
      WorldBossLoadingTimeoutDuration{"worldboss_load_duration", 120},
      TeamVSLoadingTimeoutDuration{"teamvs_load_duration", 120},
      WorldBossLoadAssetTimeoutDuration{"worldboss_load_asset_duration", 32},
      ArenaWSRetryInterval{"arena_ws_retry_interval", 3},
      APPWSRetryInterval{"app_ws_retry_interval", 10},
      AudioDspBuffer{"audio_dsp_buffer", 512},
      FriendPendingCountMaxNum{"friend_pending_count_max_num", 20},
      GoogleSignMethod{"google_sign_method", 0},
      GetFixedValue{"execute_fixed_value", 20},
      GetFixedType{"execute_fixed_type", 0},
      GetComboFixedValue{"combo_fixed_value", 100},
      GetHealerFixedValue{"healer_fixed_value", 100},
      GetAttackerFixedValue{"attacker_fixed_value", 50},
      GetMissReduceHp{"miss_reduce_hp", 3};

  static constexpr ConfigKey<float>
      GetNarrowWinScoreGap{"narrow_win_score_gap", 100},
      GetGhostDuration{"ghost_duration", 20},
      GetBuffDuration{"buff_duration", 20},
      ReduceAssaultEnergy{"reduce_energy", 0.2f},
      GetDuelAutoCancelTime{"duel_auto_cancel_seconds", 60};  // s

  static std::optional<int64_t> DeleteLoginUserRemainMs();
  static std::string ProgressMissingIntroductionURL();
  static std::optional<std::string> TryGetNeedUpgradeTrigger(const std::string& feature);  // the version that it needs
  static AppWebSocketConfig GetWebSocketConfig();
  static bool SHMS();

  // By name, for settings that one feature reads.
  static const Json& TryGetValue(const std::string& key) { return Instance().configs[key]; }  // null when absent
  static Json TryGetTree(const std::string& key);  // an object or a list; it may come as a text
  static std::optional<double> TryGetNumValue(const std::string& key);
  static int64_t TryGetLongValue(const std::string& key, int64_t otherwise);
  static bool TryGetBooleanValue(const std::string& key, bool otherwise) { return ConfigKey<bool>{key.c_str(), otherwise}(); }

 private:
  Task<> TryFetch(int timeout, std::function<void()> finished);
  Json configs;
};

}  // namespace game
