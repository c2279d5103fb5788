#include "battle/match.h"

#include <algorithm>

namespace game {

int Fighter::NextRole(int after) const {
  const int roles = team ? int(team->roles.size()) : 0;
  return roles > 0 ? (after + 1) % roles : 0;
}

Fighter* Match::Find(const std::string& id) {
  const auto found = std::ranges::find(fighters, id, &Fighter::id);
  return found == fighters.end() ? nullptr : &*found;
}

std::vector<const Fighter*> Standing(const Match& match) {
  std::vector<const Fighter*> standing;
  for (const Fighter& fighter : match.fighters) standing.push_back(&fighter);
  const auto order = [](const Fighter* fighter) {
    return std::pair(-fighter->tally.Points(), std::string_view(fighter->name));
  };
  std::ranges::stable_sort(standing, {}, order);
  return standing;
}

}  // namespace game
