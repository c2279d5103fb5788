#pragma once
// What a member may do in his guild, and with whom.

#include "models/player.h"

namespace game {

struct Right {
  enum : int {
    Transfer = 2,
    Remove = 4,
    Quit = 8,
    Disband = 16,
    AnswerApplicants = 32,
    InviteMembers = 64,
    EditName = 128,
    EditDescription = 256,
    EditRule = 512,
    AssignViceLeader = 1024,
    SeeLevelUp = 2048,
  };
};

constexpr int Rights(GuildDuty duty) {
  using R = Right;
  constexpr int kOfBoth =
      R::Remove | R::AnswerApplicants | R::InviteMembers | R::EditDescription | R::EditRule | R::SeeLevelUp;
  if (duty == GuildDuty::Leader) return kOfBoth | R::Transfer | R::Disband | R::EditName | R::AssignViceLeader;
  return duty == GuildDuty::ViceLeader ? kOfBoth | R::Quit : int(R::Quit);
}

// What one member may do to another, or to himself.
constexpr int Allowed(GuildDuty me, GuildDuty other, bool self) {
  const int mine = Rights(me) & (self ? Right::Quit | Right::Disband : Right::Transfer | Right::AssignViceLeader);
  return int(me) > int(other) ? mine | Right::Remove : mine;
}

}  // namespace game
