/*
 * Tests the world boss at two levels. The first tests give periods, seasons, matches and breath to
 * the functions that judge them. The fights run scripted players against the server in this
 * process, from the match through loading to blows or a result. Those players speak in numbered
 * messages, and each step waits for the answer to the one before it. The time comes from the test,
 * either as an argument, through AppState or by moving the server's clock.
 */
#include <gtest/gtest.h>

#include "battle/match.h"
#include "devserver/listener.h"
#include "devserver/people.h"
#include "models/season.h"
#include "modes/worldboss/fight.h"
#include "modes/worldboss/periods.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

TEST(WorldBoss, ComesAndGoesWithItsPeriods) {
  // Two periods share the same days, but "sung" has no plays left. From its start on it therefore
  // counts as After and gives way to "a", while at 9 it is still Before and is named as the next
  // to play. The closing time belongs to the period: "a" can be played at 20, and "b" takes its
  // place at 21. The boards keep "a" until "b" starts at 30, and keep "b" after it has closed.
  const std::vector<WorldBossPeriod> periods{{.id = "sung", .start = 10, .close = 20, .plays = 0},
                                             {.id = "a", .start = 10, .close = 20, .plays = 1},
                                             {.id = "b", .start = 30, .close = 40, .plays = 1}};
  const auto id = [](const WorldBossPeriod* period) { return period ? period->id : "none"; };
  struct {
    int64_t now;
    std::string play, boards;
    WorldBossPeriod::Relation first;
  } const table[] = {{9, "sung", "none", WorldBossPeriod::Before}, {10, "a", "a", WorldBossPeriod::After},
                     {20, "a", "a", WorldBossPeriod::After},       {21, "b", "a", WorldBossPeriod::After},
                     {30, "b", "b", WorldBossPeriod::After},       {41, "none", "b", WorldBossPeriod::After}};
  for (const auto& row : table) {
    SCOPED_TRACE(row.now);
    EXPECT_EQ(id(NextToPlay(periods, row.now)), row.play);
    EXPECT_EQ(id(LatestOnBoards(periods, row.now)), row.boards);
    EXPECT_EQ(periods[0].At(row.now), row.first);
  }
}

TEST(WorldBoss, StaysInItsGuildsUntilTheNextOneComes) {
  // The captures copy the old values before the test changes them, and the scope puts them back on
  // leaving, also when an assertion ends the test early. Other tests read the same AppState.
  const Scope as_before([time = AppState::ServerTime, season = AppState::Season, guild = AppState::Guild.Get()] {
    AppState::ServerTime = time;
    AppState::Season = season;
    AppState::Guild = guild;
  });
  AppState::Guild = std::make_shared<GuildPlayerIntroModel>(GuildPlayerIntroModel{.GuildID = "lamps"});
  VSSeasonModel season{.SeasonID = 20};
  season.Told.Set("world_boss_entry", Json::Parse(R"([
      {"period_id": "sung", "start_ts": 10, "close_ts": 20, "season_id": 20, "remaining_plays": 0},
      {"period_id": "next", "start_ts": 30, "close_ts": 40, "season_id": 21, "remaining_plays": 3}])"));
  AppState::Season = std::make_shared<VSSeasonModel>(season);
  // At 15 the period is still open but has no plays left, and at 25 it has closed; its room is
  // there both times. At 35 the next period is open with three plays to go, so there is no room
  // until it has closed, as at 45.
  const std::pair<int64_t, const char*> cases[] = {{9, ""}, {15, "sung"}, {25, "sung"}, {35, ""}, {45, "next"}};
  for (const auto& [now, period] : cases) {
    AppState::ServerTime = [now = now] { return now; };
    const auto room = ModeType::Find(AppLocation::VSWorldBoss)->today();
    EXPECT_EQ(room ? room->asks["period_id"].String() : "", period) << now;
  }
}

// The board shows the condition that the singers are the closest to.
TEST(WorldBoss, AsksForThePointsThatAreTheNearest) {
  const auto singer = [](const char* id, PlayType side, double score) {
    Fighter fighter{.id = id, .side = side};
    fighter.tally.score = score;
    return fighter;
  };
  // The goals are thousandths of the boss's score. With a boss at 500, 800 asks one singer for 500
  // * 800 / 1000 = 400, and 2000 asks all of them together for 1000.
  const WinCondition one{WinCondition::OneScore, 800}, all{WinCondition::TotalScore, 2000};
  struct {
    const char* name;
    double boss, first, second;
    std::vector<WinCondition> goals;
    // The pair belongs to one condition: what the singers have towards it and what it asks of
    // them. In "the other one" the best singer leads by 700 - 400 = 300 and the two together by
    // 1390 - 1000 = 390, so the total is shown. In "the nearest" the single score leads by 50
    // while the total is 450 short.
    int own, other;
  } const table[] = {
      {"one alone", 500, 450, 100, {one}, 450, 400},        {"all together", 500, 450, 100, {all}, 550, 1000},
      {"the nearest", 500, 450, 100, {all, one}, 450, 400}, {"the other one", 500, 700, 690, {one, all}, 1390, 1000},
      {"before the first note", 0, 0, 0, {all, one}, 0, 0},
  };
  for (const auto& row : table) {
    SCOPED_TRACE(row.name);
    Match match;
    match.stage.Difficulty = 1;
    match.fighters = {singer("a", PlayType::Bf, row.first), singer("b", PlayType::Bf, row.second),
                      singer("", PlayType::Boss, row.boss)};
    ASSERT_EQ(match.FullScore(), 1000);
    EXPECT_EQ(WorldBossPoints(match, row.goals, PlayType::Bf), row.own);
    // The boss's side shows the points to beat, not its own score: 400 in the first row, where the
    // boss has 500.
    EXPECT_EQ(WorldBossPoints(match, row.goals, PlayType::Boss), row.other);
  }
}

TEST(WorldBoss, ShowsBreathUntilTheLastBit) {
  const Breath breath{.boss = 1, .singers = 130, .most_boss = 800, .most_singers = 100};
  // 1 of 800 is 0.125 percent, which is rounded up so that a living boss doesn't show 0. The
  // singers' 130 of 100 is held at 100.
  EXPECT_EQ(breath.Percent(PlayType::Boss), 1);
  EXPECT_EQ(breath.Percent(PlayType::Bf), 100);
  // A boss whose most is 0 gives 0 with no division by it, and breath below zero also shows as 0.
  EXPECT_EQ(Breath(0, -3, 0, 100).Percent(PlayType::Boss), 0);
  EXPECT_EQ(Breath(0, -3, 0, 100).Percent(PlayType::Bf), 0);
}

// Nine live players whose lines lose a fifth of all datagrams.
class WorldBossFight : public LocalGame {};
TEST_F(WorldBossFight, LeavesAllWithTheSameBreath) {
  constexpr int kSingers = 9, kBlows = 5, kBlow = 12, kAll = 800, kStrikes = 4, kByDrum = 3;
  frame_length = 0.001;
  Set("worldboss", "classes");
  struct Singer {
    std::unique_ptr<ScriptedPlayer> room;
    std::unique_ptr<PlayLink> line;
    GlobalMessage latest;
  } singers[kSingers];
  for (int i = 0; i < kSingers; ++i)
    singers[i].room = std::make_unique<ScriptedPlayer>(server, "p" + std::to_string(i), "", "worldboss", "match");
  // All nine have to be in the match before the first one asks for the start, as each expects nine
  // players in the message that begins it.
  for (const Singer& singer : singers) singer.room->Wait(1010);
  singers[0].room->Say(1032);
  std::vector<Task<>> opened;
  for (int i = 0; i < kSingers; ++i) {
    const Json begins = singers[i].room->Wait(1040);
    EXPECT_EQ(begins["room"]["players"].Items().size(), size_t(kSingers));
    singers[i].line = std::make_unique<PlayLink>(FromJson<UdpServer>(begins["event_detail"]["udp_server"]),
                                                 begins["room"]["utoken"].String(),
                                                 devserver::PlayerId("p" + std::to_string(i)), false, PingConfig());
    opened.push_back(singers[i].line->Open());
  }
  // The lines open side by side, and the frames that run here serve them all.
  Await(All(std::move(opened)));
  for (const Singer& singer : singers) singer.room->Say(1041, Json::Object{{"loading_progress", 100}});
  // The losses begin after the lines are open and loading is reported, so they fall on the blows
  // and the messages about them.
  server.Live().SetLine({.lost = 0.2, .longest = 60});
  for (int blow = 1; blow <= kBlows; ++blow)
    for (const Singer& singer : singers) singer.line->Send(ActionEvent{.id = blow, .type = kStrikes, .cause = kByDrum});
  EXPECT_TRUE(FramesUntil([&] {
    for (Singer& singer : singers)
      for (const GlobalMessage& told : singer.line->Take().told)
        if (told.id > singer.latest.id) singer.latest = told;
    return std::ranges::all_of(singers, [](const Singer& singer) {
      // 800 - 9 * 5 * 12 = 260. A lost blow would leave more and one counted twice would leave
      // less, and each singer has to be told the same number.
      return singer.latest.boss_hp == kAll - kSingers * kBlows * kBlow && singer.latest.bf_hp == 100;
    });
  }));
}

TEST_F(WorldBossFight, CountsInTheWeekInWhichItBegan) {
  Set("worldboss", "normal");
  ScriptedPlayer player(server, "a", "", "worldboss", "match");
  player.Wait(1010);
  player.Say(1032);
  player.Wait(1040);
  player.Say(1041, Json::Object{{"loading_progress", 100}});
  player.Wait(1042);
  // Asks the server anew at each call, so the number is its own count and not one kept by the
  // player.
  const auto left = [&] {
    const Json season = devserver::AskData(server.Origin() + "/korvandel/battle/season?auid=a");
    return season["world_boss_entry"][size_t(0)]["remaining_plays"].Int();
  };
  const int64_t all = left();
  // The week passes between the start and the result. The play must be taken from the period of
  // the start, so the new period still has all of its plays afterwards.
  server.Later(7 * devserver::kDay);
  player.Say(1130, Json::Object{{"result", Json::Object{{"score", 100}}}});
  player.Wait(1131);
  EXPECT_EQ(left(), all);
  Set("worldboss", "closed");  // until one comes the last one is still listed
  EXPECT_EQ(left(), all - 1);
}

}  // namespace
}  // namespace game
