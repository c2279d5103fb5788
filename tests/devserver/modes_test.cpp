// The modes that the local server plays: each from its entry to what it pays.

#include "devserver/belongings.h"
#include "devserver/listener.h"
#include "devserver/performance.h"
#include "models/report.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

class LocalModes : public LocalGame {
 protected:
  std::string Url(const std::string& path, const std::string& query = "") const {
    return server.Origin() + "/korvandel/battle/" + path + "?auid=a&unique_device_id=d" + query;
  }
  Json Get(const std::string& path, const std::string& query = "") const {
    return devserver::AskData(Url(path, query));
  }
  Json Post(const std::string& path, Json body, const std::string& query = "") {
    return devserver::AskData(Url(path, query), body.Set("client_id", std::to_string(++orders_)).Text());
  }
  void Set(const char* name, Json value) {
    devserver::Ask(server.Origin() + "/control/set?auid=a", Json(Json::Object{{name, std::move(value)}}).Text());
  }
  // Without a miss.
  static Json Play(const std::string& sid, PlayType side) {
    const Timeline chart = devserver::ChartOf(sid, side);
    return Json::Object{{"sid", sid},
                        {"score", 1000 * devserver::DifficultyOf(sid)},
                        {"perfect", chart.Steps(side, true)},
                        {"play_type", static_cast<int>(side)},
                        {"progress", 100}};
  }
  std::string Mark(const Json& play) const {  // of the next order
    return "&rjm=" + ReportMark(play["score"].Int(), "d", "a", std::to_string(orders_ + 1), play["sid"].String());
  }
  int orders_ = 0;
};

TEST_F(LocalModes, LetPlayersClimbTheGodsTrialAndAddAStepToIt) {
  devserver::AskData(server.Origin() + "/korvandel/user/profile/v2?auid=a");
  const auto trial = [&] { return Get("season").Path("battle_1v1_entry.summon_entry.trial"); };
  Set("trial", "picking");
  const std::string id = trial()["trial_id"].String(), query = "&trial_id=" + id;
  const Json song = Get("trial/prepare/list", query)["full"][size_t{2}];
  const std::string level = song["level_id"].String();
  Post("trial/prepare/choice", Json::Object{}, "&level_id=" + level);
  Json record = Play(song.Path("stage.sid").String(), PlayType::Boss);
  record.Set("level_id", level).Set("process", Json::Object{{"role", 1}, {"actions", Json::Array{}}});
  const Json accepted = Post("trial/prepare/record/report", record, Mark(record));
  EXPECT_EQ(accepted["accept"], Json(1));
  Post("trial/prepare/record/confirm",
       Json::Object{{"level_id", level}, {"process_id", accepted.Path("record_info.process_id")}});
  Post("trial/prepare/record/submit", Json::Object{{"level_id", level}});

  Set("trial", "playing");
  const Json levels = Get("trial/list", query)["levels"];
  ASSERT_EQ(levels.Items().size(), 5u) << "the gods' four, and the player's own";
  for (const Json& step : {levels[size_t{0}], levels[size_t{4}]}) {
    const std::string process = step.Path("record_info.process_id").String();
    EXPECT_FALSE(Get("trial/process/resource", "&process_id=" + process)["process"].IsNull());
    Json play = Play(step.Path("stage.sid").String(), PlayType::Bf);
    play.Set("level_id", step["level_id"]);
    EXPECT_EQ(Post("trial/report", play, Mark(play))["stars"], Json(3));
    EXPECT_LT(Post("trial/report", play, Mark(play))["rewards"].Items().size(), 3u) << "each star pays once";
  }
  EXPECT_EQ(trial()["finish"], Json(5)) << "whoever wins a level has passed those below";
}

TEST_F(LocalModes, PayThreeRoundsOfTheArenaForATicket) {
  Set("arena_rival_leaves", false);
  const Json arena = Get("arena");
  Link link(arena["ws_url"].String(), {{"auid", "a"}}, {.first = LinkRules::Until::Open});
  ASSERT_TRUE(FramesUntil([&] { return link.State == LinkState::Available; }));
  const auto say = [&](int type, Json payload = Json::Object{}) {
    return Await(link.Ask(WSMessageType(type), std::move(payload))).payload["event_detail"];
  };
  say(2010);
  say(2012);
  EXPECT_EQ(Get("arena").Path("entry.used_ticket"), Json(1));
  for (int round = 0; round < 3; ++round) {
    const Json match = say(2020)["match"];
    EXPECT_EQ(match["match_id"], say(2020).Path("match.match_id")) << "the same rival, however often one asks";
    Json play = Play(match.Path("stage.sid").String(), PlayType::Bf);
    play.Set("client_id", std::to_string(round));
    const Json state = say(2030, Json::Object{{"result", play}}).Path("result.arena_state");
    EXPECT_EQ(state["status"].Int(), round == 2 ? 4 : 0);
    EXPECT_EQ(state["round_index"].Int(), std::min(round + 1, 2)) << "the last one, once it is won";
  }
  EXPECT_EQ(Get("arena").Path("record.win_count"), Json(3));
}

}  // namespace
}  // namespace game
