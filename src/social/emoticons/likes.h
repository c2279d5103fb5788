#pragma once
// Players like each other after a battle. The server tells everybody who was there.
//
//   const Scope held = HoldLikes();   // while a result is still coming in
//   Emoticons::Instance().Like(rival);

#include "models/player.h"
#include "platform/run/life.h"

namespace game {

void ShowLike(const PlayerInfoModel& from, const PlayerInfoModel& to);
[[nodiscard]] Scope HoldLikes();  // those that arrive meanwhile show afterwards

}  // namespace game
