#include "battle/match.h"

#include <gtest/gtest.h>

namespace game {
namespace {

TEST(Match, OrdersItsFightersByWhatIsShown) {
  Match match{.phases = {{.start = 1000, .end = 2000}, {.start = 2000, .end = 3000}}};
  for (const auto& [name, score] : {std::pair("Mira", 99.4f), {"Zed", 100.2f}, {"Ana", 99.6f}})
    match.fighters.push_back({.id = name, .name = name, .tally = {.score = score}});
  std::string order;
  for (const Fighter* fighter : Standing(match)) order += fighter->name + ' ';
  EXPECT_EQ(order, "Ana Zed Mira ") << "two have 100 points";
  EXPECT_FALSE(match.Find("nobody"));
  for (const auto& [ts, phase] : {std::pair(999, -1), {1000, 0}, {2000, 1}, {3000, -1}})
    EXPECT_EQ(match.PhaseAt(ts), phase) << ts;
}

}  // namespace
}  // namespace game
