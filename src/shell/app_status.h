#pragma once
// Lives through the whole run and hears when the game pauses, goes on and ends. Features of other folders hang on
// AppEvents; all that they change there is still saved.

#include "foundation/singleton_mono.h"

namespace game {

class AppStatus : public SingletonMono<AppStatus> {
 private:
  void Paused(bool paused) override;
  void Quitting() override;
  void Resume();
  void Refresh();
  void ShowAd();

  double refreshed_ = -1;  // when the player's data were last asked for, on the machine's clock
};

}  // namespace game
