#include "realtime/link.h"
#include "foundation/app_state.h"

#include "devserver/listener.h"
#include "foundation/exceptions.h"
#include "realtime/client_status.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using devserver::Messages;
using devserver::Socket;

constexpr WSMessageType kQuestion{7}, kRefused{8}, kRefusedOnce{9}, kWhere{10};

// A room that confirms when it is told to, and that refuses.
bool confirms = true;
int refusals = 0;
const Messages opened("/ws/test", Messages::kOpened, [](Socket& socket, const Json&) {
  socket.Send(Json::Object{{"type", 1041}});  // of a player who loads: confirms nothing
  if (confirms) socket.Send(Json::Object{{"type", 1010}, {"payload", Json::Object{{"room", "r"}}}});
  else
    socket.Send(
        Json::Object{{"type", 1011}, {"payload", Json::Object{{"event_detail", Json::Object{{"err_code", 1}}}}}});
});
const Messages question("/ws/test", kQuestion, [](Socket& socket, const Json& message) {
  socket.Answer(message, WSMessageType{7}, message["payload"]);
});
const Messages refused("/ws/test", kRefused, [](Socket& socket, const Json& message) {
  socket.Answer(message, WSMessageType::CommonError, refusals++ ? Json() : Json::Object{{"err_code", 11}});
});
const Messages refused_once("/ws/test", kRefusedOnce, [](Socket& socket, const Json& message) {
  if (++refusals > 1) return socket.Answer(message, WSMessageType{9});
  socket.Answer(message, WSMessageType::CommonError, Json::Object{{"event_detail", Json::Object{{"can_retry", true}}}});
});
Json status;
Json where;  // the question that waits for it
const Messages status_wanted("/ws/test", kWhere, [](Socket& socket, const Json& message) {
  where = message;
  socket.Send(Json::Object{{"type", 930}, {"payload", Json::Object{{"server_id", 41}}}});
});
const Messages status_told("/ws/test", WSMessageType::GetClientStatus, [](Socket& socket, const Json& message) {
  status = message["payload"];
  socket.Answer(where, WSMessageType{10});
});
const Messages clock_probe("/ws/test", WSMessageType::SyncTime, [](Socket& socket, const Json& message) {
  socket.Answer(message, WSMessageType::SyncTime);
});

class Links : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    confirms = true;
    refusals = 0;
  }
  std::string Address() { return server->SocketOrigin() + "/ws/test"; }
  std::unique_ptr<devserver::Server> server = std::make_unique<devserver::Server>();
};

TEST_F(Links, AreUsableOnceTheRoomSaysSo) {
  Link link(Address(), {}, {});
  EXPECT_EQ(Await(link.Open()).payload["room"], Json("r"));
  EXPECT_EQ(link.State, LinkState::Available);
  confirms = false;
  Link other(Address(), {}, {});
  EXPECT_THROW(Await(other.Open()), WSCommonErrorException);
  EXPECT_EQ(other.State, LinkState::Lost);
  EXPECT_ANY_THROW(Await(other.Ask(kQuestion)));
}

TEST_F(Links, AskUntilTheServerAnswers) {
  Link link(Address(), {}, {.resend = 50});
  auto early = link.Ask(kQuestion, Json::Object{{"x", 1}});  // before it is open
  EXPECT_EQ(Await(early).payload["x"], Json(1));
  EXPECT_THROW(Await(link.Ask(kRefused)), WSCommonErrorException);
  EXPECT_EQ(refusals, 1);
  EXPECT_THROW(Await(link.Ask(kRefused)), WSCommonErrorException);  // without a word about why
  refusals = 0;
  EXPECT_EQ(Await(link.Ask(kRefusedOnce)).type, kRefusedOnce);
  EXPECT_EQ(refusals, 2);
}

TEST_F(Links, OutliveTheirServer) {
  Link link(Address(), {}, {.resend = 50});
  Await(link.Open());
  const int port = server->Port();
  server.reset();
  ASSERT_TRUE(FramesUntil([&] { return link.State == LinkState::Reopening; }));
  auto meanwhile = link.Ask(kQuestion);
  server = std::make_unique<devserver::Server>(port);
  Await(meanwhile);
  EXPECT_EQ(link.State, LinkState::Available);
}

TEST_F(Links, GiveUpInTheEnd) {
  Link link(Address(), {}, {.resend = 20, .give_up = 100, .attempts = 3, .pause = [](int) { return 0.2; }});
  Await(link.Open());
  server.reset();
  ASSERT_TRUE(FramesUntil([&] { return link.State == LinkState::Reopening; }));
  EXPECT_THROW(Await(link.Ask(kQuestion)), TimeoutError);
  EXPECT_TRUE(FramesUntil([&] { return link.State == LinkState::Lost; }));
}

TEST_F(Links, CanBeClosedByWhoeverHearsThem) {
  for (const bool joins : {true, false}) {
    confirms = joins;
    auto link = std::make_unique<Link>(Address(), Params{}, LinkRules{});
    const Scope heard = link->Received.Subscribe([&](const Message&) { link.reset(); });
    const Scope changed = link->State.Subscribe([&](LinkState state) {
      if (state == LinkState::Lost) link.reset();
    });
    EXPECT_TRUE(FramesUntil([&] { return !link; }));
  }
}

TEST_F(Links, KnowTheServersClock) {
  EXPECT_EQ(ClockOffset({10, 12, 11, 50, -20}), 11);
  EXPECT_EQ(ClockOffset({5, 6, 10}), 7);
  Link link(Address(), {}, {});
  Await(link.Open());
  Await(link.SyncClock());
  EXPECT_NEAR(static_cast<double>(link.Now()), static_cast<double>(UnixTimeMs()), 50);
}

TEST_F(Links, TellWhereThePlayerIs) {
  AppState::App = AppLocation::TabShop;
  UpdateClientStatus();
  Link link(Address(), {}, {});
  Await(link.Ask(kWhere));
  EXPECT_EQ(status["server_id"], Json(42));
  EXPECT_EQ(status["app_location"], Json(-4));
  AppState::App = AppLocation::TabMain;
}

}  // namespace
}  // namespace game
