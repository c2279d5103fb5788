#pragma once
// How a singer arrives at a battle: with the effects that his player wears, one after the other.
//
//   const StageEffectPtr effect = co_await LoadEntryEffect(worn, Ranks::Gold);
//   co_await Arrive(container, {effect}, false);

#include "models/rank.h"
#include "models/role.h"
#include "stage/role_decor_container.h"
#include "stage/stage_effect.h"

namespace game {

// None for no effect, and for one that can't be had. The player's rank is for the effect that shows it.
Task<StageEffectPtr> LoadEntryEffect(std::optional<EntryEffectModel> effect, Ranks rank, std::stop_token stop = {});
// Waits until the singer is there. It ends with whoever awaits it, and the singer is himself again.
Task<> Arrive(Ref<RoleDecorContainer> singer, std::vector<StageEffectPtr> effects, bool left);

}  // namespace game
