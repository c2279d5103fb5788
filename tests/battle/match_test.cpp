#include "battle/match.h"

#include <gtest/gtest.h>

namespace game {
namespace {

TEST(Match, OrdersItsFightersByWhatIsShown) {
  Match match;
  for (const auto& [name, score] : {std::pair("Mira", 99.4f), {"Zed", 100.2f}, {"Ana", 99.6f}})
    match.fighters.push_back({.id = name, .name = name, .tally = {.score = score}});
  std::string order;
  for (const Fighter* fighter : Standing(match)) order += fighter->name + ' ';
  EXPECT_EQ(order, "Ana Zed Mira ") << "two have 100 points";
  EXPECT_FALSE(match.Find("nobody"));
}

}  // namespace
}  // namespace game
