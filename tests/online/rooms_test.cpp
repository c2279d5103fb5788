// The game in rooms of the local server, with a scripted player beside it.

#include "online/room.h"

#include "devserver/listener.h"
#include "devserver/people.h"
#include "foundation/exceptions.h"
#include "net/udid_manager.h"
#include "online/duel.h"
#include "platform/run/steps.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

const GameStartInfo kPrivate{.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room};

class OnlineRooms : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    frame_length = 0.001;
    Await(UDIDManager::TryFetchAsync());
  }
  Room& InRoom(const std::string& code = "") {
    EXPECT_TRUE(Await(Rooms::Instance().Enter(kPrivate, code)));
    return *Rooms::Instance().Current();
  }
  bool Shows(const char* scene) {
    return FramesUntil([&] { return ActiveScene() == scene; });
  }
  void TearDown() override {
    Rooms::DestroyImmediate();
    StepFrame(0);
    LocalGame::TearDown();
  }
};

TEST_F(OnlineRooms, LeadFromTheCodeToTheNextBattle) {
  Room& room = InRoom();
  ScriptedPlayer guest(server, "guest", room.id);
  guest.Wait(1010);
  ASSERT_TRUE(FramesUntil([&] { return room.Rival(); }));
  server.Live().CutSockets();  // the room goes on
  guest.Wait(1190);
  EXPECT_THROW(Await(room.Start()), WSCommonErrorException);
  guest.Say(1036, Json::Object{{"status", 2}});
  Await(room.Start());
  ASSERT_TRUE(Shows("LoadingRoom"));

  server.Live().CutSockets();  // what is said meanwhile is said again
  guest.Wait(1190);
  guest.Say(1041, Json::Object{{"loading_progress", 100}});
  ASSERT_TRUE(FramesUntil([&] { return room.match->start.has_value(); }));
  EXPECT_EQ(guest.Wait(1042)["event_detail"]["start_ts"].Int(), *room.match->start);
  EXPECT_EQ(room.match->Self().side, PlayType::Bf);

  const Task<Json> results = room.Report(Json::Object{{"score", 900}});
  guest.Say(1130, Json::Object{{"result", Json::Object{{"score", 800}}}});
  EXPECT_EQ(Await(results)["score"], Json(900));
  EXPECT_EQ(room.match->fighters[1].tally.score, 800);
  Await(room.GoBack());
  EXPECT_TRUE(Shows("PrepareRoom"));
}

TEST_F(OnlineRooms, EndWithTheirHost) {
  {
    ScriptedPlayer host(server, "host");
    host.Wait(1010);
    InRoom(host.reply["room"]["id"].String());
    EXPECT_FALSE(Rooms::Instance().Current()->Me()->host);
    ASSERT_TRUE(Shows("PrepareRoom"));
    devserver::AskData(server.Origin() + "/korvandel/battle/room/quit?auid=host",
                       Json(Json::Object{{"room_id", host.reply["room"]["id"]}}).Text());
    ASSERT_TRUE(FramesUntil([] { return !Rooms::Instance().Current(); }));
  }
  EXPECT_FALSE(Await(Rooms::Instance().Enter(kPrivate, "NOROOM")));
}

TEST_F(OnlineRooms, AreOpenedByDuels) {
  Link rival(server.SocketOrigin() + "/ws/home", {{"auid", "rival"}}, {.first = LinkRules::Until::Open});
  Json asked;
  rival.On<Json>(WSMessageType::PlayerReceiveDuelRequest, &rival, [&](const Json& heard) { asked = heard; });
  Await(rival.Open()), Await(Home().Open());
  Await(Challenge({.User = UserModel{.PlayerID = devserver::PlayerId("rival")}}));
  ASSERT_TRUE(FramesUntil([&] { return !asked.IsNull(); }));
  const Json accepts = Json::Object{{"target_id", devserver::PlayerId(UDIDManager::AUID())}, {"type", 1}};
  Await(rival.Ask(WSMessageType::PlayerSendDuelApply, accepts));
  Link there(asked["ws_url"].String(), {{"auid", "rival"}}, {.first = LinkRules::Until::Start});
  EXPECT_TRUE(Shows("LoadingRoom"));
}

}  // namespace
}  // namespace game
