#pragma once
// What lower folders need of higher ones. A hook does nothing until its owner installs itself, in its own file:
//
//   const Install kLog([] { Report::UploadLog = ServerLogManager::Report; });
//
// A caught error goes to ReportError() of the engine layer, which judges it and may hand it on to Report::Exception.

#include <map>
#include <optional>

#include "models/locations.h"
#include "platform/data/bundle.h"
#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

struct StageMetaModel;

struct Install {
  explicit Install(void (*set)()) { set(); }
};

// To the developers.
struct Report {
  static inline std::function<void(std::exception_ptr)> Exception = [](auto) {};  // one that nobody expected
  static inline std::function<void(std::string name, std::string label, Json extra, std::string refer)> Event =
      [](auto, auto, auto, auto) {};
  static inline std::function<void(bool save_first)> UploadLog = [](auto) {};
  static inline std::function<std::string()> AttributionId = [] { return std::string(); };
};

// To the player.
struct Prompt {
  static inline std::function<Task<bool>(std::exception_ptr)> Retry = [](auto) -> Task<bool> { co_return false; };
  static inline std::function<void(std::string message)> Alert = [](auto) {};
  static inline std::function<Scope()> LoadingMask = [] { return Scope(); };  // up until the last scope is closed
  static inline std::function<void()> Settings;  // shows them, with the log-in; none without such a dialog
};

// Modes that keep the bundles of their stages themselves open them here.
struct Content {
  static inline std::map<PlayMode, std::function<Task<std::optional<Bundle>>(const StageMetaModel&)>> OpenStage;
};

}  // namespace game
