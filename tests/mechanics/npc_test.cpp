#include "mechanics/npc.h"

#include <gtest/gtest.h>

#include "tests/stage/figures.h"

namespace game {
namespace {

TEST(Npc, ComesInLevelsSomeOfWhichAreThereAtOnceOrAllAround) {
  const auto look = std::make_shared<NpcLook>();
  look->bundle = Figures();
  look->levels = {{"BF_A", Template::Take(Figures(), "BF_A")},
                  {"BF_B", Template::Take(Figures(), "BF_B")},
                  {"Other_A", Template::Take(Figures(), "Other_A"), true},
                  {"BG_A", Template::Take(Figures(), "BG_A"), true, true}};
  auto* npc = Object::Make("guest").Add<Npc>();
  npc->Bring(look, 0, Npc::kMiddle);
  EXPECT_TRUE(FindObject("BF_A"));
  npc->level.Want(1);
  EXPECT_TRUE(FindObject("BF_A")) << "in a flash";
  npc->level.Want(2);
  for (int i = 0; i < 60; ++i) StepFrame(0.01);
  EXPECT_TRUE(FindObject("Other_A") && !FindObject("BF_B")) << "the latest wish";
  npc->level.Want(7);
  StepFrame(0.01);
  EXPECT_TRUE(FindObject("BG_A") && !FindObject("Other_A")) << "the last one";
  const Object last = FindObject("BG_A");
  npc->level.Want(8);
  StepFrame(0.01);
  EXPECT_TRUE(FindObject("BG_A") == last) << "it stays as it is";
  npc->object.Destroy();
  EXPECT_FALSE(FindObject("BG_A"));
  ClearWorld();
}

}  // namespace
}  // namespace game
