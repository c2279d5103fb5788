#include "foundation/app_state.h"
#include "local_game.h"
#include "models/replies.h"
#include "models/season.h"
#include "net/cookie_helper.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"

namespace game {
namespace {

class Requests : public LocalGame {};

TEST_F(Requests, TellWhoAsks) {
  AppState::Season = nullptr;
  Await(NetworkHelper::Send(NetworkHelper::GetRequest(ApiPaths::TIME_SYNC, {{"ts", "7"}, {"name", "a & b=ü"}})));
  const devserver::Request first = Last(ApiPaths::TIME_SYNC);
  EXPECT_EQ(first.Query("appname"), "korvandel");
  EXPECT_EQ(first.Query("ts"), "7");
  EXPECT_EQ(first.Query("name"), "a & b=ü");
  EXPECT_EQ(first.Query("fast_ad_disable"), "False");
  for (const char* absent : {"auid", "unique_device_id", "season_id", "ab_flags"})
    EXPECT_FALSE(first.query.contains(absent));

  Await(UDIDManager::TryFetchAsync());
  AppState::Season = std::make_shared<VSSeasonModel>(VSSeasonModel{.SeasonID = 12});
  Await(NetworkHelper::SimplePostRequestAsync<Json>(ApiPaths::FAVORITE_ADD, {}, Json::Object{{"sid", "none"}}));
  const devserver::Request second = Last(ApiPaths::FAVORITE_ADD);
  EXPECT_EQ(second.Query("auid"), UDIDManager::AUID());
  EXPECT_EQ(second.Query("season_id"), "12");
  EXPECT_EQ(second.body["sid"].String(), "none");
  EXPECT_EQ(second.Header("content-type"), "application/json");
  AppState::Season = nullptr;
}

TEST_F(Requests, KeepTheCookieForTheOwnServer) {
  Await(UDIDManager::TryFetchAsync());
  const std::string cookie = CookieHelper::GetCookie();
  ASSERT_TRUE(cookie.starts_with("session="));
  PlayerPrefsSaveManager::Save();
  PlayerPrefsSaveManager::ReadData();
  Await(NetworkHelper::Send(NetworkHelper::GetRequest(ApiPaths::TIME_SYNC)));
  EXPECT_EQ(Last(ApiPaths::TIME_SYNC).Header("cookie"), cookie);

  devserver::Server other;
  Await(NetworkHelper::Send(NetworkHelper::CreateEngineGetRequest(other.Origin() + ApiPaths::UDID)));
  EXPECT_EQ(other.Served().back().request.Header("cookie"), "");
  EXPECT_EQ(CookieHelper::GetCookie(), cookie);

  CookieHelper::ClearCookies();
  Await(NetworkHelper::Send(NetworkHelper::GetRequest(ApiPaths::TIME_SYNC)));
  EXPECT_EQ(Last(ApiPaths::TIME_SYNC).Header("cookie"), "");
}

TEST_F(Requests, FailAsTheirCallersExpect) {
  const auto wealth = [] { return NetworkHelper::SimpleGetRequestAsync<UserWealthModel>(ApiPaths::USER_WEALTH); };
  server.Fail(ApiPaths::USER_WEALTH, {.drop = true});
  EXPECT_THROW(Await(wealth()), HttpError);
  server.Fail(ApiPaths::USER_WEALTH, {.status = 500});
  EXPECT_THROW(Await(wealth()), HttpError);
  server.Fail(ApiPaths::USER_WEALTH, {.status = 200});  // an empty body
  EXPECT_THROW(Await(wealth()), NoResponseException);
  server.Fail(ApiPaths::USER_WEALTH, {.code = 19, .message = "poor"});
  EXPECT_THROW(Await(ExceptionHelper::FilterHTTPServerException(wealth())), DiamondException);
  server.Fail(ApiPaths::USER_WEALTH, {.code = 3});
  const auto refused = Await(wealth());
  EXPECT_EQ(refused.ErrorCode, 3);
  EXPECT_FALSE(refused.Data);
  EXPECT_EQ(DeserializeResponseData<int>(R"({"status":1,"err_code":8,"data":6})").OrThrow(), 6);

  std::stop_source stop;
  const auto stopped =
      NetworkHelper::SimpleGetRequestAsync<UserWealthModel>(ApiPaths::USER_WEALTH, {}, stop.get_token());
  stop.request_stop();
  EXPECT_THROW(Await(stopped), Cancelled);
}

TEST_F(Requests, ReactToWhatRepliesSay) {
  int log_ins = 0, seasons = 0;
  const Scope log_in = AppEvents::LoginRefused.On(0, [&] { ++log_ins; });
  const Scope season = AppEvents::SeasonOutdated.On(0, [&] { ++seasons; });
  struct Case {
    const char* reply;
    std::optional<int> data;
    int log_ins, seasons, clocks;  // so far
  };
  for (const Case& c : std::vector<Case>{
           {R"({"status":1,"data":5})", 5, 0, 0, 0},
           {R"({"status":1})", {}, 0, 0, 0},
           {R"({"data":5})", {}, 0, 0, 0},
           {R"({"status":0,"err_code":15,"message":"gone"})", {}, 1, 0, 0},
           {R"({"status":1,"err_code":41,"data":5})", 5, 2, 0, 0},
           {R"({"status":2,"err_code":999})", {}, 2, 1, 0},
           {R"({"status":0,"err_code":8})", {}, 2, 1, 0},
           {R"({"status":1,"err_code":8,"data":6})", 6, 2, 1, 1},
           {R"({"status":1,"data":{"no":"number"}})", {}, 2, 1, 1},
           {R"([1])", {}, 2, 1, 1},
           {"null", {}, 2, 1, 1},
           {"", {}, 2, 1, 1},
           {"<html>", {}, 2, 1, 1},
       }) {
    EXPECT_EQ(NetworkHelper::DataInResponse<int>(c.reply), c.data) << c.reply;
    Await(NetworkHelper::Send(NetworkHelper::GetRequest(ApiPaths::USER_WEALTH)));  // time for one that should not be
    const auto clocks = [&] { return std::ssize(server.Served(ApiPaths::TIME_SYNC)); };
    EXPECT_TRUE(FramesUntil([&] { return clocks() >= c.clocks; }));
    EXPECT_EQ(clocks(), c.clocks) << c.reply;
    EXPECT_EQ(log_ins, c.log_ins) << c.reply;
    EXPECT_EQ(seasons, c.seasons) << c.reply;
  }
}

TEST_F(Requests, MeasureTheServersClockOnceAtATime) {
  EXPECT_EQ(TimeCorrectionManager::Delta(1000, 1201, 5000), 3900);
  EXPECT_EQ(TimeCorrectionManager::Delta(9000, 9001, 5000), -4000);
  server.Fail(ApiPaths::TIME_SYNC, {.delay = 0.02});
  TimeCorrectionManager::Fetch();
  Await(TimeCorrectionManager::FetchServerTimeDeltaAsync());
  EXPECT_EQ(server.Served(ApiPaths::TIME_SYNC).size(), 1u);
  EXPECT_NEAR(static_cast<double>(TimeCorrectionManager::CurrentServerTimestamp() - UnixTimeMs()), 0, 1000);
}

}  // namespace
}  // namespace game
