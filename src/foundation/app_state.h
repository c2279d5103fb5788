#pragma once
// What happens to the whole app, and what all folders may know of the player.

#include <functional>
#include <map>
#include <memory>

#include "models/locations.h"
#include "models/player.h"
#include "platform/run/time.h"
#include "platform/run/value.h"

namespace game {

struct GuildPlayerIntroModel;
struct VSSeasonModel;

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

}  // namespace game
