#pragma once
// What the game tells its makers, sent to the game's server in batches. What waits survives the end of the game.

#include <optional>
#include <string>

#include "platform/data/json.h"

namespace game {

struct LogEvent {
  static LogEvent Create(std::string event, std::string label);  // with ids of its own, at the present time

  std::string logID, sessionId;
  int64_t ts = 0;  // ms since 1970, by the device's clock
  bool isActive = true;
  std::string event, label;
  std::optional<std::string> openURL;  // of a notification that was followed
  std::optional<std::string> refer;    // from where the player came
  platform::Json extra;
  int retryCount = 0;

  void Json(platform::JsonFields& f);
};

struct ServerLogManager {
  static void Init();  // once: takes over what an earlier run has saved
  static void Log(LogEvent event);
  static void Report(bool save_first);  // uploads; one upload at a time
  static bool IsReporting();
  static void Save();
  static void OnAppPause() { Report(true); }
};

}  // namespace game
