#include "stage/actor.h"

#include <gtest/gtest.h>

#include "tests/stage/figures.h"

namespace game {
namespace {

TEST(Actor, PlaysTheRolesOfItsTeam) {
  const auto team = std::make_shared<BattleTeam>();
  for (const char* name : {"BF_A", "BF_B"})
    team->roles.push_back({.figure = {.prefab = Template::Take(Figures(), name)}});
  auto* actor = Object::Make("rival").Add<Actor>();
  actor->Bring(team, true);
  EXPECT_EQ(FindObject("BF_A").WorldPosition().x, -1) << "at the left, looking the other way";
  actor->Sing(GameDetailKeyType::First, true);
  EXPECT_EQ(Move(FindObject("BF_A")), "rightSuccess");
  EXPECT_EQ(actor->LabelPlace(), (Vec2{-1, 3}));

  actor->SetBeat(120);
  for (int i = 0; i < 120; ++i) StepFrame(0.01);
  EXPECT_EQ(Move(FindObject("BF_A")), "Idle");
  actor->ShowRole(1);
  EXPECT_TRUE(FindObject("BF_B"));
  actor->ShowRole(2);
  EXPECT_TRUE(FindObject("BF_B"));
  ClearWorld();
}

}  // namespace
}  // namespace game
