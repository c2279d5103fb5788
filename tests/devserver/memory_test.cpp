#include <gtest/gtest.h>

#include <semaphore>

#include "client.h"
#include "devserver/belongings.h"
#include "devserver/once.h"
#include "platform/data/files.h"
#include "platform/net/socket.h"

namespace game::devserver {
namespace {

using platform::Json;

// A shop of one thing, whose seller sometimes fails after he was paid.
const Route buy("POST", "/test/buy", Once([](const Request& request) {
                  if (!Pay(request, PType::Diamond, 100)) return Refuse(50, "Too few diamonds.");
                  if (request.body["sold_out"].Bool()) return Refuse(6, "Sold out.");
                  if (request.body["ill"].Bool()) throw std::runtime_error("The seller fell over.");
                  return Ok(Json::Object{{"left", request.Mine<Belongings>().counts["diamond"]}});
                }));

// Says what he has earned before he falls over.
const Messages earn("/test/talk", WSMessageType::PrivateMessage, [](Socket& socket, const Json& message) {
  socket.Answer(message, WSMessageType::PrivateMessageResponse, ++socket.opened.Mine<Belongings>().counts["diamond"]);
  if (message["payload"]["ill"].Bool()) throw std::runtime_error("The speaker fell over.");
});

struct LocalMemory : testing::Test {
  std::string file = platform::TemporaryDirectory() + "/memory/server.db";
  std::unique_ptr<Server> server;

  void SetUp() override {
    platform::DeleteDirectory(platform::TemporaryDirectory() + "/memory");
    Start();
  }
  void Start() {
    server.reset();
    server = std::make_unique<Server>(0, file);
  }
  Json Buy(const std::string& id, const std::string& more = "") {
    return Json::Parse(Ask(server->Origin() + "/test/buy?auid=a", R"({"client_id":")" + id + '"' + more + "}").body);
  }
  int64_t Diamonds() { return AskData(server->Origin() + "/korvandel/user/wealth?auid=a")["diamond"].Int(); }
};

TEST_F(LocalMemory, TakesAPriceOnceWhateverHappensToTheReply) {
  server->Fail("/test/buy", {.drop = true});
  EXPECT_EQ(Ask(server->Origin() + "/test/buy?auid=a", R"({"client_id":"1"})").error,
            platform::HttpResult::Error::Connection);
  Start();  // and whatever happens to the server
  EXPECT_EQ(Buy("1")["data"]["left"], Json(200));
  EXPECT_EQ(Buy("2")["data"]["left"], Json(100));
  EXPECT_EQ(Diamonds(), 100);
}

TEST_F(LocalMemory, ForgetsWhatARefusedOrderDid) {
  EXPECT_EQ(Buy("1", R"(,"sold_out":true)")["err_code"], Json(6));
  EXPECT_EQ(Ask(server->Origin() + "/test/buy?auid=a", R"({"client_id":"1","ill":true})").status, 500);
  EXPECT_EQ(Diamonds(), 300);
  EXPECT_EQ(Buy("1")["data"]["left"], Json(200)) << "the same order, when it can be served";
}

TEST_F(LocalMemory, TellsOnlyWhatItHasKept) {
  std::binary_semaphore heard(0);
  std::vector<Json> answers;
  platform::WebSocket talk(server->SocketOrigin() + "/test/talk?auid=a", 2000, 5000,
                           {.open = [&] { heard.release(); },
                            .text =
                                [&](const std::string& text, double) {
                                  answers.push_back(Json::Parse(text));
                                  heard.release();
                                }});
  heard.acquire();
  for (const char* message : {R"({"type":954,"payload":{"ill":true}})", R"({"type":954})"}) {
    talk.Send(message);
    heard.acquire();
  }
  ASSERT_EQ(answers.size(), 2u);
  EXPECT_EQ(answers[0]["type"], Json(-1)) << "a refusal, and nothing before it";
  EXPECT_EQ(answers[1]["payload"], Json(301));
}

TEST_F(LocalMemory, BelongsToOneGame) {
  EXPECT_THROW(Server(0, file), std::runtime_error);
  Buy("1");
  EXPECT_EQ(Diamonds(), 200);
}

TEST_F(LocalMemory, GoesBackToItsLastStartWhenItIsDamaged) {
  const auto damage = [&] {
    server.reset();
    platform::WriteFile(file, "no database");
    Start();
    EXPECT_EQ(platform::ReadFile(file + ".damaged"), "no database");
    EXPECT_FALSE(AskData(server->Origin() + "/common/prompt?auid=a")["message"].IsNull()) << "the player is told";
  };
  Buy("1");
  Start();
  Buy("2");
  damage();
  EXPECT_EQ(Diamonds(), 200);
  server.reset();
  Store(file).Write({{"a", "belongings", "changed letters"}});
  Start();
  EXPECT_EQ(Diamonds(), 200);
  platform::WriteFile(file + ".last", "no copy");
  damage();
  EXPECT_EQ(Diamonds(), 300);
}

TEST_F(LocalMemory, BeginsARecordAnewThatItCannotRead) {
  server.reset();
  Store(file).Write({{"a", "belongings", R"({"counts":7})"}});
  Start();
  Buy("1");
  server.reset();
  EXPECT_EQ(Store(file).Read("a", "belongings.unreadable"), R"({"counts":7})");
  Start();
  EXPECT_EQ(Diamonds(), 200);
}

}  // namespace
}  // namespace game::devserver
