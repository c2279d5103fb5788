#include "modes/bossfight/boss_fight.h"
#include "battle/match.h"

#include "net/udid_manager.h"
#include "platform/run/steps.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

TEST(BossFight, CountsWhatItsConditionAsksFor) {
  using enum WinCondition::Type;
  const struct {
    WinCondition goal;
    int boss;
    bool player;  // is the boss
    std::vector<float> others;
    int left, right;
  } cases[] = {{{TotalScore, 900}, 500, false, {300, 200, 100}, 450, 600},
               {{OneScore, 900}, 500, false, {300, 200, 100}, 450, 300},
               {{}, 500, false, {300}, 0, 300},
               {{OneBeatsBoss}, 500, false, {300, 200, 100}, 0, 600},
               {{BeatAll}, 500, true, {300, 200, 100}, 500, 300},
               {{TotalScore, 0}, 400, true, {300, 200, 100}, 1000, 600}};
  for (const auto& c : cases) {
    Match match;
    match.stage.Difficulty = 1;
    match.fighters.push_back({.id = c.player ? "boss" : "", .side = PlayType::Boss, .tally = {.score = float(c.boss)}});
    for (const float score : c.others) match.fighters.push_back({.id = "x", .tally = {.score = score}});
    EXPECT_EQ(BossFightPoints(match, c.goal, PlayType::Boss), c.left);
    EXPECT_EQ(BossFightPoints(match, c.goal, PlayType::Bf), c.right);
  }
}

TEST(BossFight, PutsHeadsOnTheBarByTheirPoints) {
  const auto at = [](size_t place, int points, float room) { return BehindFront(place, 3, points, 300, room, 60); };
  EXPECT_LT(at(0, 300, 500), at(1, 270, 500));
  for (const float room : {500.f, 100.f, 0.f}) {
    EXPECT_LE(at(1, 20, room), at(2, 10, room)) << "both trail, and both can be seen";
    EXPECT_LE(at(2, 10, room), room - 30) << "never past the end";
  }
  EXPECT_LT(BehindFront(0, 3, 0, 0, 500, 60), 100) << "before the first hit";
}

// A server may leave out what it has nothing to say about.
TEST(BossFight, TakesPlayersForRecordsOnlyWhereThereIsOne) {
  const struct {
    const char* told;
    bool live;
  } cases[] = {{R"({"player": {}, "boss_fight": {"hit_type": 2}})", true},
               {R"({"player": {}, "boss_fight": {"hit_type": 0}, "process_id": "a"})", false},
               {R"({"player": {}, "boss_fight": {}, "process_id": "a"})", false},
               {R"({"player": {}})", true}};
  for (const auto& c : cases) EXPECT_EQ(ParseJson<RoomPlayer>(c.told).live, c.live) << c.told;
}

// Whoever is invited may never have seen his guild's page.
class GodSlaying : public LocalGame {};
TEST_F(GodSlaying, SaysWhatTheGodCostsToWhoeverComes) {
  frame_length = 0.001;
  Await(UDIDManager::TryFetchAsync());
  ASSERT_TRUE(Await(Rooms::Instance().Enter({.mode = AppLocation::GuildGodSlaying, .by = GameStartInfo::Way::Room})));
  Do("wait PrepareRoom; wait GodToSleep");
  EXPECT_EQ(Text(FindVisible("GodToSleep/price/count")).Get(), "×1");
  EXPECT_FALSE(Text(FindVisible("go/caption")).Get().empty());
  Rooms::DestroyImmediate();
  StepFrame(0);
}

}  // namespace
}  // namespace game
