#pragma once
// Some singers ask to be sung against, each with one thing that is his: notes to leave alone, to guard, or fast runs.

#include "devserver/server.h"
#include "models/role.h"

namespace game::devserver {

struct Challenge {
  const char *rid, *title, *song, *prize;
  RoleChallengeMode mode;
  int flag;  // NoteActionFlag of some notes: 2 is hot, 4 asks for a guard; 0: of none
};
constexpr Challenge kChallenges[] = {
    {"midnight_cook", "Hands Off the Peppers", "penny_tram", "decor soup_pot", RoleChallengeMode::Default, 2},
    {"rain_fox", "Under One Umbrella", "neon_tide", "role rain_fox", RoleChallengeMode::Default, 4},
    {"deep_diver", "Tap the Helmet Open", "rooftop_sprint", "emoticon beaten", RoleChallengeMode::Attack, 0}};
inline std::string SidOf(const Challenge& challenge) { return std::string("challenge_") + challenge.rid + "-1"; }

// As the owned singer bears it; none for who asks nothing.
std::optional<RoleChallengePreviewModel> ChallengeOf(const Request& request, const RoleModel& role);

}  // namespace game::devserver
