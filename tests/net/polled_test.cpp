// A list that the server keeps current.

#include "net/polled.h"

#include "net/udid_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

constexpr const char* kPath = "/test/players";

// The whole list first, then who has changed.
const devserver::Route kPlayers("GET", kPath, [](const devserver::Request& request) {
  // A request without a tag gets the full list, and one with a tag gets the changes by id.
  // "nobody" is not in the list, so that change must not add a member.
  if (request.Query("vtag").empty()) {
    const Json players = Json::Array{Json::Object{{"id", "a"}}, Json::Object{{"id", "b"}}};
    return devserver::Ok(Json::Object{{"type", 1}, {"vtag", "1"}, {"full", players}});
  }
  const Json changes = Json::Object{{"b", 2}, {"nobody", 2}};
  return devserver::Ok(Json::Object{{"type", 2}, {"vtag", "2"}, {"incremental", changes}});
});

// Key finds the member that a change is meant for, and Apply takes the change over. Json names the
// fields that are read from the full list, where state is absent and stays 0.
struct Member {
  std::string id;
  int state = 0;
  const std::string& Key() const { return id; }
  void Apply(int now) { state = now; }
  void Json(JsonFields& f) { f("id", id)("state", state); }
};

class PolledLists : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
  }
  void TearDown() override {
    ClearWorld();
    LocalGame::TearDown();
  }
  size_t Asked() { return server.Served(kPath).size(); }
  // Moves the game's time on without sleeping, so the server may not have answered yet. That is
  // why checks for an answer go through FramesUntil afterwards.
  static void Pass(double seconds) {
    for (double left = seconds; left > 0; left -= 0.1) StepFrame(0.1);
  }
  Polled<Listing<Member, int>> members{kPath};
};

TEST_F(PolledLists, FollowTheServerWhileSomebodyWatches) {
  // Two watchers share one poll: a single request goes out.
  Scope first = members.Watch(), second = members.Watch();
  ASSERT_TRUE(FramesUntil([&] { return members.Now->VTag == "1"; }));
  EXPECT_EQ(Asked(), 1u);
  Pass(5);
  ASSERT_TRUE(FramesUntil([&] { return members.Now->VTag == "2"; }));
  ASSERT_EQ(members.Now->Full.size(), 2u);
  EXPECT_EQ(members.Now->Full[0].state, 0);
  EXPECT_EQ(members.Now->Full[1].state, 2);
  // The list is still watched by the second, so the asking goes on. It ends when that one closes
  // too: five seconds were enough for a request before, and now eleven bring none.
  first.Close();
  Pass(5);
  ASSERT_TRUE(FramesUntil([&] { return Asked() == 3; }));
  second.Close();
  Pass(11);
  EXPECT_EQ(Asked(), 3u);
}

TEST_F(PolledLists, BeginAnewWithAnotherList) {
  std::string guild = "first";
  // The parameters are made anew for each request, so the change of guild below reaches the next
  // one.
  Polled<Listing<Member, int>> of_guild(kPath, [&] { return Params{{"guild_id", guild}}; });
  ASSERT_TRUE(Await(of_guild.Refresh()));
  guild = "second";
  ASSERT_TRUE(Await(of_guild.Refresh()));
  EXPECT_EQ(Last(kPath).Query("guild_id"), "second");
  // A tag belongs to the list it came with. Sent with the other guild, it would bring changes to a
  // list that isn't there.
  EXPECT_EQ(Last(kPath).Query("vtag"), "");
}

TEST_F(PolledLists, EndWithARefusal) {
  bool refused = false;
  const Scope told = members.Refused.Subscribe([&] { refused = true; });
  const Scope watch = members.Watch();
  ASSERT_TRUE(FramesUntil([&] { return Asked() == 1; }));
  // The refusal stops the polling although the watch is still open, so the count stays at 2. A
  // refresh by hand still works.
  server.Fail(kPath, {.code = 6});
  Pass(5);
  EXPECT_TRUE(FramesUntil([&] { return refused; }));
  Pass(11);
  EXPECT_EQ(Asked(), 2u);
  EXPECT_TRUE(Await(members.Refresh()));
}

TEST(ListsThatAreSeen, KeepTheirOrder) {
  ShownOrder order;
  const auto shown = [&](std::vector<std::string> now) {
    order.Keep(now, std::identity());
    std::string all;
    for (const std::string& one : now) all += one;
    return all;
  };
  EXPECT_EQ(shown({"b", "a", "c"}), "bac");
  // Those seen before keep their places and the new one goes to the end, wherever the list puts
  // it. The missing ones simply drop out in the next call, and after Forget the given order counts
  // again.
  EXPECT_EQ(shown({"new", "c", "a", "b"}), "bacnew");
  EXPECT_EQ(shown({"new", "a"}), "anew");
  order.Forget();
  EXPECT_EQ(shown({"new", "a"}), "newa");
}

}  // namespace
}  // namespace game
