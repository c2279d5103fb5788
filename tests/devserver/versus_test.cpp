#include <gtest/gtest.h>

#include <ranges>

#include <cmath>

#include "client.h"
#include "devserver/belongings.h"
#include "devserver/ladder.h"
#include "devserver/performance.h"
#include "devserver/season.h"
#include "models/report.h"

namespace game::devserver {
namespace {

struct Player {
  Server& server;
  std::string account = "a";
  int orders = 0;

  std::string Url(const std::string& path, const std::string& query = "") const {
    return server.Origin() + "/korvandel/battle/" + path + "?auid=" + account + "&unique_device_id=d" + query;
  }
  Json Get(const std::string& path, const std::string& query = "") const { return AskData(Url(path, query)); }
  Json Post(const std::string& path, Json body) {
    return AskData(Url(path), body.Set("client_id", std::to_string(++orders)).Text());
  }
  Json Season() const { return Get("season"); }
  std::string Standing() const {  // "Rank/level/stars"
    const Json rank = Season().Path("record.rank_info");
    const auto number = [&](const char* name) { return std::to_string(rank[name].Int()); };
    return number("rank") + "/" + number("level") + "/" + number("star");
  }
  Json Search() const {
    server.Later(1000);
    return Get("match/v2", "&season_id=" + Season()["season_id"].Text());
  }
  // Plays the match so that the player has this share of all points.
  Json Report(const Json& match, float share, int bonus = 0) {
    const std::string sid = match.Path("stage.sid").String(), round = std::to_string(++orders);
    const Timeline chart = ChartOf(sid, PlayType(match["play_type"].Int()));
    const auto hits = static_cast<int>(share * static_cast<float>(chart.Steps(chart.side, true)));
    const auto score = 1000 * DifficultyOf(sid) * hits / chart.Steps(chart.side, true) + bonus;
    const Json play = Json::Object{
        {"client_id", round},
        {"sid", sid},
        {"score", score},
        {"perfect", hits},
        {"battle", Json::Object{{"match_id", match["match_id"]}, {"rival_score", 0}, {"result_status", 0}}}};
    return AskData(Url("report", "&rjm=" + ReportMark(score, "d", account, round, sid)), play.Text());
  }
};

TEST(LocalLadder, LeadsFromLevelToLevel) {
  const auto text = [](const VSRankModel& at) {
    return std::to_string(at.Rank) + "/" + std::to_string(at.Level) + "/" + std::to_string(at.Star);
  };
  const struct {
    VSRankModel from;
    const char *higher, *lower;
  } cases[] = {{{100, 3, 0}, "100/3/1", "100/3/0"},    {{100, 1, 3}, "200/3/1", "100/1/2"},
               {{300, 4, 0}, "300/4/1", "200/1/2"},    {{300, 2, 3}, "300/1/1", "300/2/2"},
               {{550, 1, 5}, "600/0/1", "550/1/4"},    {{600, 0, 0}, "600/0/1", "550/1/4"},
               {{600, 0, 24}, "700/0/25", "600/0/23"}, {{700, 0, 25}, "700/0/26", "600/0/24"},
               {{800, 0, 60}, "800/0/61", "800/0/59"}};
  for (const auto& c : cases) {
    VSRankModel higher = c.from, lower = c.from;
    Rise(higher);
    Fall(lower);
    EXPECT_EQ(text(higher), c.higher) << text(c.from);
    EXPECT_EQ(text(lower), c.lower) << text(c.from);
  }
}

TEST(LocalRivals, SingBetterWithMoreSkillButNeverPerfectly) {
  std::mt19937 dice(1);
  for (const char* sid : {"hello_harbour-1", "neon_tide-2", "penny_tram-3"}) {
    float last = 0.2f;
    for (const double skill : {0.3, 0.6, 0.95}) {
      const Timeline chart = ChartOf(sid, PlayType::Boss);
      float sum = 0;
      for (int i = 0; i < 30; ++i) sum += ScoreOf(chart, PlayType::Bf, Sing(sid, PlayType::Bf, skill, dice)).score;
      const float share = sum / 30 / static_cast<float>(DifficultyOf(sid)) / 1000;
      EXPECT_GT(share, last) << sid << " " << skill;
      EXPECT_LT(share, 0.9999f) << sid << " " << skill;
      last = share;
    }
  }
}

TEST(LocalMatches, MoveThePlayerOnceByWhatAddsUp) {
  Server server;
  Player player{server};
  const Json match = player.Search();
  const Json record =
      Json::Parse(Ask(player.Url("process/resource/v2", "&process_ids=" + match["match_id"].String())).body);
  EXPECT_GT(record["processes"][match["match_id"].String()]["process"]["actions"].Items().size(), 0u);
  EXPECT_TRUE(player.Report(match, 1, 500).IsNull()) << "more points than the song has";
  EXPECT_EQ(player.Standing(), "100/3/0");
  const Json reply = player.Report(match, 1);
  EXPECT_GT(reply["gain_diamond"].Int(), 0);
  EXPECT_EQ(reply["likes"].Items().size(), 1u);
  EXPECT_EQ(player.Standing(), "100/3/1");
  player.Report(match, 1);
  player.Post("match/action", Json::Object{{"action_type", 3}, {"match_id", match["match_id"]}});
  EXPECT_EQ(player.Standing(), "100/3/1") << "it is settled";
  EXPECT_EQ(player.Season().Path("rank_diff.last_match_id"), match["match_id"]);

  player.Report(player.Search(), 0.01f);
  EXPECT_EQ(player.Standing(), "100/3/0") << "a loss, whatever the report says about the rival";
  for (int won = 0; won < 4; ++won) player.Report(player.Search(), 1);
  EXPECT_EQ(player.Standing(), "100/2/2") << "100 bonus points make one more star";

  player.Post("match/action", Json::Object{{"action_type", 3}, {"match_id", player.Search()["match_id"]}});
  EXPECT_EQ(player.Standing(), "100/2/2") << "a rival whom he never saw";

  const Json left = player.Search();
  player.Post("match/action", Json::Object{{"action_type", 2}, {"match_id", left["match_id"]}});
  player.Search();
  EXPECT_EQ(player.Standing(), "100/2/1") << "a match that was left";
  server.Later(-kHour);
  EXPECT_FALSE(player.Search()["match_id"].IsNull()) << "after the clock was put back";
}

TEST(LocalMatches, AreAgainstWhatOtherPlayersReallySang) {
  Server server;
  Player other{server, "b"}, player{server};
  std::mt19937 dice(1);
  const auto upload = [&](const std::string& sid, PlayType side, int too_much) {
    const Performance play = Sing(sid, side, 0.5, dice);
    const auto score = std::lround(ScoreOf(ChartOf(sid, side), side, play).score) + too_much;
    const Json body =
        Json::Object{{"client_id", "1"}, {"sid", sid}, {"score", score}, {"process", platform::WriteJson(play)}};
    Ask(other.Url("process/report", "&rjm=" + ReportMark(score, "d", "b", "1", sid)), body.Text());
  };
  const auto meets_him = [&] {  // sooner or later
    for (int i = 0; i < 60; ++i)
      if (player.Search().Path("rival_info_v2.user.auid") == Json("b")) return true;
    return false;
  };
  AskData(server.Origin() + "/korvandel/user/profile/v2?auid=b");
  for (const int too_much : {500, 0}) {
    for (const Song& song : Songs() | std::views::take(3))
      for (const PlayType side : {PlayType::Bf, PlayType::Boss}) upload(song.versions[0].sid, side, too_much);
    EXPECT_EQ(meets_him(), too_much == 0);
  }
}

TEST(LocalLadder, TakesShieldsThenHeartsThenTheRank) {
  Server server;
  Player player{server};
  int matches = 0;
  const auto settle = [&](Verdict verdict) {
    server.Do([&] { Settle(Request{.account = "a", .server = &server}, std::to_string(++matches), verdict); });
    const Json rank = player.Season().Path("record.rank_info");
    return player.Standing() + (rank["current_heart"].IsNull() ? "" : " " + rank["current_heart"].Text());
  };
  Ask(server.Origin() + "/control/set?auid=a", R"({"stars": 10})");
  EXPECT_EQ(player.Standing(), "200/3/1");
  server.Do([&] { server.Account("a").Of<Belongings>().counts["star_shield"] = 1; });
  using enum Verdict;
  EXPECT_EQ(settle(Lost), "200/3/1");
  EXPECT_EQ(settle(Lost), "200/3/0");
  EXPECT_EQ(settle(Lost), "200/3/0 2");
  EXPECT_EQ(settle(Won), "200/3/2") << "the star that was at stake, and a new one";
  for (int i = 0; i < 4; ++i) settle(Lost);
  EXPECT_EQ(settle(Lost), "100/1/2");
}

TEST(LocalSeason, PaysRanksOnceAndEndsWithAMail) {
  Server server;
  Player player{server};
  player.Report(player.Search(), 1);
  const auto claim = [&] {
    const Json body =
        Json::Object{{"season_id", player.Season()["season_id"]}, {"type", 0}, {"rank", 100}, {"level", 3}};
    return player.Post("reward", body)["rewards"].Items().size();
  };
  EXPECT_EQ(player.Season().Path("rank_rewards.0.status"), Json(1));
  EXPECT_EQ(claim(), 1u);
  EXPECT_EQ(claim(), 0u);

  Ask(server.Origin() + "/control/set?auid=a", R"({"stars": 20})");
  const Json first = player.Season();
  server.Later(56 * kDay);
  const Json next = player.Season();
  EXPECT_EQ(next["season_id"].Int(), first["season_id"].Int() + 2);
  EXPECT_EQ(next.Path("prev_season.season_id"), first["season_id"]);
  EXPECT_EQ(next.Path("prev_season.rank_info.rank"), Json(300));
  EXPECT_EQ(player.Standing(), "100/3/0") << "a season away costs another rank";
  const Json mails = player.Get("mailbox/mail")["mails"];
  ASSERT_EQ(mails.Items().size(), 1u) << "for the ladder, and for what waited in the pass";
  const size_t promised = mails[size_t{0}]["rewards"].Items().size();
  EXPECT_GT(promised, 3u) << "with what waited in the ranks";
  const Json open = Json::Object{{"mail_id", mails[size_t{0}]["mail_id"]}};
  EXPECT_EQ(player.Post("mailbox/mail", open)["rewards"].Items().size(), promised);
  EXPECT_EQ(player.Post("mailbox/mail", open)["rewards"].Items().size(), 0u);
}

TEST(LocalSeason, PaysItsTasksInPointsForTheWheel) {
  Server server;
  Player player{server};
  player.Report(player.Search(), 1);
  EXPECT_EQ(player.Season().Path("vs_pass.exp"), Json(5));
  const auto act = [&](int type, const std::string& id) {
    return player.Post("activity/reward",
                       Json::Object{{"season_id", player.Season()["season_id"]}, {"type", type}, {"id", id}});
  };
  EXPECT_TRUE(act(2, "board1").IsNull()) << "without points";
  EXPECT_EQ(act(1, "day_match_1")["rewards"].Items().size(), 1u);
  EXPECT_TRUE(act(1, "day_match_1").IsNull()) << "it is claimed";
  act(1, "day_win_1");
  EXPECT_EQ(player.Season()["active_point"], Json(30));
  EXPECT_TRUE(act(2, "board2").IsNull()) << "the first board comes first";
  const Json won = act(2, "board1");
  EXPECT_EQ(won["cost"], Json(30));
  EXPECT_EQ(player.Get("activity/rewards").Path("lotteries.0.wins"), Json(Json::Array{won["pid"]}));
  EXPECT_EQ(player.Season()["active_point"].Int(), 0);

  constexpr int kPlenty = 10'000;
  server.Do([&] { server.Account("a").Of<Belongings>().counts["season_point"] = kPlenty; });
  for (const char* board : {"board1", "board2", "board3"})
    while (!act(2, board).IsNull()) {}
  EXPECT_EQ(player.Season()["lottery_cost"], Json(40)) << "the cheapest of what is sold then";
  for (const char* goods : {"diamonds", "ticket", "shield", "booster"})
    while (!act(3, goods).IsNull()) {}
  EXPECT_GT(player.Season()["lottery_cost"].Int(), kPlenty) << "nothing is left to pay for";
}

TEST(LocalSeason, HoldsBattlesAsAnOldOneDid) {
  const struct {
    const char* settings;
    int season, theme;
    const char* brings;  // in its matches
  } cases[] = {{R"({"season_theme": 3})", 20, 3, "pk_phases_v2"},
               {R"({"mechanic": "fate"})", 9, 0, "npcs"},
               {R"({"mechanic": "boxes"})", 18, 0, "pk_phases_v2"}};
  for (const auto& [settings, season, theme, brings] : cases) {
    Server server;
    const Player player{server};
    Ask(server.Origin() + "/control/set?auid=a", settings);
    EXPECT_EQ(player.Season()["season_id"].Int(), season);
    EXPECT_EQ(player.Season()["season_theme"].Int(), theme);
    EXPECT_FALSE(player.Search()[brings].Items().empty()) << settings;
  }
}

TEST(LocalSeason, GivesAwayTheLastOfItsSingers) {
  Server server;
  Player player{server};
  const auto unlock = [&] {
    const Json body = Json::Object{{"client_id", std::to_string(++player.orders)},
                                   {"collection_id", player.Season()["collection_id"]}};
    return AskData(server.Origin() + "/korvandel/role/unlocking/v2?auid=a", body.Text())["roles"].Members().size();
  };
  const auto own = [&](const char* role) {
    server.Do([&] { server.Account("a").Of<Belongings>().since[std::string("role/") + role] = 0; });
  };
  own("snail_porter"), own("sunday_hedge");
  EXPECT_EQ(unlock(), 0u) << "two are missing";
  own("deep_diver");
  EXPECT_EQ(unlock(), 0u) << "the last one joins who climbs";
  own("stilt_walker");
  server.Do([&] { server.Account("a").Of<Belongings>().since.erase("role/deep_diver"); });
  EXPECT_EQ(unlock(), 1u);
  EXPECT_EQ(unlock(), 0u);
}

}  // namespace
}  // namespace game::devserver
