// Three against three: by a search, and with the own guild.

#include "battle/match.h"
#include "devserver/rooms.h"
#include "foundation/i18n.h"
#include "modes/teamvs/prizes.h"
#include "net/udid_manager.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

class Teams : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    frame_length = 0.001;
    Await(UDIDManager::TryFetchAsync());
  }
  void TearDown() override {
    Rooms::DestroyImmediate();
    StepFrame(0);
    LocalGame::TearDown();
  }
  static bool MovesTo(GameLocation place) {
    return FramesUntil([&] { return Rooms::Instance().Current() && Rooms::Instance().Current()->Place == place; });
  }
  static bool Shows(const char* scene) {
    return FramesUntil([&] { return ActiveScene() == scene && !Rooms::Instance().Current(); });
  }
};

TEST_F(Teams, SearchForASideUpToTheNextMatch) {
  Do("teams; wait TeamVSPrepare; tap forSecond");
  ASSERT_TRUE(MovesTo(GameLocation::Loading));  // the server had the others at hand
  const Room& room = *Rooms::Instance().Current();
  const auto match = room.match;
  EXPECT_EQ(match->fighters.size(), 6u);
  EXPECT_EQ(match->Self().side, PlayType::Bf);
  EXPECT_EQ(
      match->room,
      Json(Json::Object{{"room_id", room.id}, {"battle_id", match->room["battle_id"]}, {"duty", 1}, {"faction", 1}}));
  ASSERT_TRUE(MovesTo(GameLocation::PlayRoom));
  EXPECT_EQ(Await(match->report(Json::Object{{"score", 700}}))["scores"].Items().size(), 6u);
  match->next();
  Do("wait BattleEnd; tap BattleEnd/safe/ok");
  ASSERT_TRUE(Shows("TeamVSPrepare"));
  const Json quit = Last("/korvandel/battle/teamvs/quit").body;
  EXPECT_EQ(quit.Members().size(), 3u) << quit.Text();
}

TEST_F(Teams, StopSearching) {
  Set("strict", false);
  Do("teams; wait TeamVSPrepare; tap forAny");
  const auto searches = [this] {
    bool any = false;
    server.Do([&] {
      for (const auto& [id, room] : server.Common().Of<devserver::Rooms>().all) any |= room->searching;
    });
    return any;
  };
  ASSERT_TRUE(FramesUntil(searches));
  const auto gives_up = Rooms::Instance().Current()->Ask(WSMessageType::RoomMatchCancel);
  EXPECT_TRUE(Shows("TeamVSPrepare"));
}

TEST_F(Teams, ThatCannotSearchReadWhy) {
  const Scope busy = Rooms::Instance().Entered.Subscribe([this](const GameStartInfo&) {
    server.Do([&] {
      for (const auto& [id, room] : server.Common().Of<devserver::Rooms>().all) room->playing = true;
    });
  });
  Do("teams; wait TeamVSPrepare; tap forFirst; wait SimpleAlertDialog");
  EXPECT_EQ(Text(FindVisible("SimpleAlertDialog/panel/messageLabel")).Get(), I18N::Text("vs_match_fail_error"));
  EXPECT_TRUE(Shows("MainRoom"));
}

// Of one guild three sit down for a side. Whom they met in a battle isn't there when they prepare the next one.
TEST_F(Teams, GatherInTheRoomOfAGuild) {
  GameStartInfo info{.mode = AppLocation::TeamVS, .by = GameStartInfo::Way::Room};
  info.asks = Json::Object{{"guild_id", "g"}, {"period_id", "p"}, {"faction", 0}};
  ASSERT_TRUE(Await(Rooms::Instance().Enter(info)));
  Room& room = *Rooms::Instance().Current();
  ScriptedPlayer second(server, "second", room.id, "teamvs"), third(server, "third", room.id, "teamvs");
  for (ScriptedPlayer* member : {&second, &third}) member->Wait(1010), member->Say(1036, Json::Object{{"status", 2}});
  EXPECT_TRUE(FramesUntil([&] { return room.Players.Get().size() == 3; }));
  for (const RoomPlayer& player : room.Players.Get()) EXPECT_EQ(player.faction, 0);
  Await(room.Start());
  ASSERT_TRUE(MovesTo(GameLocation::Loading));
  EXPECT_EQ(SingersOf(*room.match, PlayType::Boss), 3);
  EXPECT_EQ(SingersOf(*room.match, PlayType::Bf), 3);
}

// Whose notes come down the lanes: who ranks highest, as long as his line is good, then the next one with a good line.
TEST(RivalOnTheLanes, HasAGoodLine) {
  using enum Presence;
  const struct {
    size_t shown;
    Presence lines[3];  // of the rivals, the highest one last
    size_t then;
  } kCases[] = {{0, {Here, Here, Here}, 3}, {1, {Here, Here, Here}, 1}, {1, {Slow, Here, Here}, 3},
                {1, {Away, Here, Left}, 2}, {2, {Here, Slow, Away}, 1}, {2, {Left, Slow, Away}, 3}};
  for (const auto& [shown, lines, then] : kCases) {
    Match match{.fighters = {{.id = "player"}}, .shown = shown};
    for (const Presence line : lines) {
      const VSRankModel rank{.Rank = int(100 * match.fighters.size())};
      match.fighters.push_back({.side = PlayType::Boss, .card = {.RankInfo = rank}, .presence = line});
    }
    EXPECT_EQ(RivalToShow(match), then);
  }
}

TEST(TeamVSInfo, KnowsWhichPrizeIsNearest) {
  const auto chain = [](int finish, std::vector<int> targets) {
    std::vector<TaskModel> tasks;
    for (const int target : targets) tasks.push_back({.Target = target, .Finish = finish});
    return tasks;
  };
  const struct {
    std::vector<TaskModel> season, week;
    int finish, target;  // 0: all are won
  } kCases[] = {{chain(4, {3, 10}), chain(1, {3, 6}), 1, 3},
                {chain(9, {3, 10}), chain(1, {3, 6}), 6, 7},
                {chain(10, {3, 10}), chain(2, {3}), 2, 3},
                {chain(10, {3, 10}), {}, 0, 0}};
  for (const auto& c : kCases) {
    TeamVSInfo info;
    info.season = {{}, c.season};
    info.week = {{}, c.week};
    const auto next = info.Nearest(1);
    ASSERT_EQ(next.has_value(), c.target > 0);
    if (next) EXPECT_EQ(std::pair(next->Finish, next->Target), std::pair(c.finish, c.target));
    EXPECT_FALSE(info.Nearest(0));
  }
}

}  // namespace
}  // namespace game
