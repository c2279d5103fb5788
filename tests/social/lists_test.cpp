// The orders in which friends and emoticons show.

#include "net/udid_manager.h"
#include "social/emoticons/emoticons.h"
#include "social/friends/friends.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

PlayerInfoModel Player(const char* id, GameState state, int64_t time) {
  return {.User = UserModel{.PlayerID = id}, .GameState = state, .InteractTs = time, .ActiveTs = time};
}
std::string Order(const FriendList& list) {
  std::string ids;
  for (const PlayerInfoModel& player : list.friends) ids += player.PlayerID();
  return ids;
}

TEST(FriendOrder, ShowsWhoIsFreeFirst) {
  using enum GameState;
  FriendList whole{
      .friends = {Player("A", Offline, 10), Player("B", Idle, 5), Player("C", Playing, 9), Player("D", Idle, 7)},
      .Type = FriendList::Full};
  whole.Follow({});
  EXPECT_EQ(Order(whole), "DBCA");

  FriendList changes{.pending = 3, .Type = FriendList::Dynamic, .states = {{"1", {"A", "B"}}, {"2", {"B"}}}};
  changes.Follow(whole);
  EXPECT_EQ(Order(changes), "ABCD") << "who is both plays";
  FriendList nothing{.Type = FriendList::Dynamic};
  nothing.Follow(changes);
  EXPECT_EQ(Order(nothing), "ABCD");
}

class EmoticonOrder : public LocalGame {
 protected:
  using State = EmoticonInfoModel::EmoticonState;
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    Await(emoticons().Fetch());
  }
  static Emoticons& emoticons() { return Emoticons::Instance(); }
};

TEST_F(EmoticonOrder, KeepsWhatThePlayerFiled) {
  const std::string last = emoticons().All.back().EID;
  emoticons().File(last, State::Pinned);
  emoticons().Gain({.EID = "new"});
  EXPECT_EQ(emoticons().All[0].EID, last);
  EXPECT_EQ(emoticons().All[3].EID, "new") << "third among the ordinary ones";
  emoticons().File("new", State::Hidden);
  EXPECT_EQ(emoticons().All.back().EID, "new");
  EXPECT_EQ(emoticons().Usable().size(), emoticons().All.size() - 1);

  server.Fail("/korvandel/emoticon/sync", {.code = 6});
  Await(emoticons().Fetch());
  EXPECT_EQ(emoticons().All[0].EID, last) << "what waits to be sent isn't overwritten";
  Await(emoticons().Fetch());
  EXPECT_EQ(emoticons().All[0].EID, last);
  EXPECT_EQ(server.Served("/korvandel/emoticon/sync").size(), 2u);
}

}  // namespace
}  // namespace game
