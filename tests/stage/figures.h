#pragma once
// A figure of two boxes that has all moves of a character.

#include "platform/tree/scene.h"
#include "platform/tree/template.h"
#include "songs/play.h"

namespace game {

inline const std::string kAllMoves =
    "Idle 0.1\nleftSuccess 0.1\ndownSuccess 0.1\nupSuccess 0.1\nrightSuccess 0.1\n"
    "leftFail 0.1\ndownFail 0.1\nupFail 0.1\nrightFail 0.1\n";

inline Bundle Figures(std::map<std::string, std::string> more = {}) {
  std::map<std::string, std::string> parts{{"moves.txt", kAllMoves}};
  for (const char* name : {"BF_A", "BF_B", "GF_A", "BOSS_A", "Other_A", "Other_B", "BG_A", "BG_B", "Decor", "bf_play"})
    parts[std::string(name) + ".txt"] = "object " + std::string(name) + " x=1\n  image body width=2 height=3 y=1.5";
  parts.merge(more);
  return *Bundle::Read(PackBundle(parts));
}

inline std::string Move(Object figure) { return Animator(MovingPart(figure)).State(); }

}  // namespace game
