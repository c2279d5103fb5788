#include "telemetry/tracker.h"
#include "foundation/app_state.h"
#include "foundation/preferences.h"
#include "telemetry/server_log_manager.h"

#include "../net/local_game.h"

namespace game {
namespace {

class Telemetry : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    SetErrorSink([](auto) {});
    Drain();
  }
  void TearDown() override {
    Drain();
    SetErrorSink(nullptr);
    LocalGame::TearDown();
  }
  void Drain() {
    server.Recover();
    do Tracker::Send("drain", "all");
    while (Upload().Items().size() == 100);
  }
  Json Upload() {
    ServerLogManager::Report(false);
    return EndOfUpload();
  }
  Json EndOfUpload() {
    EXPECT_TRUE(FramesUntil([] { return !ServerLogManager::IsReporting(); }));
    return Last(ApiPaths::APP_LOG).body["data"];
  }
  static std::string Saved() { return PlayerPrefsSaveManager::GetString("KEY_MAIN_QUEUE"); }
};

TEST_F(Telemetry, SendsWhatTheEventsCarry) {
  Tracker::Send("v2_app_lifecycle", "");
  Tracker::Send("v2_app_lifecycle", "start");
  Tracker::Send("home_push", "open", {{"x", true}});
  Tracker::Send("home_push", "open");
  Tracker::SendAFOnce("begin");
  Tracker::SendAFOnce("begin");
  const Json events = Upload();
  ASSERT_EQ(events.Items().size(), 4u);
  EXPECT_EQ(events[size_t{0}]["event"].String(), "v2_app_lifecycle");
  EXPECT_TRUE(events[size_t{0}]["extra"].IsNull());
  EXPECT_EQ(events[1]["event"].String(), "home_push");
  EXPECT_EQ(events[1]["extra"].Text(), R"({"x":true})");
  EXPECT_EQ(events[2]["extra"].Text(), "{}");
  EXPECT_EQ(events[3]["label"].String(), "begin");
  EXPECT_NE(events[1]["session_id"], events[2]["session_id"]);
  EXPECT_EQ(Last(ApiPaths::APP_LOG).body["header"]["appname"].String(), "korvandel");
}

TEST_F(Telemetry, KeepsTheOrderAndLosesNothingWhenUploadsFail) {
  const auto log = [](int from, int to) {
    for (int i = from; i < to; ++i) Tracker::Send("n", std::to_string(i));
  };
  server.Fail(ApiPaths::APP_LOG, {.status = 204});
  log(0, 99);
  EXPECT_FALSE(ServerLogManager::IsReporting());
  log(99, 150);
  EXPECT_TRUE(ServerLogManager::IsReporting());
  EndOfUpload();

  server.Fail(ApiPaths::APP_LOG, {.drop = true});
  AppEvents::Pause();
  EXPECT_EQ(Json::Parse(Saved()).Items().size(), 150u);
  EndOfUpload();
  AppEvents::Pause();
  const Json sent = EndOfUpload();
  ASSERT_EQ(sent.Items().size(), 100u);
  EXPECT_EQ(sent[size_t{0}]["label"].String(), "0");
  EXPECT_EQ(Json::Parse(Saved())[size_t{0}]["label"].String(), "100");
  EXPECT_EQ(Upload()[49]["label"].String(), "149");

  log(150, 151);
  AppEvents::Quit();
  EXPECT_EQ(Json::Parse(Saved())[size_t{0}]["label"].String(), "150");
}

TEST_F(Telemetry, KeepsWhatTheLastRunSavedWhenThisOneEndsAtOnce) {
  PlayerPrefsSaveManager::SetString("KEY_MAIN_QUEUE", ToJson(std::vector{LogEvent::Create("n", "old")}));
  AppEvents::Quit();
  EXPECT_EQ(Json::Parse(Saved())[size_t{0}]["label"].String(), "old");
}

}  // namespace
}  // namespace game
