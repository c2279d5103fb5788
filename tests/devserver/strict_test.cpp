#include "devserver/strict.h"

#include <gtest/gtest.h>

#include "client.h"

namespace game::devserver {
namespace {

const bool everywhere = strict = true;  // in all tests

const Route lean("GET", "/korvandel/test/lean", [](const Request&) {
  return Ok(
      Json::Object{{"position", 0},
                   {"claimed", false},
                   {"share", 0.5},
                   {"prizes", Json::Array{Json::Object{{"keepsake", "lamp"}, {"cover", "lamp.png"}, {"name", ""}}}}});
});

TEST(LocalServer, LeavesOutOfEverySecondReplyWhatMayBeAbsent) {
  Server server;
  const auto ask = [&] { return AskData(server.Origin() + "/korvandel/test/lean?auid=a").Text(); };
  const std::string lean = R"({"position":0,"share":0.5,"prizes":[{"keepsake":"lamp"}]})";
  EXPECT_EQ(ask(), lean);
  EXPECT_NE(ask(), lean);
  EXPECT_EQ(ask(), lean);
  Ask(server.Origin() + "/control/set?auid=a", R"({"strict": false})");
  ask();
  EXPECT_NE(ask(), lean);
}

}  // namespace
}  // namespace game::devserver
