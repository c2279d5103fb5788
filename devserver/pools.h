#pragma once

#include "devserver/server.h"

namespace game::devserver {

Json DescribePools(const Request& request);  // as members of the shop, by zone
bool TicketsDraw(const Request& request);    // is there anything left that they bring?

}  // namespace game::devserver
