#pragma once
// What the boss fight shows outside the song.

#include "modes/bossfight/boss_fight.h"

namespace game {

void ShowWeek(Object screen, Room& room);       // where all prepare: the bosses, whom one has beaten, the assault
void ShowChallenge(Object screen, Room& room);  // while it loads: the boss, and what it takes to win
void ShowWeeklyBosses(const BossRound& round);
void ShowBeaten(const std::string& collection);  // everybody who can be beaten, and what the first win brings
void ShowAssault(Ref<Room> room);                // to be the boss oneself
bool OfferAssault(Ref<Room> room);               // once: a dialog that leads there

}  // namespace game
