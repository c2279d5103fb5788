#include "battle/match.h"

#include <algorithm>
#include <cmath>

namespace game {

Fighter* Match::Find(const std::string& id) {
  const auto found = std::ranges::find(fighters, id, &Fighter::id);
  return found == fighters.end() ? nullptr : &*found;
}

int Match::PhaseAt(int ts) const {
  for (size_t i = 0; i < phases.size(); ++i)
    if (ts >= phases[i].start && ts < phases[i].end) return int(i);
  return -1;
}

std::vector<const Fighter*> Standing(const Match& match) {
  std::vector<const Fighter*> standing;
  for (const Fighter& fighter : match.fighters) standing.push_back(&fighter);
  const auto order = [](const Fighter* fighter) {
    return std::pair(-std::lround(fighter->tally.score), std::string_view(fighter->name));
  };
  std::ranges::stable_sort(standing, {}, order);
  return standing;
}

}  // namespace game
