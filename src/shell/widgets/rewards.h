#pragma once
// Shows what was won. All return when the player has seen it, however he closed them. What an order brought is counted
// already; points of activities come without a dialog.

#include "models/goods.h"
#include "models/reward.h"
#include "platform/ui/widgets.h"

namespace game {

struct ProbabilitiesModel;

platform::Task<> ShowRewards(Rewards rewards);          // one after another, with EX levels and opened challenges
platform::Task<> ShowRewardsTogether(Rewards rewards);  // in one dialog; EX levels follow
// From a box. False: the player skips those that are to follow.
platform::Task<bool> OpenGift(RewardModel reward, bool others_follow = false);
platform::Task<> ListGifts(Rewards rewards);        // in one dialog
platform::Task<> OpenGifts(Rewards rewards);        // each from its box, until skipped; then the list of several, and
platform::Task<> ShowWhatFollows(Rewards rewards);  // EX levels, characters that came along, opened challenges

// Nobody leaves a result before he has seen what it brings: until the scope ends, no button in these places can be
// pressed.
//
//   const Scope held = HoldButtons({ok, more});
//   co_await ShowRewards(rewards);
[[nodiscard]] platform::Scope HoldButtons(const std::vector<platform::Object>& places);

void ShowOdds(std::vector<ProbabilitiesModel> prizes);         // of a lottery
void ShowRolesOf(const std::vector<Goods<RoleModel>>& goods);  // a tap leads to one of them on the character page

}  // namespace game
