#pragma once
// All that a battle needs on the screen: teams, records, the song.

#include <functional>
#include <memory>
#include <stop_token>
#include <vector>

#include "platform/run/task.h"

namespace game {

struct Match;

// Throws when the song or a record can't be had. Whoever calls it again loads only what is still missing.
Task<> LoadMatch(std::shared_ptr<Match> match, std::function<void(float share)> progress, std::stop_token stop = {});

// Who is only a record has played already, and must not seem so: his bar fills, too. Ends when all of them are full.
Task<> PretendToLoad(std::shared_ptr<Match> match);

// What a season or a mode adds, as static objects. One that fails is reported, and the battle goes without it.
//   const MatchLoad kNpcs([](std::shared_ptr<Match> match) { return LoadNpcs(match); });
struct MatchLoad {
  using Load = std::function<Task<>(std::shared_ptr<Match>)>;
  explicit MatchLoad(Load load) { All().push_back(std::move(load)); }
  static std::vector<Load>& All() {
    static std::vector<Load> loads;
    return loads;
  }
};

}  // namespace game
