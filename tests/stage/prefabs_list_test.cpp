#include "stage/prefabs_list.h"

#include <gtest/gtest.h>

#include "tests/stage/figures.h"

namespace game {
namespace {

TemplatePtr Figure(const char* name) { return Template::Take(Figures(), name); }
std::string Name(const TemplatePtr& figure) { return figure ? figure->Name() : "none"; }

TEST(PrefabsList, KnowsTheFormsOfARoleInABattle) {
  PrefabsList list;
  list.BfPrefabsList = {Figure("BF_A"), nullptr};
  list.BfSide.BFGiantPrefabs = {Figure("BF_B"), Figure("BF_B")};
  list.BfSide.BFCorruptPrefabs = {nullptr, Figure("Other_A")};
  const struct {
    PlayType side;
    size_t index;
    int wanted;
    const char* expected;
  } cases[] = {{PlayType::Bf, 0, PrefabsList::None, "BF_A"},
               {PlayType::Bf, 0, PrefabsList::Giant | PrefabsList::Corrupt, "BF_B"},
               {PlayType::Bf, 1, PrefabsList::Giant | PrefabsList::Corrupt, "Other_A"},
               {PlayType::Bf, 0, PrefabsList::Defend, "BF_A"},
               {PlayType::Bf, 9, PrefabsList::Giant, "none"},
               {PlayType::Boss, 0, PrefabsList::Giant, "none"},
               {PlayType::Normal, 0, PrefabsList::None, "none"}};
  for (const auto& c : cases) EXPECT_EQ(Name(list.GetGameObjectByType(c.side, c.index, c.wanted)), c.expected);
  EXPECT_TRUE(list.HasSpecialRole(true, 1, PrefabsList::Corrupt));
  EXPECT_FALSE(list.HasSpecialRole(true, 0, PrefabsList::Corrupt));
  EXPECT_FALSE(list.HasSpecialRole(false, 1, PrefabsList::Corrupt));
}

TEST(PrefabsList, GoesThroughTheRolesOfEachPlayer) {
  FightPrefabsList::Players players{{"p", {.BFPrefabs = {Figure("BF_A"), Figure("BF_B")}}}};
  FightPrefabsList list(players);
  players["late"].BFPrefabs = {Figure("Other_A")};
  std::string shown;
  for (int i = 0; i < 3; ++i) {
    shown += Name(list.GetBfObjectByType("p", list.GetIndex("p"))) + ' ';
    list.TryNext("p");
  }
  EXPECT_EQ(shown, "BF_A BF_B BF_A ");
  list.TryNext("late");
  EXPECT_EQ(list.GetIndex("late"), -1);
  EXPECT_EQ(Name(list.GetBfObjectByType("late", 0)), "Other_A");
  EXPECT_EQ(Name(list.GetBfObjectByType("late", -1)), "none");
  EXPECT_EQ(Name(list.GetBossObject(0)), "none");
}

}  // namespace
}  // namespace game
