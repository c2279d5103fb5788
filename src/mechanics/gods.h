#pragma once
// Gods in battles of others: one is sung to sleep, another helps a team by what is in his box.

#include "battle/match.h"
#include "stage/stage_effect.h"

namespace game {

bool IsGod(const Fighter& fighter);
bool AgainstGod(const Match& match);                                   // he is who they sing to sleep
StageEffectPtr FromBox(Match& match, const Fighter& god, int number);  // by chance, and the same at every screen

}  // namespace game
