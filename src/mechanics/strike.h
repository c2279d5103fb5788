#pragma once
// One acts, others suffer, a while later all is as before: attacks, kills, god skills, NPCs, ends of phases. Who is struck
// drips, sneezes or is painted over, and laughs about it a moment later.

#include "battle/battle_room.h"

namespace game {

Task<> Strike(Ref<Actor> attacker, std::vector<Ref<Actor>> victims, StageEffectPtr effect,  // no attacker: a guest's
              float beaten = Actor::GhostTime());                                           // s
std::vector<Ref<Actor>> ActorsOf(const Match& match, PlayType side);
std::vector<Ref<Actor>> VictimsOf(const Match& match, PlayType side);  // a god who helps a team is above it
// Of each place who has won and who has lost; who has nobody opposite is left out.
struct Pair {
  const Fighter *winner, *loser;
};
std::vector<Pair> PairsOf(const Match& match, PlayType winner);

inline constexpr const char* kStrike = "s12_mid_effect_config";  // in the bundle of an attack
StageEffectPtr OwnEffect(const Match& match,
                         const Fighter& fighter);  // a strike or a shield that counts in this season; or none
StageEffectPtr CommonStrike(const std::string& folder = "sponge", const std::string& name = kStrike);  // of all others

uint32_t HashOf(std::string_view id);  // the same at every screen, for what looks like chance

// Fills by good hits; then something happens. Kill energy, giants, healing, god skills, assault.
struct Charge {
  float step = 0.05f, value = 0;
  bool Full() const { return value >= 1 - 1e-4f; }
  bool Add() { return value < 1 && (value += step, Full()); }  // true when it has just become full
  bool Release() { return Full() && (value = 0, true); }
};

float FullCharge(int64_t steps);  // hits that fill one: so many as a setting says, or that share of these

}  // namespace game
