#include "stage/actor.h"

#include <gtest/gtest.h>

#include "tests/stage/figures.h"

namespace game {
namespace {

Ref<Actor> Bring(bool left) {
  const auto team = std::make_shared<BattleTeam>();
  for (const char* name : {"BF_A", "BF_B"})
    team->roles.push_back({.figure = {.prefab = Template::Take(Figures(), name)}});
  team->roles[0].forms[Form::Giant] = Template::Take(Figures(), "BF_B");
  auto* actor = Object::Make("rival").Add<Actor>();
  actor->Bring(team, left);
  return actor;
}

TEST(Actor, PlaysTheRolesOfItsTeam) {
  const Ref<Actor> actor = Bring(true);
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

  actor->Stand({1, 2}, 0.5, 4);
  actor->Grow(1.5);
  EXPECT_LT((actor->Feet() - Vec2{-2.6f, 2.6f}).Length(), 1e-5) << "grows about its feet";
  EXPECT_EQ(actor->object.Order(), 7);
  ClearWorld();
}

// All that can be seen of the stage.
std::vector<Vec2> Seen() {
  DrawList list;
  list.Start({100, 100}), DrawScene(list);
  std::vector<Vec2> seen;
  for (const Vertex& corner : list.Vertices()) {
    seen.push_back(corner.position);
    seen.push_back({corner.color.r, corner.color.a});
  }
  return seen;
}

TEST(Actor, IsItselfAfterAStrikeHoweverThatEnds) {
  const Bundle bundle = Figures({
      {"blow.json", R"({"animDurationMs": 1000, "prefab": "Decor", "selfPrefab": "blade", "hideSelf": true,
                        "roleAnimatorController": "fall"})"},
      {"blade.txt", "object blade\n  image body width=5 height=1"},
      {"fall.moves.txt", "ShowEffect 1\n  . y 0:0 1:-2\n  . color 0:#0000FF 1:#0000FF\n  layer x 0:5 1:5"},
  });
  const StageEffectPtr blow = StageEffect::Take(bundle, "blow");
  const Ref<Actor> attacker = Bring(false), victim = Bring(true);
  attacker->Stand({10, 0}, 1, 0);  // within the screen
  victim->Stand({-20, 0}, 1, 0);
  StepFrame(0.1);
  const auto before = Seen();
  const auto strike = [&] { return All({attacker->Perform(blow), victim->Suffer(blow)}); };

  Task<> looked_away = strike();
  for (int i = 0; i < 5; ++i) StepFrame(0.1);
  EXPECT_NE(Seen(), before);
  looked_away.Cancel();
  StepFrame(0.1), StepFrame(0.1);
  EXPECT_FALSE(victim->Beaten());
  EXPECT_EQ(Seen(), before) << "broken off";

  Task<> whole = strike();
  for (int i = 0; i < 12; ++i) StepFrame(0.1);
  EXPECT_TRUE(whole.Ended() && victim->Beaten());
  victim->ShowRole(1);
  StepFrame(0.1);
  EXPECT_LT(FindObject("BF_B").WorldPosition().y, -1) << "whoever comes next is down, too";
  victim->ShowRole(0);
  whole = strike();
  EXPECT_FALSE(victim->Beaten()) << "a new blow begins";
  for (int i = 0; i < 12; ++i) StepFrame(0.1);
  EXPECT_TRUE(victim->Beaten());
  victim->ShowRole(1);
  victim->Recover();
  victim->ShowRole(0);
  for (int i = 0; i < 5; ++i) StepFrame(0.1);
  EXPECT_EQ(Seen(), before) << "recovered, just as another one comes";

  {
    const Scope giant = victim->Take(Form::Giant), shield = victim->Shield(blow);
    EXPECT_TRUE(FindObject("BF_B"));
    whole = strike();
    for (int i = 0; i < 12; ++i) StepFrame(0.1);
    EXPECT_TRUE(whole.Ended() && !victim->Beaten()) << "shielded";
  }
  StepFrame(0.1);
  EXPECT_EQ(Seen(), before) << "without its shield, and small again";

  Task<> shield = victim->Defend(blow);
  for (int i = 0; i < 50; ++i) StepFrame(0.1);
  whole = strike();
  for (int i = 0; i < 50; ++i) StepFrame(0.1);
  ASSERT_TRUE(victim->Under() && victim->Under()->guards);
  EXPECT_NEAR(victim->Under()->Left(), 0.5, 0.01);
  for (int i = 0; i < 101; ++i) StepFrame(0.1);
  EXPECT_TRUE(shield.Ended() && !victim->Under());
  EXPECT_EQ(Seen(), before) << "when its time is over";
  ClearWorld();
}

}  // namespace
}  // namespace game
