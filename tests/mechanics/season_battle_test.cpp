#include <regex>

#include "app/play_song.h"
#include "app/theme.h"
#include "mechanics/giants.h"
#include "mechanics/npc.h"
#include "tests/battle/battle_stage.h"

namespace game {
namespace {
using namespace platform;

// A song of 36 seconds in which a bar lasts one: phases run from 2 to 10 and from 16 to 24. The computer sings on the left
// and never misses; the player, on the right, does nothing.
class SeasonBattle : public BattleStage {
 protected:
  void Begin(const char* season, size_t singers = 2, int last_end = 24'000) {
    Prepare();
    frame = 0.02;
    BeatmapModel chart{.Bpm = 240, .TotalTime = 36'000};
    for (int ts = 500; ts < 35'000; ts += 250)
      chart.Actions.push_back({.ts = ts, .keyValue = ts / 250 % 4, .hitType = 1});
    SetSong(std::move(chart));
    for (size_t i = 0; i < singers; ++i)
      match->fighters.push_back({.id = i % 2 ? "" : "singer" + std::to_string(i),
                                 .side = i % 2 ? PlayType::Boss : PlayType::Bf,
                                 .place = int(i / 2)});
    AddTheme(*match, season, {{2000, 10'000}, {16'000, last_end}});
    if (absent)
      match->detail = Json::Parse(std::regex_replace(match->detail.Text(), std::regex("file://"), "file:///absent"));
    BattleStage::Begin();
  }
  void BeginWithSingers(const char* season) {  // who have strikes and shields of their own. The player misses nothing
    Prepare();
    frame = 0.02;
    PrepareBattle("", "", 2, season);
    match = Match::Current;
    match->clock = [] { return int64_t(machine * 1000); };
    match->next = [this] { over = true; };
    BattleStage::Begin();
    Do("auto");
  }
  bool absent = false;  // what the season's matches name
  // On the stage and in the room, figures and their parts included.
  static int Things() {
    const auto count = [](auto& self, Object object) -> int {
      int all = 1;
      for (const Object child : object.Children()) all += self(self, child);
      return all;
    };
    return count(count, &SceneRoot());
  }
};

TEST_F(SeasonBattle, AGuestSingsForWhoHasWonAPhaseAndLeaves) {
  Begin("street_and_sea");
  RunTo(5);
  const Object guest = FindObject("guest");
  ASSERT_TRUE(guest);
  EXPECT_EQ(guest.Position().x, 0) << "nobody has won yet";
  RunTo(14.5);
  EXPECT_LT(guest.Position().x, 0);
  EXPECT_TRUE(match->Self().actor->Beaten());
  RunTo(15.9);
  EXPECT_TRUE(guest) << "it sings until the next phase";
  RunTo(17);
  EXPECT_FALSE(guest) << "which has a guest of its own";
}

TEST_F(SeasonBattle, WhoIsAheadStandsInFrontAndHasACompanionWhoGrows) {
  Begin("the_last_tram");
  const Fighter& rival = match->fighters[1];
  EXPECT_LT(rival.actor->Feet().x, 0);
  RunTo(5);
  EXPECT_GT(rival.actor->Feet().x, 0);
  EXPECT_LT(match->Self().actor->Feet().x, 0);
  RunTo(15);
  auto* companion = FindAny<Npc>();
  ASSERT_TRUE(companion);
  EXPECT_GT(companion->object.Position().x, 0) << "where its singer is now";
  EXPECT_EQ(companion->level.Shown(), 0);
  RunTo(27);
  EXPECT_EQ(companion->level.Shown(), 1);
}

// Of the old seasons in which a full energy earns a special note. Who has no strike of his own needs none.
TEST_F(SeasonBattle, EnergyMakesAGiantOfWhoNeverMisses) {
  Begin("11");
  const Fighter& rival = match->fighters[1];
  RunTo(24);
  EXPECT_EQ(SizeOf(*match, rival), Size::Normal);
  RunTo(34);
  EXPECT_EQ(SizeOf(*match, rival), Size::Giant);
}

TEST_F(SeasonBattle, ALongComboMakesAGiantUntilItBreaks) {
  Begin("9");
  Fighter& self = match->Self();
  const auto sing = [&](int combo) {
    self.tally.combo = combo;
    FindAny<BattleRoom>()->battle.Tell([&](Mechanic& mechanic) {
      mechanic.Judged(self, {.result = InnerHitResult::Perfect, .combo = combo}, nullptr);
    });
  };
  const auto size = [&](size_t fighter) { return match->fighters[fighter].actor->object.Scale().y; };
  sing(99), Run(3);
  EXPECT_EQ(size(0), 1);
  sing(100), Run(3);
  EXPECT_GT(size(0), 1.05f);
  EXPECT_LE(self.actor->LabelPlace().y, RoleDecorContainer::kCeiling + 0.1f);
  EXPECT_LT(size(1), 0.8f) << "beside him all are small";
  sing(0), Run(0.1);
  sing(100), Run(3);
  EXPECT_GT(size(0), 1.05f) << "the next one began meanwhile";
  sing(100), Run(0.1);
  sing(0), Run(3);
  EXPECT_EQ(size(0), 1);
  EXPECT_EQ(size(1), 1);
  EXPECT_FALSE(FindObject("town"));
}

TEST_F(SeasonBattle, InkClimbsUpWhoIsBehind) {
  Begin("7");
  const auto wet = [&](size_t fighter) {
    return match->fighters[fighter].actor->body->GetRolePart()->object.Tint() != Tone();
  };
  int lead = 1;
  match->points = [&](const Match&, PlayType side) { return side == PlayType::Bf ? lead : 0; };
  RunTo(1.5);
  lead = -1;
  RunTo(8);
  EXPECT_TRUE(wet(0));
  EXPECT_FALSE(wet(1)) << "he has caught up at once";
  lead = 1;
  RunTo(14);
  EXPECT_TRUE(wet(1) && !wet(0));
}

TEST_F(SeasonBattle, AGuestOfTheMatchGoesToWhoeverIsFarAheadAndGrowsWithHim) {
  Begin("10");
  auto* guest = FindAny<Npc>();
  ASSERT_TRUE(guest);
  RunTo(20);
  EXPECT_EQ(guest->level.Shown(), 2);
  EXPECT_EQ(guest->object.Position().x, 0);
  RunTo(28);
  EXPECT_LT(guest->object.Position().x, 0);
  EXPECT_FALSE(guest->faces_left.Shown()) << "sings to the other one";
}

TEST_F(SeasonBattle, EndsWithAShowInOldSeasons) {
  const std::pair<const char*, const char*> shows[] = {{"9", "FateDialog"}, {"10", "Victory"}, {"13", "BubbleCurtain"}};
  for (const auto& [season, seen] : shows) {
    Begin(season);
    RunTo(36);
    for (int i = 0; i < 100 && !FindObject(seen); ++i) Run(0.1);
    EXPECT_TRUE(FindObject(seen)) << season;
    EXPECT_FALSE(over) << season;
    Run(12);
    EXPECT_TRUE(over) << season << ": the result page comes";
  }
}

TEST_F(SeasonBattle, GoesOnWithoutBundlesThatCannotBeHad) {
  absent = true;
  Begin("ink_and_chalk");
  RunTo(14.5);
  EXPECT_TRUE(FindObject("word")) << "the common bar says who has won";
  EXPECT_TRUE(match->Self().actor->Beaten()) << "by the common sponge";
}

TEST_F(SeasonBattle, MayEndInAPhase) {
  Begin("big_and_small", 2, 37'000);
  RunTo(37.4);
  EXPECT_TRUE(FindObject("leftShare"));
  EXPECT_TRUE(FindObject("leftFace"));
  Run(0.2);
  EXPECT_EQ(reported["battle"]["pk_results"][size_t(1)]["result"].Int(), 0) << "lost all the same";
  EXPECT_FALSE(FindObject("leftShare"));
  EXPECT_FALSE(FindObject("leftFace"));
}

TEST_F(SeasonBattle, ThePlayerDecidesWhatWhomHeHasBeatenGets) {
  BeginWithSingers("9");
  RunTo(55);
  for (int i = 0; i < 100 && !FindObject("options"); ++i) Run(0.1);
  Run(1);
  EXPECT_EQ(FindObject("options").Children().size(), 3u) << "what all have, and what two of his singers bring";
  Do("tap options/1");
  Run(0.5);
  EXPECT_TRUE(FindObject("cloudburst"));
  Run(10);
  EXPECT_TRUE(over);
}

TEST_F(SeasonBattle, ForgetsStrikesAndShieldsWhileThePlayerIsAway) {
  BeginWithSingers("12");
  std::set<bool> seen;  // blows, shields
  for (int i = 0; i < 50 && seen.size() < 2; ++i) {
    Run(1);
    for (const Fighter& fighter : match->fighters) {
      const Spell* spell = fighter.actor->Under();
      if (!spell || !seen.insert(spell->guards).second) continue;
      PauseApp(true);
      PauseApp(false);
      Run(0.1);
      EXPECT_FALSE(fighter.actor->Under());
    }
  }
  EXPECT_EQ(seen.size(), 2u);
}

TEST_F(SeasonBattle, LeavesNothingOnTheStage) {
  const std::pair<const char*, size_t> battles[] = {{"street_and_sea", 2}, {"ink_and_chalk", 6},
                                                    {"the_last_tram", 6},  {"salt_and_sugar", 2},
                                                    {"big_and_small", 6},  {"confetti_and_brooms", 2}};
  for (const auto& [season, singers] : battles) {
    Begin(season, singers);
    RunTo(1.9);
    const int things = Things();
    RunTo(12.7);  // in the middle of what the first phase's end brings
    EXPECT_GT(Things(), things) << season;
    PauseApp(true);
    PauseApp(false);
    Run(0.1);
    EXPECT_EQ(Things(), things) << season;
  }
}

}  // namespace
}  // namespace game
