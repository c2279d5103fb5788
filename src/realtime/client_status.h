#pragma once
// Where the player is. The server may ask at any time, also while the game is paused.

#include "platform/data/json.h"

namespace game {

platform::Json ClientStatus(const platform::Json* question = nullptr);  // from any thread
void UpdateClientStatus();                                              // after each change; also tells the server

}  // namespace game
