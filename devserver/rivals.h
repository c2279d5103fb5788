#pragma once
// Recorded rivals, for all matches of two: ranked ones and the arena.

#include "devserver/performance.h"
#include "devserver/season.h"

namespace game::devserver {

struct Rival {
  Json user;
  VSRankModel rank;
  Performance performance;
};
Rival SingerAt(const Request& request, int height, double skill, const std::string& sid, PlayType side);

// As the game is told of it. The player sings the other side of the rival's song.
Json Describe(const Request& request, const std::string& match, const Rival& rival);

Verdict Compare(int64_t own, int64_t his);
Verdict Judge(const Performance& rival, const Json& play);  // of the player's report

}  // namespace game::devserver
