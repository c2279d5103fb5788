#include "devserver/server.h"

#include <gtest/gtest.h>

#include "client.h"
#include "platform/data/digest.h"
#include "platform/run/time.h"

namespace game::devserver {
namespace {

using platform::Json;

const Route notes("POST", "/test/notes", [](const Request& request) {
  struct Notes {
    int count = 0;
  };
  return Ok(Json::Object{{"count", ++request.Mine<Notes>().count}, {"text", request.body["text"]}});
});

TEST(LocalServer, GivesIdsOnceAndKeepsThoseThatADeviceHas) {
  Server server;
  const Json first = AskData(server.Origin() + "/common/unique_device_id?v=1");
  EXPECT_FALSE(first["auid"].String().empty());
  const std::string ids = "?unique_device_id=" + first["unique_device_id"].String() + "&auid=" + first["auid"].String();
  EXPECT_EQ(AskData(server.Origin() + "/common/unique_device_id" + ids)["auid"], first["auid"]);

  Server next;  // a new run remembers nobody, yet the device goes on
  EXPECT_EQ(AskData(next.Origin() + "/common/unique_device_id" + ids)["auid"], first["auid"]);
}

TEST(LocalServer, KeepsWhatFeaturesRememberForEachAccount) {
  Server server;
  const std::string url = server.Origin() + "/test/notes";
  EXPECT_EQ(AskData(url + "?auid=a", R"({"text":"one"})"), Json(Json::Object{{"count", 1}, {"text", "one"}}));
  Ask(url + "?auid=a", platform::Gzip(R"({"text":"two"})"), {{"Content-Encoding", "gzip"}});
  EXPECT_EQ(server.Served("/test/*").back().request.body["text"], Json("two"));
  EXPECT_EQ(AskData(url + "?auid=b%20c", "{}")["count"], Json(1));
  EXPECT_EQ(server.Served().back().request.account, "b c");
  EXPECT_EQ(Ask(server.Origin() + "/nowhere").status, 404);
  EXPECT_EQ(Json::Parse(Ask(server.Origin() + "/korvandel/user/wealth").body)["err_code"], Json(41));
}

TEST(LocalServer, FailsOnDemand) {
  Server server;
  const std::string url = server.Origin() + "/test/notes?auid=a";
  const auto ask = [&] { return Ask(url, R"({"text":"one"})"); };
  const std::string sound = Ask(url + "b", R"({"text":"one"})").body;

  server.Fail("/test/notes", {.times = 2, .status = 503});
  EXPECT_EQ(ask().status, 503);
  EXPECT_EQ(ask().status, 503);
  server.Fail("/test/*", {.code = 15, .message = "Log in again."});
  EXPECT_EQ(ask().body, R"({"status":0,"err_code":15,"message":"Log in again."})");
  server.Fail("/test/notes", {.spoil = true});
  const auto spoilt = ask();
  EXPECT_EQ(spoilt.body.size(), sound.size());
  EXPECT_NE(spoilt.body, sound);
  server.Fail("/test/notes", {.cut = true});
  EXPECT_EQ(ask().error, platform::HttpResult::Error::Connection);

  // From outside, as for a running game. A dropped reply was served all the same.
  Ask(server.Origin() + "/control/faults", R"({"path":"/test/notes","drop":true})");
  EXPECT_EQ(ask().error, platform::HttpResult::Error::Connection);
  EXPECT_EQ(platform::ParseJson<Json>(ask().body)["data"]["count"], Json(4));
  EXPECT_EQ(AskData(server.Origin() + "/control/served?path=/test/notes").Items().size(), 8u);

  const double start = platform::MachineTime();
  server.Fail("/test/notes", {.delay = 0.05});
  EXPECT_EQ(ask().status, 200);
  EXPECT_GE(platform::MachineTime() - start, 0.05);
}

TEST(LocalServer, RefusesAPortThatIsTaken) {
  const Server first;
  EXPECT_THROW(Server(first.Port()), std::system_error);
}

const Route lasting("GET", "/test/lasting", [](const Request&) {
  return Reply{.body = "the same", .headers = {{"ETag", "\"1\""}, {"Cache-Control", "max-age=600"}}};
});

TEST(LocalServer, SaysThatAnUnchangedReplyIsStillGood) {
  Server server;
  const std::string url = server.Origin() + "/test/lasting";
  const auto again = Ask(url, "", {{"If-None-Match", Ask(url).Header("ETag")}});
  EXPECT_EQ(again.status, 304);
  EXPECT_EQ(again.body, "");
  EXPECT_EQ(again.Header("Cache-Control"), "max-age=600");  // and for how long
}

}  // namespace
}  // namespace game::devserver
