#pragma once
// Where the player is. Screens say so as the player moves; others read AppState.

#include "foundation/app_state.h"
#include "foundation/singleton.h"

namespace game {

class AppManager : public Singleton<AppManager> {
 public:
  void Dispose() { AppState::App = AppLocation::TabMain, AppState::Game = GameLocation::Prepare; }

  static void ChangeAppLocation(AppLocation app) { ChangeLocation(app, AppState::Game); }
  static void ChangeLocation(AppLocation app, GameLocation game) {
    Instance();  // a restart of the game begins at home again
    if (app == AppState::App && game == AppState::Game) return;
    AppState::App = app;
    AppState::Game = game;
    LocationChanged();
  }
  static inline AppEvent LocationChanged;  // after both are set
};

}  // namespace game
