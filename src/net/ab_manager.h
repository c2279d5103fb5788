#pragma once
// Which variants of the game's experiments this device plays: built-in values, under those of the last run, under those
// that the remote configuration gives in this one. All of them ride on every request.

#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

enum class OpenADEnableOption : int64_t { All, Hot, Cold, None };

struct ABManager {
  // Of the server, without a path. The program sets them; the configuration may name others.
  static inline std::string OwnAPIHost, OwnWebSocketHost;
  static std::string APIHost();
  static std::string WebSocketHost();

  static Task<> Init();
  static bool IsFetched();            // in this run
  static bool FetchedFinishedOnce();  // the start need not wait any longer
  static void ForceSetFetchFinishedOnce();

  static const Json& GetABDict();
  static std::string SvAbValue();                // the server's own variants, joined
  static std::string TextOf(const Json& value);  // as requests carry it
  static int64_t TryGetValue(const std::string& key, int64_t otherwise);

  static OpenADEnableOption GetOpenADEnable();
  static int64_t GetOpenADMinLaunchCount() { return TryGetValue("open_ad_min_launch_count", 5); }
  static int64_t GetOpenADMinInstallDuration() { return TryGetValue("open_ad_min_install_duration", 43200); }  // s
  static int64_t GetOpenADMinShowInterval() { return TryGetValue("open_ad_min_show_interval", 180); }          // s
  static int64_t GetOpenADMinBackDuration() { return TryGetValue("open_ad_min_back_duration", 10); }           // s
  static int64_t GetOpenADMaxWaitDuration() { return TryGetValue("open_ad_max_wait_duration", 2); }            // s
  static int64_t GetFreeSongPolicy() { return TryGetValue("free_song_policy", 0); }  // 1: progressive
  static bool FastADDisable() { return GetABDict()["fast_ad_disable"].Bool(); }
  static int64_t WaterFallADDelay() { return GetABDict()["waterfall_ad_delay"].Int(2000); }  // ms
};

}  // namespace game
