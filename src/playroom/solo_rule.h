#pragma once
// What a mode adds to a song that is sung alone. It lies above the lanes, and ends with their room:
//
//   const SoloRuleKind kChallenge{PlayMode::RoleChallenge, [](Object hud, SoloPlay& play) -> SoloRule* {
//                                   return Open<ChallengeRule>(hud, play);
//                                 }};

#include "platform/run/registry.h"
#include "platform/tree/view.h"
#include "playroom/core/solo_play.h"

namespace game {

struct SoloRule : platform::View {
  virtual void Follow(double /*now*/) {}                     // each frame of the song; ms of music time
  virtual void Recorded(const Note&) {}                      // a judgement was counted
  virtual void Scored(GameDetailKeyType, EffectNodeType) {}  // it was a good one
  virtual void Fallen(bool /*lies_there*/) {}                // a revival is offered, or was answered
};

struct SoloRuleKind : platform::Registered<SoloRuleKind, PlayMode> {
  SoloRule* (*open)(platform::Object hud, SoloPlay& play);
};

}  // namespace game
