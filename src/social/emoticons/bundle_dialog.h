#pragma once

#include "models/reward.h"
#include "models/shop.h"
#include "platform/run/task.h"

namespace game {

Task<std::optional<Rewards>> ShowEmoticonBundle(ShopBannerModel bundle);  // to look at, and to buy; none: he didn't

}  // namespace game
