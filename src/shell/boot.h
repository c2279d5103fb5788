#pragma once
// What must be done before the main room opens. Whoever owns a step says so in a file of its own:
//
//   const BootStep kRoles(BootPhase::Player, [] { return OwnRolesManager::Instance().InitOwnRoles(); });
//
// The steps of a phase run side by side; the next phase begins when all have ended. One that throws fails the start, and
// the player is asked to try again. What need not be awaited is only begun:  [] { StartIt(); return Task<>(); }

#include "platform/run/task.h"

namespace game {

enum class BootPhase {
  Known,   // the ids, the server's time and the app's configuration are there
  Player,  // wealth and profile are there
};

struct BootStep {
  BootStep(BootPhase phase, std::function<Task<>()> run);
};

// A manager that nobody calls first, since it listens:  const BeginsWithPlayer<Likes> kLikes;
template <class Manager>
struct BeginsWithPlayer : BootStep {
  BeginsWithPlayer() : BootStep(BootPhase::Player, [] { return Manager::Instance(), Task<>(); }) {}
};

}  // namespace game
