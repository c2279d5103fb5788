#include "devserver/server.h"

#include <gtest/gtest.h>

#include "client.h"
#include "platform/digest.h"
#include "platform/time.h"

namespace game::devserver {
namespace {

using platform::Json;

const Route notes("POST", "/test/notes", [](const Request& request) {
  struct Notes { int count = 0; };
  return Ok(Json::Object{{"count", ++request.Mine<Notes>().count}, {"text", request.body["text"]}});
});

TEST(LocalServer, GivesIdsOnceAndKeepsThoseThatADeviceHas) {
  Server server;
  const Json first = Ask(server.Origin() + "/common/unique_device_id?v=1").Data();
  EXPECT_FALSE(first["auid"].String().empty());
  const std::string ids =
      "?unique_device_id=" + first["unique_device_id"].String() + "&auid=" + first["auid"].String();
  const Json again = Ask(server.Origin() + "/common/unique_device_id" + ids).Data();
  EXPECT_EQ(again["auid"], first["auid"]);

  Server next;  // a new run remembers nobody, yet the device goes on
  EXPECT_EQ(Ask(next.Origin() + "/common/unique_device_id" + ids).Data()["auid"], first["auid"]);
}

TEST(LocalServer, KeepsWhatFeaturesRememberForEachAccount) {
  Server server;
  const std::string url = server.Origin() + "/test/notes";
  EXPECT_EQ(Ask(url + "?auid=a", R"({"text":"one"})").Data()["text"], Json("one"));
  EXPECT_EQ(Ask(url + "?auid=a", platform::Gzip(R"({"text":"two"})"), "Content-Encoding: gzip").Data(),
            Json(Json::Object{{"count", 2}, {"text", "two"}}));
  EXPECT_EQ(Ask(url + "?auid=b%20c", "{}").Data()["count"], Json(1));
  ASSERT_EQ(server.Served("/test/*").size(), 3u);
  EXPECT_EQ(server.Served().back().request.account, "b c");
  EXPECT_EQ(Ask(server.Origin() + "/nowhere").status, 404);
  EXPECT_EQ(Json::Parse(Ask(server.Origin() + "/korvandel/user/wealth").body)["err_code"], Json(41));
}

TEST(LocalServer, FailsOnDemand) {
  Server server;
  const std::string url = server.Origin() + "/test/notes?auid=a";
  const auto ask = [&] { return Ask(url, "{}"); };
  const std::string sound = Ask(url + "b", "{}").body;

  server.Fail("/test/notes", {.times = 2, .status = 503});
  EXPECT_EQ(ask().status, 503);
  EXPECT_EQ(ask().status, 503);
  server.Fail("/test/*", {.code = 15, .message = "Log in again."});
  EXPECT_EQ(ask().body, R"({"status":0,"err_code":15,"message":"Log in again."})");
  server.Fail("/test/notes", {.spoil = true});
  const Answer spoilt = ask();
  EXPECT_EQ(spoilt.body.size(), sound.size());
  EXPECT_NE(spoilt.body, sound);
  server.Fail("/test/notes", {.cut = true});
  const Answer cut = ask();
  EXPECT_EQ(cut.status, 0);
  EXPECT_EQ(cut.body, sound.substr(0, sound.size() / 2));

  // From outside, as for a running game. A dropped reply was served all the same.
  Ask(server.Origin() + "/control/faults", R"({"path":"/test/notes","drop":true})");
  EXPECT_EQ(ask().status, 0);
  EXPECT_EQ(ask().Data()["count"], Json(4));
  EXPECT_EQ(Ask(server.Origin() + "/control/served?path=/test/notes").Data().Items().size(), 8u);

  const double start = platform::MachineTime();
  server.Fail("/test/notes", {.delay = 0.05});
  EXPECT_EQ(ask().status, 200);
  EXPECT_GE(platform::MachineTime() - start, 0.05);
}

TEST(LocalServer, SaysThatAnUnchangedReplyIsStillGood) {
  Server server;
  const std::string url = server.Origin() + "/app_config/dynamic";
  const Answer first = Ask(url);
  const Answer again = Ask(url, "", "If-None-Match: " + first.headers.at("etag"));
  EXPECT_EQ(again.status, 304);
  EXPECT_EQ(again.body, "");
}

}  // namespace
}  // namespace game::devserver
