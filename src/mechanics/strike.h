#pragma once
// One acts, others suffer, a while later all is as before: attacks, kills, god skills, NPCs, ends of phases.

#include "battle/battle_room.h"

namespace game {

Task<> Strike(Ref<Actor> attacker, std::vector<Ref<Actor>> victims, StageEffectPtr effect);
std::vector<Ref<Actor>> ActorsOf(const Match& match, PlayType side);

// Fills by good hits; then something happens. Kill energy, giants, healing, god skills, assault.
struct Charge {
  float step = 0.05f, value = 0;
  bool Add() { return value < 1 && (value += step) >= 1 - 1e-4f; }  // true when it has just become full
  bool Release() { return value >= 1 - 1e-4f && (value = 0, true); }
};

}  // namespace game
