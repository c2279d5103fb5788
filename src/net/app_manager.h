#pragma once
// Where the player is. Screens say so as the player moves; others read AppState.

#include "foundation/app_state.h"
#include "foundation/singleton.h"

namespace game {

class AppManager : public Singleton<AppManager> {
 public:
  void Dispose() { AppState::App = CameFrom = AppLocation::TabMain, AppState::Game = GameLocation::Prepare; }

  static void ChangeAppLocation(AppLocation app) { ChangeLocation(app, AppState::Game); }
  static void ChangeLocation(AppLocation app, GameLocation game) {
    Instance();  // a restart of the game begins at home again
    if (app == AppState::App && game == AppState::Game) return;
    if (app != AppState::App && AppState::App > AppLocation{}) CameFrom = AppState::App;
    AppState::App = app;
    AppState::Game = game;
    LocationChanged();
  }
  static inline AppEvent LocationChanged;                     // after both are set
  static inline AppLocation CameFrom = AppLocation::TabMain;  // the latest mode that was left
};

}  // namespace game
