#pragma once

#include "devserver/server.h"

namespace game::devserver {

Json DescribePools(const Request& request);  // as members of the shop, by zone

}  // namespace game::devserver
