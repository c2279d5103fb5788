#include "battle/arrivals.h"
#include "battle/load.h"
#include "foundation/exceptions.h"
#include "net/udid_manager.h"
#include "stage/actor.h"
#include "tests/net/local_game.h"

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

TEST(Match, WaitsForAllWhoArrive) {
  const struct {
    std::vector<int64_t> player, rival;  // their effects; those of a god are below 0
    int64_t time;
  } cases[] = {{{}, {}, 0},
               {{1500}, {800}, 1700},
               {{500, 700}, {}, 1400},
               {{1500}, {-2500}, 4200},  // the god comes last
               {{-600}, {-900}, 900}};
  for (const auto& c : cases) {
    Match match;
    for (const auto& effects : {c.player, c.rival}) {
      const auto team = std::make_shared<BattleTeam>();
      for (const int64_t ms : effects)
        team->entry.push_back(std::make_shared<StageEffect>(StageEffect{.ms = std::abs(ms), .god = ms < 0}));
      match.fighters.push_back({.team = team});
    }
    EXPECT_EQ(ArrivalTime(match), c.time);
  }
}

using Records = LocalGame;
TEST_F(Records, OfAnEndedMatchAreNoRivalWhoMissesAll) {
  Await(UDIDManager::TryFetchAsync());
  const auto match = std::make_shared<Match>();
  match->assets = std::make_shared<PlayAssets>();
  match->fighters = {{.id = "me"}, {.id = "you", .side = PlayType::Boss, .process = "over"}};
  EXPECT_THROW(Await(LoadMatch(match, {})), STokenException);
}

TEST(Match, GoesOnThoughTheDateJumps) {
  static int64_t date = 1'800'000'000'000;
  AppState::ServerTime = [] { return date; };
  const Match match;
  date -= 3'600'000;
  EXPECT_NEAR(double(match.clock() - date), 3'600'000, 1000);
}

}  // namespace
}  // namespace game
