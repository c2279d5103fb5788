#pragma once
// What a player has done in a day, a week or a season: tasks are made of it.

#include "devserver/plays.h"

namespace game::devserver {

// Stored by their numbers: new ones go to the end.
enum class Counts { Plays, Wins, FullCombos, Perfects, Songs, Matches, MatchesWon };

struct Progress {
  std::map<std::string, int> counts;  // by Counts
  std::map<std::string, int> songs;   // sung in it
  std::map<std::string, bool> claimed;
  void Json(JsonFields& f) { f("counts", counts)("songs", songs)("claimed", claimed); }

  int Of(Counts what) const;
  void Take(const CountedPlay& play);
};

}  // namespace game::devserver
