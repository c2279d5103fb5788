#pragma once
// Players like each other after a battle. The server tells everybody who was there.
//
//   const Scope held = HoldLikes();   // while a result is still coming in
//   Emoticons::Instance().Like(rival);

#include "platform/run/life.h"

namespace game {

[[nodiscard]] Scope HoldLikes();  // those that arrive meanwhile show afterwards

}  // namespace game
