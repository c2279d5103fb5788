#include <gtest/gtest.h>

#include <cstdlib>

#include "client.h"
#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/songs.h"
#include "models/replies.h"
#include "models/report.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "platform/draw/draw.h"

namespace game::devserver {
namespace {

using platform::Json;

struct Client {
  Server server;
  std::string Url(const std::string& path, const std::string& query = "") const {
    return server.Origin() + path + "?auid=a&unique_device_id=d" + query;
  }
  Json Get(const std::string& path, const std::string& query = "") const { return AskData(Url(path, query)); }
  Json Post(const std::string& path, const Json& body) const { return AskData(Url(path), body.Text()); }
  platform::HttpResult Report(const Json& body) const {
    const std::string mark =
        ReportMark(body["score"].Int(), "d", "a", body["client_id"].String(), body["sid"].String());
    return Ask(Url("/korvandel/result/report", "&rjm=" + mark), body.Text());
  }
  int64_t Diamonds() const { return Get("/korvandel/user/wealth")["diamond"].Int(); }
};

Json Report(const std::string& sid, int score) {
  return Json::Object{{"client_id", "round"}, {"sid", sid},  {"progress", 100},
                      {"score", score},       {"blood", 40}, {"has_full_combo", true}};
}

TEST(LocalResults, CountsAPlayOnceHoweverOftenItIsReported) {
  Client client;
  const int64_t before = client.Diamonds();
  client.server.Fail("/korvandel/result/report", {.drop = true});
  const Json report = Report("a-song", 1200);
  EXPECT_EQ(client.Report(report).error, platform::HttpResult::Error::Connection);
  const Json reply = Json::Parse(client.Report(report).body)["data"];
  EXPECT_EQ(reply["new_record"], Json(true));
  EXPECT_GT(reply["gain_diamond"].Int(), 0);
  Json told_again = report;  // by the result screen, after the play room did
  told_again.Set("story", Json::Object{{"over", true}});
  EXPECT_EQ(Json::Parse(client.Report(told_again).body)["data"]["gain_diamond"], reply["gain_diamond"]);
  EXPECT_EQ(client.Diamonds(), before + reply["gain_diamond"].Int());
  EXPECT_EQ(client.Get("/korvandel/user/profile/v2")["play_count"], Json(1));

  const Json zone = Json::Object{{"client_id", "round"}, {"sid", "a-song"}, {"factor_index", 3}};
  const int64_t bonus = client.Post("/korvandel/result/reward", zone)["gain_diamond"].Int();
  EXPECT_EQ(client.Post("/korvandel/result/reward", zone)["gain_diamond"], Json(bonus));
  EXPECT_EQ(client.Diamonds(), before + reply["gain_diamond"].Int() + bonus);
}

TEST(LocalResults, RefusesAReportThatWasChanged) {
  Client client;
  const std::string mark = ReportMark(10, "d", "a", "round", "a-song");
  const auto answer = Ask(client.Url("/korvandel/result/report", "&rjm=" + mark), Report("a-song", 99999).Text());
  EXPECT_EQ(Json::Parse(answer.body)["err_code"], Json(50));
  EXPECT_EQ(client.Get("/korvandel/user/profile/v2")["play_count"].Int(), 0);
}

TEST(LocalAdventure, LeadsThroughItsChaptersToTheirPrizes) {
  Client client;
  const auto place = [&] { return client.Get("/korvandel/user/profile/v2")["adventure_progress"]; };
  const Json chapters = client.Get("/korvandel/adventure/info", "&chapter_ids=1,2,3")["chapters"];
  ASSERT_EQ(chapters.Members().size(), 2u);
  for (int section = 1; section <= 5; ++section) {
    const Json& stage = chapters["1"]["sections"][static_cast<size_t>(section - 1)];
    EXPECT_FALSE(stage["before"]["caption"].String().empty());
    Json report = Report(stage["stage"]["sid"].String(), 100 * section);
    const Json told = Json::Object{{"chapter_id", 1}, {"section_id", section}, {"clear", section == 5}};
    report.Set("client_id", std::to_string(section)).Set("game_mode", "adventure").Set("adventure", told);
    Json lost = report;
    lost.Set("client_id", "lost").Set("blood", 0);
    client.Report(lost);
    EXPECT_EQ(place()["section_id"], Json(section)) << "after a lost song";
    const Json reply = Json::Parse(client.Report(report).body)["data"];
    EXPECT_EQ(reply["rewards"].Items().size(), section == 5 ? 2u : 0u);
  }
  EXPECT_EQ(place(), Json(Json::Object{{"chapter_id", 2}, {"section_id", 1}}));
}

TEST(LocalLeaderboard, PaysLastWeeksPrizeOnce) {
  Client client;
  for (int round = 0; round < 3; ++round) {
    Json report = Report("hello_harbour-1", 1070);
    report.Set("client_id", std::to_string(round));
    client.Report(report);
  }
  EXPECT_EQ(client.Get("/korvandel/leaderboard/challenge").Path("me.rank"), Json(3));
  client.server.Later(7 * kDay);
  EXPECT_TRUE(client.Get("/korvandel/user/wealth")["challenge_prize"].Bool());
  const Json board = client.Get("/korvandel/leaderboard/challenge");
  EXPECT_EQ(board.Path("me.rank"), Json(0));
  const int64_t before = client.Diamonds();
  for (const char* id : {"1", "1", "2"})
    client.Post("/korvandel/leaderboard/challenge/prize",
                Json::Object{{"client_id", id}, {"id", board["prize"]["id"]}});
  EXPECT_EQ(client.Diamonds(), before + 100);
}

TEST(LocalTasks, PayOnceAndBeginAnewTheNextDay) {
  Client client;
  const auto day = [&] { return client.Get("/korvandel/task/period/list")["daily"]; };
  const auto claim = [&](const char* order, const char* tid, const char* type) {
    const Json body = Json::Object{{"client_id", order}, {"tid", tid}, {"type", type}};
    return client.Post("/korvandel/task/period/reward", body)["rewards"].Items().size();
  };
  EXPECT_EQ(claim("1", "day_combo", "2"), 0u);
  Json report = Report("hello_harbour-1", 250);
  report.Set("perfect", 150);
  client.Report(report);
  EXPECT_EQ(claim("2", "day_play", "2"), 2u);
  EXPECT_EQ(claim("2", "day_play", "2"), 2u) << "the same order";
  EXPECT_EQ(claim("3", "day_play", "2"), 0u) << "another one";
  EXPECT_EQ(claim("4", "day_perfect", "2"), 3u) << "with that of the 40 points";
  EXPECT_EQ(day()["reward"][size_t{0}]["status"], Json(2));

  EXPECT_EQ(claim("5", "signin_1", "1"), 1u);
  EXPECT_EQ(claim("6", "signin_2", "1"), 0u);
  client.server.Later(kDay);
  EXPECT_EQ(day()["reward"][size_t{0}]["finish"], Json(0));
  EXPECT_EQ(claim("7", "day_combo", "2"), 0u) << "yesterday's";
  EXPECT_EQ(claim("8", "signin_2", "1"), 1u);
}

TEST(LocalPass, RisesWithSongsAndForDiamonds) {
  Client client;
  const auto pass = [&] { return client.Get("/korvandel/task/battle"); };
  const Json reply = Json::Parse(client.Report(Report("hello_harbour-1", 250)).body)["data"];
  EXPECT_EQ(reply["point"], Json(2));
  client.server.Do([&] { client.server.Account("a").Of<Belongings>().counts["diamond"] = 1000; });
  const int64_t before = client.Diamonds();
  for (const int cost : {1, 54}) {
    const Json body = Json::Object{{"client_id", std::to_string(cost)}, {"cost", cost}, {"point", 2}};
    client.Post("/korvandel/task/battle/exchange", body);
  }
  EXPECT_EQ(client.Diamonds(), before - 54);
  EXPECT_EQ(pass()["point"], Json(20));
  EXPECT_EQ(pass().Path("level_tasks.0.free.status"), Json(1));
  for (const char* order : {"a", "a", "b"})
    client.Post("/korvandel/task/battle/reward",
                Json::Object{{"client_id", order}, {"bid", pass()["bid"]}, {"tid", "free1"}, {"type", 0}});
  EXPECT_EQ(client.Diamonds(), before - 44);
  EXPECT_EQ(pass().Path("level_tasks.0.free.status"), Json(2));
}

TEST(LocalPeriods, GoOnWhenAWrongClockIsRightAgain) {
  Client client;
  Ask(client.Url("/control/set"), R"({"stars": 30})");
  client.Report(Report("hello_harbour-1", 250));
  const auto all = [&] {
    const Json tasks = client.Get("/korvandel/task/period/list"), season = client.Get("/korvandel/battle/season");
    return client.Get("/korvandel/task/battle")["point"].Text() + " " + tasks.Path("daily.point.0.finish").Text() +
           " " + season.Path("record.rank_info.rank").Text();
  };
  const std::string now = all();
  for (const int days : {-30, -3, 29}) {
    client.server.Later(days * kDay);
    all();
    EXPECT_LE(client.Get("/korvandel/battle/season")["start_ts"].Int(), client.server.Now()) << "Versus is open";
    client.server.Later(-days * kDay);
    EXPECT_EQ(all(), now) << days;
  }
  const auto signs_in = [&](const char* tid) {
    const Json body = Json::Object{{"client_id", tid}, {"tid", tid}, {"type", "1"}};
    return !client.Post("/korvandel/task/period/reward", body)["rewards"].Items().empty();
  };
  EXPECT_TRUE(signs_in("signin_1"));
  client.server.Later(300 * kDay);
  EXPECT_TRUE(signs_in("signin_2"));
  client.server.Later(-300 * kDay);
  EXPECT_FALSE(signs_in("signin_3")) << "he had today's before";
  client.server.Later(kDay);
  EXPECT_TRUE(signs_in("signin_3"));
  client.server.Later(-kDay);
  EXPECT_FALSE(signs_in("signin_4")) << "one gift a day, though the clock was put back";
}

TEST(LocalPeriods, BeginAtFourInTheMorning) {
  const std::string zone = std::getenv("TZ") ? std::getenv("TZ") : "";
  ::setenv("TZ", "EST5EDT,M3.2.0,M11.1.0", 1);
  constexpr int64_t kFour = 1'805'011'200'000;  // on a day when the clocks were put forward
  Client client;
  const Request request{.account = "a", .server = &client.server};
  client.server.Later(kFour - 1000 - client.server.Now());
  const Span yesterday = SpanOf(request);
  client.server.Later(2000);
  const Span today = SpanOf(request);
  EXPECT_EQ(yesterday.end, kFour);
  EXPECT_EQ(today.start, kFour);
  EXPECT_EQ(today.number, yesterday.number + 1);
  EXPECT_EQ(today.end - today.start, kDay);
  EXPECT_EQ(yesterday.end - yesterday.start, kDay - kHour);
  zone.empty() ? ::unsetenv("TZ") : ::setenv("TZ", zone.c_str(), 1);
}

TEST(LocalShop, SellsAThingOnceForThePriceItShows) {
  Client client;
  client.server.Do([&] { client.server.Account("a").Of<Belongings>().counts["diamond"] = 1000; });
  int orders = 0;
  const auto buy = [&](int price, std::optional<int> off) {
    Json body = Json::Object{{"client_id", std::to_string(++orders)},
                             {"type", 2},
                             {"id", "snail_porter"},
                             {"rids", Json::Array{"snail_porter"}},
                             {"diamond", price}};
    if (off) body.Set("off", *off);
    return client.Post("/korvandel/shop/goods/purchase", body)["cost"].Int();
  };
  client.server.Later(300 * kDay);
  client.Post("/korvandel/shop/goods/discount", Json::Object{{"client_id", "by a wrong clock"}});
  client.server.Later(-300 * kDay);
  EXPECT_TRUE(client.Get("/korvandel/shop/goods").Path("bf_store.discount").IsNull()) << "so it can be asked for";
  EXPECT_EQ(buy(100, {}), 0);
  EXPECT_EQ(buy(240, 20), 0) << "a discount that was never asked for";
  client.Post("/korvandel/shop/goods/discount", Json::Object{{"client_id", "discount"}});
  EXPECT_EQ(buy(240, 20), 240);
  EXPECT_EQ(buy(300, {}), 0) << "it is owned";
  EXPECT_EQ(client.Diamonds(), 760);
  EXPECT_EQ(client.Get("/korvandel/role/info", "&rid=snail_porter").Path("role.rid"), Json("snail_porter"));
}

TEST(LocalPools, GiveEachThingOnceAndKeepTheirPromise) {
  Client client;
  client.server.Do([&] { client.server.Account("a").Of<Belongings>().counts["diamond"] = 100'000; });
  const auto pool = [&] { return client.Get("/korvandel/shop/goods").Path("lottery_zone_v2.1"); };
  std::map<std::string, int> won;
  int64_t draws = 0;
  for (; draws < 1000; draws += 10) {
    int chances = 0;
    const Json prizes = pool()["probabilities"];
    for (const Json& prize : prizes.Items()) chances += static_cast<int>(prize["probability"].Int());
    EXPECT_EQ(chances, 100);
    const Json body =
        Json::Object{{"client_id", std::to_string(draws)}, {"id", pool()["id"]}, {"guess", 10}, {"ptype", 1}};
    const Json rewards = client.Post("/korvandel/shop/goods/lottery", body)["rewards"];
    if (rewards.Items().empty()) break;
    for (const Json& reward : rewards.Items())
      if (reward["type"] == Json(2)) ++won[reward.Path("role.rid").String() + reward["unlocked_ex_level"].Text()];
  }
  EXPECT_LE(draws, 20 * 10) << "one of the first kind in twenty draws";
  EXPECT_EQ(won["rain_fox2"], 1);
  EXPECT_EQ(won["rain_fox3"], 1);
  for (const auto& [thing, times] : won) EXPECT_EQ(times, 1) << thing;
}

TEST(LocalPools, GiveAwayOneDrawADay) {
  Client client;
  int orders = 0;
  const auto draw = [&] {
    const Json body = Json::Object{{"client_id", std::to_string(++orders)}, {"id", "gala"}, {"guess", 1}, {"ptype", 6}};
    return client.Post("/korvandel/shop/goods/lottery", body)["rotate_rewards"].Items().size();
  };
  EXPECT_EQ(draw(), 1u);
  EXPECT_EQ(draw(), 0u);
  for (const int days : {1, 300, -300}) {
    client.server.Later(days * kDay);
    EXPECT_EQ(draw(), 1u) << "also once a clock that was far ahead is right";
  }
}

TEST(LocalPools, BringOtherPrizesWhenTheySaySo) {
  Client client;
  for (const char* zone : {"vs_legacy_zone", "vs_legacy_premium_zone"}) {
    const auto rotation = [&] { return client.Get("/korvandel/shop/goods").Path(zone + std::string(".0.rotate")); };
    const Json before = rotation();
    client.server.Later(before["expiration"].Int() - client.server.Now());
    EXPECT_NE(rotation()["all_rewards"], before["all_rewards"]) << zone;
  }
}

TEST(LocalWords, AreThePlayersOwn) {
  Client client;
  const auto first_task = [&](const char* languages) {
    return client.Get("/korvandel/task/period/list", std::string("&langes=") + languages)
        .Path("daily.point.0.desc")
        .String();
  };
  EXPECT_EQ(first_task("es-MX,en"), "Canta 1 canción");
  EXPECT_EQ(first_task("de,en-US"), "Sing 1 song");
  const auto stories = [&](const char* language, const std::string& known) {
    const std::string url = client.Url("/korvandel/story/list", std::string("&langes=") + language);
    return Ask(url, "", {{"If-None-Match", known}});
  };
  const std::string tag = stories("es", "").Header("ETag");
  EXPECT_EQ(stories("es", tag).status, 304);
  EXPECT_EQ(stories("ja", tag).status, 200) << "another language, another list";
}

// Nothing else tells who adds a singer that his name stands in English between other words.
TEST(LocalWords, NameInAllLanguagesWhatPlayersOwn) {
  for (const std::string& language : platform::ListDirectories(platform::PackageDirectory() + "/assets/texts")) {
    if (language.ends_with("/en")) continue;
    const Json words = Json::Parse(platform::ReadFile(language + "/server.json"));
    for (const char* kind : {"roles", "decors", "effects", "borders"})
      for (const std::string& id : BundleNames(kind))
        if (id.find("_ex") == std::string::npos)
          EXPECT_FALSE(words[TitleOf(id)].IsNull()) << language << ": " << TitleOf(id);
  }
}

TEST(LocalFriends, AreMadeByTwoPlayersWhoBothAgree) {
  Server server;
  const auto url = [&](const char* account, const char* path) {
    return server.Origin() + "/korvandel/friend/" + path + "?auid=" + account;
  };
  std::map<std::string, std::string> ids;
  for (const std::string account : {"a", "b"})
    ids[account] =
        AskData(server.Origin() + "/korvandel/user/profile/v2?auid=" + account).Path("user.player_id").String();
  const auto knows = [&](const char* account, const std::string& id) {
    const Json list = AskData(url(account, "list"));
    return std::ranges::any_of(list["friends"].Items(),
                               [&](const Json& card) { return card.Path("user.player_id") == Json(id); });
  };
  EXPECT_EQ(AskData(url("a", "search") + "&query=" + ids["b"])["items"].Items().size(), 1u);
  Ask(url("a", "apply"), Json(Json::Object{{"client_id", "1"}, {"player_id", ids["b"]}, {"refer", 4}}).Text());
  EXPECT_FALSE(knows("a", ids["b"]));
  EXPECT_EQ(AskData(url("b", "list"))["pending_count"], Json(2)) << "and that of a singer";
  const Json accept = Json::Object{{"client_id", "2"}, {"player_ids", Json::Array{ids["a"]}}, {"reply", 1}};
  Ask(url("b", "process"), accept.Text());
  EXPECT_TRUE(knows("a", ids["b"]) && knows("b", ids["a"]));

  const Json whole = AskData(url("a", "list"));
  const Json changes = AskData(url("a", "list") + "&vtag=" + whole["vtag"].String());
  EXPECT_EQ(changes["type"], Json(2));
  EXPECT_TRUE(changes["friends"].IsNull());
  Ask(url("b", "remove"), Json(Json::Object{{"client_id", "3"}, {"player_id", ids["a"]}}).Text());
  EXPECT_FALSE(knows("a", ids["b"]) || knows("b", ids["a"]));
}

TEST(LocalFriends, AreSingersWhoThinkFirst) {
  Client client;
  const auto friends = [&] { return client.Get("/korvandel/friend/list")["friends"].Items().size(); };
  const size_t before = friends();
  client.Post("/korvandel/friend/apply", Json::Object{{"client_id", "1"}, {"player_id", "bot-Gelo"}});
  EXPECT_EQ(friends(), before);
  client.server.Later(5000);
  EXPECT_EQ(friends(), before + 1);
}

TEST(LocalChallenges, PayOnceForABeatenSinger) {
  Client client;
  const auto challenge = [&] { return client.Get("/korvandel/role/info", "&rid=rain_fox")["challenge"]; };
  const std::string sid = challenge().Path("challenge.sid").String();
  const auto stage = platform::FromJson<StageModel>(client.Get("/korvandel/stage/info", "&sid=" + sid));
  EXPECT_EQ(stage.MetaModel.Sid, sid);
  EXPECT_EQ(challenge()["state"].Int(), 0);
  for (const char* round : {"1", "2"}) {
    Json report = Report(sid, 100);
    const Json reply =
        Json::Parse(client.Report(report.Set("client_id", round).Set("game_mode", "role_challenge")).body);
    const auto rises = [](const Json& reward) { return reward["unlocked_ex_level"] == Json(2); };
    EXPECT_EQ(std::ranges::count_if(reply.Path("data.rewards").Items(), rises), round[0] == '1');
  }
  EXPECT_EQ(challenge()["state"].Int(), 1);
}

TEST(LocalFestival, TakesWicksForItsPrizes) {
  Client client;
  Ask(client.Url("/control/set"), R"({"festival": "on"})");
  const auto season = [&] { return client.Get("/korvandel/battle/season"); };
  int orders = 0;
  const auto claim = [&](int type, const char* id) {
    const Json body = Json::Object{{"client_id", std::to_string(++orders)},
                                   {"season_id", season()["season_id"]},
                                   {"activity_id", season().Path("activity.activity_id")},
                                   {"type", type},
                                   {"id", id}};
    return client.Post("/korvandel/battle/activity/reward", body);
  };
  EXPECT_TRUE(claim(2, "mill").IsNull()) << "without wicks";
  client.Report(Report("neon_tide-1", 100));
  claim(1, "wick_play_1");
  claim(1, "lantern_day_1");
  EXPECT_TRUE(claim(1, "lantern_day_2").IsNull()) << "tomorrow";
  const Json coins = Json::Object{{"game_coin", 60}, {"fever_coin", 40}};
  for (const char* again : {"1", "2"})
    client.Post("/korvandel/battle/report/fever",
                Json::Object{{"client_id", again}, {"match_id", "1"}, {"coins", Json::Object{{PlayerId("a"), coins}}}});
  EXPECT_EQ(claim(2, "mill")["cost"], Json(200));
  EXPECT_EQ(season().Path("activity.active_point").Int(), 0);
}

TEST(LocalFestival, EndsWhenItSays) {
  Client client;
  const int64_t end = client.Get("/korvandel/battle/season")["start_ts"].Int() + 21 * kDay;
  for (int day = 0; day < 28; ++day, client.server.Later(kDay))
    if (const Json feast = client.Get("/korvandel/battle/season")["activity"]; !feast.IsNull())
      EXPECT_EQ(feast["close_ts"].Int(), end) << day;
}

TEST(LocalGuilds, TakeMembersAndLetThemGo) {
  Server server;
  int orders = 0;
  const auto get = [&](const char* account, const char* what, const std::string& guild = "") {
    return AskData(server.Origin() + "/korvandel/guild/" + what + "?auid=" + account + "&guild_id=" + guild);
  };
  const auto post = [&](const std::string& account, const char* what, Json body) {
    body.Set("client_id", std::to_string(++orders));
    return Json::Parse(Ask(server.Origin() + "/korvandel/guild/" + what + "?auid=" + account, body.Text()).body);
  };
  const auto home = [&](const char* account) { return get(account, "intro").Path("guild.guild_id").String(); };
  for (const char* account : {"a", "b"})
    AskData(server.Origin() + "/korvandel/user/profile/v2?auid=" + account);  // now they have a card
  EXPECT_EQ(get("a", "recommend")["guilds"].Items().size(), 6u);
  EXPECT_EQ(post("a", "apply", Json::Object{{"guild_id", "cold_cones"}})["err_code"], Json(43)) << "it is full";
  post("a", "apply", Json::Object{{"guild_id", "quay_lights"}});
  EXPECT_EQ(home("a"), "quay_lights");
  EXPECT_EQ(get("a", "detail", "quay_lights")["full"].Items().size(), 6u);
  post("a", "quit", Json::Object{{"guild_id", "quay_lights"}});
  EXPECT_EQ(home("a"), "");

  const Json founding = Json::Object{{"name", "Wicks"}, {"diamonds", 1000}};
  EXPECT_EQ(post("a", "create", founding)["err_code"], Json(19));
  server.Do([&] { server.Account("a").Of<Belongings>().counts["diamond"] = 1000; });
  const std::string id = post("a", "create", founding).Path("data.guild_id").String();
  const Json guild = Json::Object{{"guild_id", id}};
  post("b", "apply", guild);
  const Json applicant = get("a", "apply/pending", id).Path("items.0.player.user.player_id");
  Json answer = guild;
  post("a", "apply/process", answer.Set("player_ids", Json::Array{applicant}).Set("reply", 1));
  EXPECT_EQ(home("b"), id);
  EXPECT_FALSE(post("b", "disband", guild)["err_code"].IsNull()) << "he is no leader";
  Json member = guild;
  post("a", "member/remove", member.Set("player_id", applicant));
  EXPECT_EQ(get("b", "intro", id)["status"], Json(1)) << "he is told that he was removed";
  post("a", "disband", guild);
  EXPECT_EQ(home("a"), "");
}

TEST(LocalProfile, ShowsWhatThePlayerWearsAndOwns) {
  Client client;
  client.server.Do([&] { client.server.Account("a").Of<Belongings>().since["effect/tram_stop"] = 0; });
  const auto wear = [&](const char* first, const char* second) {
    client.Post("/korvandel/role/config", Json::Object{{"mflag", 64}, {"entry_effects", Json::Array{first, second}}});
    const Json user = client.Get("/korvandel/user/profile/v2")["user"];
    return user.Path("entry_effects.0.efid").String() + " " + user.Path("entry_effects.1.efid").String();
  };
  EXPECT_EQ(wear("tram_stop", "__VIP_ENTRY__"), "tram_stop __VIP_ENTRY__");
  EXPECT_EQ(wear("__RANK_ENTRY__", "high_tide"), "__RANK_ENTRY__ ");
}

TEST(LocalProfile, TakesAGoodNameForItsPrice) {
  Client client;
  int orders = 0;
  const auto rename = [&](const char* name) {
    client.server.Later(kHour);
    return client
        .Post("/korvandel/user/profile",
              Json::Object{{"client_id", std::to_string(++orders)}, {"type", "name"}, {"name", name}})["result"]
        .Int(-1);
  };
  const std::pair<const char*, int> names[] = {{"Nia", 0},        {"Nia", 6},  {"N", 5},
                                               {"<b>Nia</b>", 1}, {"Ни́на", 0}, {"seventeen letters", 5}};
  for (const auto& [name, result] : names) EXPECT_EQ(rename(name), result) << name;
  EXPECT_EQ(client.Get("/korvandel/user/profile/v2").Path("user.screen_name"), Json("Ни́на"));
  EXPECT_EQ(client.Diamonds(), 200) << "only the first name is free";
}

TEST(LocalSkins, AreEarnedBeforeTheyAreChosen) {
  Client client;
  const auto choose = [&](const char* id) {
    client.Post("/korvandel/gamepad/config", Json::Object{{"type", 3}, {"arr_id", id}, {"ceff_id", id}});
    return client.Get("/korvandel/user/profile/v2").Path("user.arrow.arr_id").String();
  };
  EXPECT_EQ(choose("chalk"), "__DEFAULT__");
  for (const char* round : {"1", "2", "3"}) {
    Json report = Report("neon_tide-1", 100);
    client.Report(report.Set("client_id", round));
  }
  EXPECT_EQ(client.Get("/korvandel/gamepad/list").Path("bundles.2.task.status"), Json(2));
  EXPECT_EQ(choose("chalk"), "chalk");
  EXPECT_EQ(choose("__DEFAULT__"), "__DEFAULT__");
}

TEST(LocalAccounts, MoveToOneOtherDevice) {
  Server server;
  const auto ids = [&](const std::string& query) {
    return AskData(server.Origin() + "/common/unique_device_id?" + query);
  };
  const std::string account = ids("unique_device_id=old")["auid"].String();
  const std::string word =
      AskData(server.Origin() + "/korvandel/user/transfer?auid=" + account, "{}")["transfer_id"].String();
  const struct {
    const char* device;
    std::string word;
    bool moves;
  } cases[] = {{"new", "guessed", false}, {"new", word, true}, {"new", word, true}, {"third", word, false}};
  for (const auto& c : cases) {
    const Json reply = ids(std::string("unique_device_id=") + c.device + "&transfer_id=" + c.word);
    EXPECT_EQ(reply.Path("transfer_info.transferred").Bool(), c.moves) << c.device;
    EXPECT_EQ(reply["auid"] == Json(account), c.moves) << c.device;
  }
  EXPECT_EQ(ids("unique_device_id=new")["auid"], Json(account)) << "from now on";
}

TEST(LocalSongs, AreServedAsTheListDescribesThem) {
  Client client;
  const auto list = platform::FromJson<StageListModel>(client.Get("/korvandel/stage/list"));
  ASSERT_FALSE(list.Items.empty());
  const StageModel& first = list.Items.front();
  ASSERT_TRUE(first.Restriction);
  EXPECT_FALSE(first.Restriction->Locked());
  EXPECT_EQ(first.MoreStageModels.size(), 2u);
  for (const StageModel* stage : {&first, &first.MoreStageModels.back()}) {
    const StageMetaModel& meta = stage->MetaModel;
    for (const RemoteLocationModel& file : {meta.Beatmap, meta.BeatmapData, meta.GameConfig->CurrentAsset()})
      EXPECT_EQ(platform::Md5(Ask(file.URLStr).body), file.MD5) << file.URLStr;
    EXPECT_TRUE(platform::Texture::Decode(Ask(meta.Cover.URL()).body)) << meta.Cover.URL();
  }
}

TEST(LocalSongs, RememberWhatThePlayerDidWithThem) {
  Client client;
  const auto songs = [&] { return platform::FromJson<StageListModel>(client.Get("/korvandel/stage/list")).Items; };
  const std::string sid = songs().front().MetaModel.Sid;
  const Json sids = Json::Object{{"sids", Json::Array{sid, "unknown"}}};
  for (int time = 0; time < 2; ++time)
    EXPECT_EQ(client.Post("/korvandel/favorite/add", sids)["sids"], Json(Json::Array{sid}));
  client.Report(Report(sid, 500));
  const auto all = songs();
  const StageModel& sung = *std::ranges::find(all, sid, [](const StageModel& song) { return song.MetaModel.Sid; });
  EXPECT_GT(sung.FavoriteTs, 0);
  EXPECT_EQ(sung.Achievement.TopProgress, 100);

  const auto closed = [&] {
    const auto items = songs();
    return std::ranges::count_if(items, [](const StageModel& song) { return !song.Restriction->UnlockStatus; });
  };
  const auto before = closed();
  for (const char* again : {"2", "3"}) client.Report(Report(sid, 500).Set("client_id", again));
  EXPECT_EQ(closed(), before - 1) << "for three songs, if always the same";
  const auto open = [&](const char* reason) {  // the last song
    const Json asks = Json::Object{{"reason", reason}, {"sid", songs().back().MetaModel.Sid}};
    client.Post("/korvandel/stage/unlocking", asks);
    return songs().back().Restriction->UnlockStatus;
  };
  EXPECT_FALSE(open("sung")) << "one song is not enough";
  EXPECT_TRUE(open("ad"));
}

}  // namespace
}  // namespace game::devserver
