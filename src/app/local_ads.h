#pragma once

#include "devserver/server.h"

namespace game {

// In place of an advertising network: cards of two seconds. The local server offers what can be had for them.
void UseLocalAds(devserver::Server* server);

}  // namespace game
