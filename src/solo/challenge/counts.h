#pragma once
// What a singer's challenge counts while it is sung. It lies with the play's assets.

#include "songs/play.h"

namespace game {

struct ChallengeCounts {
  bool has_hot = false, has_guards = false;  // the song has such notes
  int boss_hp = 100;                         // left
  int burnt = 0, guarded = 0, strikes = 0;   // notes that he hit
  static ChallengeCounts& Of(const Play& play);
  static void Begin(const Play& play);
};

std::string WishOf(const SingerChallenge& challenge);  // what it takes to win

}  // namespace game
