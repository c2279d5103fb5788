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
#include "platform/run/value.h"

namespace game {

struct GuildPlayerIntroModel;
struct StageMetaModel;
struct VSSeasonModel;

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

// What higher folders know and lower ones send or judge by.
struct AppState {
  static inline Value<AppLocation> App = AppLocation::TabMain;
  static inline Value<GameLocation> Game = GameLocation::Prepare;
  static inline PlayMode Mode = PlayMode::Stage;              // of the last prepared play
  static inline std::shared_ptr<const VSSeasonModel> Season;  // the present one of the versus mode; none: none is known
  static int SeasonID();                                      // its number, or 0
  static inline Value<int> Relics, Divinity;                  // the player's: relics call gods, gods bless for divinity
  static inline Value<std::shared_ptr<const GuildPlayerIntroModel>> Guild;        // none: the player is in none
  static inline std::function<bool()> IgnoreTouchEnabled = [] { return false; };  // menus take several fingers, too
  static inline std::function<int64_t()> ServerTime = UnixTimeMs;
};

// Listeners in the order of their places, wherever they are written:
//   const Scope kSaveHints = AppEvents::Pause.On(40, [] { HintTagHelper::Save(); });
class AppEvent {
 public:
  [[nodiscard]] Scope On(int place, std::function<void()> listener) {
    return places_[place].Subscribe(std::move(listener));
  }
  void operator()() const {
    for (const auto& [place, listeners] : places_) listeners();
  }

 private:
  std::map<int, Signal<>> places_;
};

struct AppEvents {
  static inline AppEvent LoginRefused, SeasonOutdated;  // said by the server
  static inline AppEvent AccountSwitch;                 // what is still connected as the old account must go
  static inline AppEvent Pause, Resume, Quit;           // paused while the game can't be seen
  static inline AppEvent FocusLost;                     // to another window; the game goes on
};

// Modes that keep the bundles of their stages themselves open them here.
struct Content {
  static inline std::map<PlayMode, std::function<Task<std::optional<Bundle>>(const StageMetaModel&)>> OpenStage;
};

}  // namespace game
