#pragma once
// After the song of a world boss: all strike him, note by note, then the best one does; or he strikes back.

#include "mechanics/bonus_round.h"

namespace game {

std::unique_ptr<Mechanic> MakeBlows(std::shared_ptr<Match> match);  // for a round in which each hit strikes the others
std::vector<BonusRound> BlowRounds(const Match& match, const BonusCharts& charts, const Json& result);

enum class FightEnd {
  Undecided,
  Lost,
  Won,
  Survived
};  // the last only where singers have classes, and one still stands
FightEnd HowItEnded(const Json& conditions, const Json& met);

}  // namespace game
