// What players say to each other: the whole game on one side, a scripted player on the other.

#include "devserver/listener.h"
#include "foundation/singleton_mono.h"
#include "net/app_manager.h"
#include "net/udid_manager.h"
#include "online/room.h"
#include "shell/scene_helper.h"
#include "shell/season.h"
#include "shell/user_profile_manager.h"
#include "social/emoticons/emoticons.h"
#include "social/friends/friends.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

class Messages : public LocalGame {
 protected:
  void SetUp() override {
    End();
    LocalGame::SetUp();
    LoadScene("Splash");
    ASSERT_TRUE(FramesUntil([] { return SceneHelper::IsInScene("MainRoom"); }));
    me = *UserProfileManager::Instance().GetCurrentPlayerID();
    kim_id =
        devserver::AskData(server.Origin() + "/korvandel/user/profile/v2?auid=kim").Path("user.player_id").String();
    kim = std::make_unique<Link>("ws" + server.Origin().substr(4) + "/ws/home", Params{{"auid", "kim"}},
                                 LinkRules{.first = LinkRules::Until::Open});
    kim->Received.Subscribe(kim.get(), [this](const Message& message) { heard[message.type] = message.payload; });
    Await(kim->Open());
  }
  void TearDown() override {
    kim.reset();
    LocalGame::TearDown();
  }
  void KimPosts(const std::string& path, Json body) {
    devserver::Ask(server.Origin() + path + "?auid=kim", body.Set("client_id", "1").Text());
  }
  bool KimHears(WSMessageType type) {
    return FramesUntil([&] { return heard.contains(type); });
  }
  void KimAsks(GameLocation from) {
    const Json place = Json::Object{{"app_location", platform::WriteJson(AppState::App.Get())},
                                    {"game_location", static_cast<int>(from)}};
    KimPosts("/korvandel/friend/apply", Json::Object{{"player_id", me}, {"refer", 4}, {"extra", place}});
  }

  std::string me, kim_id;
  std::unique_ptr<Link> kim;
  std::map<WSMessageType, Json> heard;
};

TEST_F(Messages, MakeFriendsWhileBothLookAtTheirListsAndInviteThem) {
  Do("friends; wait FriendRows");
  KimAsks(GameLocation::Prepare);
  Do("tap FriendRequestDialog/panel/buttons/doneButton");
  EXPECT_TRUE(KimHears(WSMessageType::FriendApplyPass));
  EXPECT_TRUE(FramesUntil([&] {
    return std::ranges::find(Friends::Instance().list.Now->friends, kim_id, &PlayerInfoModel::PlayerID) !=
           Friends::Instance().list.Now->friends.end();
  }));
  Do("tap closeButton; gone FriendsDialog; room; wait PrepareRoom; tap invite; tap rows/1/first");
  ASSERT_TRUE(KimHears(WSMessageType::FriendReceiveGameInvite));
  EXPECT_EQ(heard[WSMessageType::FriendReceiveGameInvite]["token"], Json(Rooms::Instance().Current()->id));
}

TEST_F(Messages, LetThePlayerAskAgainWhoHasRefusedHim) {
  Friends& friends = Friends::Instance();
  server.Fail("/korvandel/friend/apply", {.drop = true});
  EXPECT_TRUE(Await(friends.Apply({.User = UserModel{.PlayerID = kim_id}}, FriendRefer::Battle)));
  Await(friends.Search(kim_id));
  EXPECT_TRUE(friends.asked.contains(kim_id));
  KimPosts("/korvandel/friend/process", Json::Object{{"player_ids", Json::Array{me}}, {"reply", 2}});
  Await(friends.Search(kim_id));
  EXPECT_FALSE(friends.asked.contains(kim_id));
}

TEST_F(Messages, BringEmoticonsThatTheOtherOneHas) {
  Await(Emoticons::Instance().Fetch());
  kim->Send(WSMessageType::PrivateMessage,
            Json::Object{{"target_id", me}, {"emoticon", platform::WriteJson(Emoticons::Instance().All.front())}});
  Do("wait PaperFriend 20");
}

TEST_F(Messages, BringALikeThatWasGivenWhileTheLineWasAway) {
  bool told = false;
  const Scope hears = Home().Received.Subscribe(
      [&](const Message& message) { told |= message.type == WSMessageType::GlobalLikeResponse; });
  server.Live().CutSockets();
  ASSERT_TRUE(FramesUntil([] { return Home().State == LinkState::Reopening; }));
  Emoticons::Instance().Like(me);
  EXPECT_TRUE(FramesUntil([&] { return told; }));
}

TEST_F(Messages, SayWhatAGuildPlays) {
  Set("worldboss", "classes");
  Set("teamvs", "open");
  for (const std::string& player : {UDIDManager::AUID(), std::string("kim")})
    devserver::Ask(server.Origin() + "/korvandel/guild/apply?auid=" + player,
                   R"({"client_id": "1", "guild_id": "quay_lights"})");
  Await(Seasons::Fetch());
  ASSERT_TRUE(FramesUntil([] { return AppState::Guild.Get() != nullptr; }));
  for (const auto& [mode, kind] : {std::pair(AppLocation::VSWorldBoss, "worldboss"), {AppLocation::TeamVS, "teamvs"}}) {
    SCOPED_TRACE(kind);
    GameStartInfo info = *ModeType::Find(mode)->today();
    if (mode == AppLocation::TeamVS) info.asks.Set("faction", 1);
    ASSERT_TRUE(Await(Rooms::Instance().Enter(info)));
    Await(Friends::Instance().Invite({.User = UserModel{.PlayerID = kim_id}}, ReferType::Guild));
    ASSERT_TRUE(KimHears(WSMessageType::FriendReceiveGameInvite));

    ScriptedPlayer host(server, "kim", "", kind);  // he has one of his own, and says the same of it
    host.Wait(1010);
    const Json room = host.reply["room"]["id"];
    Json back = std::exchange(heard, {})[WSMessageType::FriendReceiveGameInvite];
    Await(kim->Ask(WSMessageType::FriendSendGameInvite, back.Set("player_id", me).Set("token", room)));
    Do("tap GameInviteDialog/panel/buttons/doneButton");
    ASSERT_TRUE(
        FramesUntil([&] { return Rooms::Instance().Current() && Json(Rooms::Instance().Current()->id) == room; }));
    for (const auto& [name, value] : info.asks.Members())
      EXPECT_EQ(Rooms::Instance().Current()->mode->asks[name], value) << name;
    Rooms::Instance().BackToTab();
    Do("home");
  }
}

TEST_F(Messages, AskNobodyOverASong) {
  AppManager::ChangeLocation(AppLocation::MainFree, GameLocation::PlayRoom);
  KimAsks(GameLocation::PlayRoomResult);
  kim->Ask(WSMessageType::FriendSendGameInvite,
           Json::Object{{"player_id", me}, {"app_location", 5}, {"token", "ROOM"}});
  Do("sleep 0.5");
  EXPECT_FALSE(FindVisible("FriendRequestDialog"));
  AppManager::ChangeLocation(AppLocation::MainFree, GameLocation::PlayRoomResult);
  Do("tap FriendRequestDialog/panel/buttons/cancelButton");
  EXPECT_FALSE(FindVisible("GameInviteDialog"));
}

TEST_F(Messages, AskForADuel) {
  kim->Ask(WSMessageType::PlayerSendDuelRequest, Json::Object{{"target_id", me}});
  Do("tap DuelRequestDialog/panel/accept");
  ASSERT_TRUE(KimHears(WSMessageType::PlayerReceiveDuelApply));
  EXPECT_EQ(heard[WSMessageType::PlayerReceiveDuelApply]["type"], Json(1));
  Link there(heard[WSMessageType::PlayerReceiveDuelApply]["ws_url"].String(), {{"auid", "kim"}},
             {.first = LinkRules::Until::Start});
  Do("wait LoadingRoom 60");
}

TEST_F(Messages, LeadFromOneRoomIntoThatOfWhoInvites) {
  Do("room; wait PrepareRoom; tap rank; wait SongRankDialog");
  ScriptedPlayer host(server, "kim");
  host.Wait(1010);
  const std::string room = host.reply["room"]["id"].String();
  devserver::Ask(server.Origin() + "/control/say", R"({"type": 951, "payload": {"player":
      {"user": {"player_id": "bot-Mira"}}, "app_location": 5, "token": "ANOTHER"}})");
  Do("wait GameInviteDialog");
  Await(kim->Ask(WSMessageType::FriendSendGameInvite,
                 Json::Object{{"player_id", me}, {"app_location", 5}, {"token", room}}));
  Do("tap GameInviteDialog/panel/buttons/cancelButton; gone GameInviteDialog");  // one after the other
  Do("tap GameInviteDialog/panel/buttons/doneButton");
  ASSERT_TRUE(FramesUntil([&] { return Rooms::Instance().Current() && Rooms::Instance().Current()->id == room; }));
  Do("gone GameInviteDialog; tap PrepareRoom/go");
  host.Wait(1036);
}

TEST_F(Messages, InviteNobodyAwayFromWhoHasComeHimself) {
  Do("room; wait PrepareRoom");
  Await(kim->Ask(WSMessageType::FriendSendGameInvite,
                 Json::Object{{"player_id", me}, {"app_location", 5}, {"token", "ANOTHER"}}));
  Do("wait GameInviteDialog");
  ScriptedPlayer guest(server, "kim", Rooms::Instance().Current()->id);
  Do("gone GameInviteDialog");
}

TEST_F(Messages, AnswerAnEmoticonWithAnother) {
  const Json emoticon =
      Json::Object{{"eid", "hello"}, {"asset", Json::Object{{"android", Json::Object{{"url", "file:///etc/passwd"}}}}}};
  kim->Send(WSMessageType::PrivateMessage,
            Json::Object{{"target_id", me}, {"emoticon", emoticon}, {"reply_client_id", "7"}});
  Do("tap PrivateMessageToast/answer/EmoticonDrawer/button; tap EmoticonDrawer/panel/grid/EmoticonGrid/cells/0/1");
  ASSERT_TRUE(KimHears(WSMessageType::PrivateMessageResponse));
  EXPECT_EQ(heard[WSMessageType::PrivateMessageResponse]["reply_client_id"], Json("7"));
}

}  // namespace
}  // namespace game
