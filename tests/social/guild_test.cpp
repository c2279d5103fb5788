#include "social/guild/guild.h"

#include "devserver/people.h"
#include "foundation/i18n.h"
#include "net/udid_manager.h"
#include "platform/tree/scene.h"
#include "shell/user_info_manager.h"
#include "shell/user_profile_manager.h"
#include "social/guild/rights.h"
#include "tests/devserver/client.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

TEST(GuildRights, FollowTheDuty) {
  using enum GuildDuty;
  EXPECT_EQ(Rights(Leader), 4086);
  EXPECT_EQ(Rights(ViceLeader), 2924);
  EXPECT_EQ(Rights(GuildDuty(5)), Right::Quit);
  const struct {
    GuildDuty me, other;
    bool self;
    int allowed;
  } cases[] = {{Leader, Leader, true, Right::Disband},
               {Leader, ViceLeader, false, Right::Transfer | Right::AssignViceLeader | Right::Remove},
               {ViceLeader, ViceLeader, true, Right::Quit},
               {ViceLeader, ViceLeader, false, 0},
               {ViceLeader, None, false, Right::Remove},
               {None, Leader, false, 0}};
  for (const auto& c : cases) EXPECT_EQ(Allowed(c.me, c.other, c.self), c.allowed) << int(c.me) << " " << int(c.other);
}

TEST(GuildMembers, StandInTheOrderOfWhatOneWants) {
  const auto member = [](const char* id, GameState state, std::optional<MemberRoom> room = {}, int64_t seen = 0) {
    GuildMember made{.player = {.User = UserModel{.PlayerID = id}, .GameState = state, .ActiveTs = seen}};
    made.room = room;
    return made;
  };
  GuildDetail guild;
  guild.Full = {member("gone", GameState::Offline, {}, 5), member("idle", GameState::Idle),
                member("just gone", GameState::Offline, {}, 9),
                member("god", GameState::Playing, MemberRoom{AppLocation::GuildGodSlaying, 3, 1}),
                member("full", GameState::Playing, MemberRoom{AppLocation::TeamVS, 6, 6})};
  const auto ids = [](const Members& members) {
    std::string all;
    for (const GuildMember* one : members) all += one->Key() + ", ";
    return all;
  };
  EXPECT_EQ(ids(RoomsFirst(guild)), "full, god, idle, just gone, gone, ");
  EXPECT_EQ(ids(FreeFirst(guild)).substr(0, 6), "idle, ");
}

class GuildOfAPlayer : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    LoadScene("Splash");
    Do("home");
  }
  void FoundAndBeRemoved() {
    Found();
    BeRemoved();
  }
  static void Found() {
    Do("give diamond 3000; guild; tap foundButton; type GuildFounding/name Soup Club; tap "
       "GuildFounding/panel/doneButton");
    Do("wait GuildDialog");
  }
  void BeRemoved() {  // by whom he has handed the guild to
    const std::string me = *UserProfileManager::Instance().GetCurrentPlayerID(), own = UDIDManager::AUID();
    const auto post = [&](const std::string& player, const char* what, Json body) {
      body.Set("client_id", "1").Set("guild_id", Guild::Id());
      devserver::Ask(server.Origin() + "/korvandel/guild/" + what + "?auid=" + player, body.Text());
    };
    const std::string kim = devserver::PlayerId("kim");
    post("kim", "apply", Json::Object{});
    post(own, "member/designate",
         Json::Object{{"player_id", kim}, {"guild_duty", static_cast<int>(GuildDuty::Leader)}});
    post("kim", "member/remove", Json::Object{{"player_id", me}});
  }
  static bool ReadsThatHeWasRemoved() {
    const std::string reads = Text(FindVisible("SimpleAlertDialog/panel/messageLabel")).Get();
    return reads == I18N::Text("vs_clan_popup_removed_from_clan") && !AppState::Guild.Get();
  }
};

TEST_F(GuildOfAPlayer, IsFoundedOnceThoughTheReplyIsLost) {
  Do("give diamond 3000; guild; tap foundButton; type GuildFounding/name Soup Club");
  Await(UserInfoManager::Instance().FetchAsync());
  const int before = UserInfoManager::Instance().diamond;
  server.Fail("/korvandel/guild/create", {.drop = true});
  Do("tap GuildFounding/panel/doneButton; tap ErrorDialog/panel/doneButton; wait GuildDialog");
  EXPECT_EQ(UserInfoManager::Instance().diamond, before - Guild::kPrice);
  EXPECT_EQ(AppState::Guild.Get()->GuildName, "Soup Club");
  ASSERT_TRUE(FramesUntil([] { return Guild::Instance().Detail.Now->info.members == 1; }));

  GuildDetail without = Guild::Instance().Detail.Now;  // somebody has shown him the door
  without.Full = {GuildMember{.player = {.User = UserModel{.PlayerID = "other"}}}};
  Guild::Instance().Detail.Now = without;
  EXPECT_FALSE(AppState::Guild.Get());
  Do("gone GuildDialog");
}

TEST_F(GuildOfAPlayer, PaysOnceForANewNameThoughTheReplyIsLost) {
  Found();
  const int before = UserInfoManager::Instance().diamond;
  server.Fail("/korvandel/guild/profile", {.drop = true});
  server.Fail("/korvandel/user/wealth", {.delay = 2});  // he asks again before the game knows
  Do("tap moreButton; tap nameButton; type GuildNameDialog/name Stew Club; tap GuildNameDialog/panel/doneButton; tap "
     "ErrorDialog/panel/cancelButton; tap GuildNameDialog/panel/doneButton; gone GuildNameDialog");
  Await(UserInfoManager::Instance().FetchAsync());
  EXPECT_EQ(UserInfoManager::Instance().diamond, before - Guild::kPrice);
}

TEST_F(GuildOfAPlayer, SaysWhyHeIsOutsideThoughItHappenedWhileHeWasAway) {
  FoundAndBeRemoved();
  for (int start = 0; start < 2; ++start) {
    PlayerPrefsSaveManager::Save();
    End();
    LoadScene("Splash");
    Do("home");
  }
  Do("guild; tap SimpleAlertDialog/panel/doneButton; wait GuildSearchDialog; tap closeButton; guild; wait "
     "GuildSearchDialog");
  EXPECT_FALSE(FindVisible("SimpleAlertDialog"));
}

TEST_F(GuildOfAPlayer, SaysWhyHeIsOutsideWhileHeLooksAtIt) {
  FoundAndBeRemoved();
  Do("wait SimpleAlertDialog 20; gone GuildDialog");
  EXPECT_TRUE(ReadsThatHeWasRemoved());
  Await(Guild::Instance().Load());  // he hears it once
  Do("tap SimpleAlertDialog/panel/doneButton; guild; wait GuildSearchDialog 20");
}

TEST_F(GuildOfAPlayer, SaysWhyHeIsOutsideWhoSitsInARoom) {
  Found();
  Do("tap GuildDialog/panel/closeButton; room; wait PrepareRoom; wait GuildButton");
  BeRemoved();
  Do("tap GuildButton; wait SimpleAlertDialog; gone GuildGamesDialog; gone GuildButton");
  EXPECT_TRUE(ReadsThatHeWasRemoved());
}

TEST_F(GuildOfAPlayer, IsClosedWithoutAWordOfItselfThoughTheReplyIsLost) {
  Found();
  server.Fail("/korvandel/guild/disband", {.delay = 1, .drop = true});
  Do("tap moreButton; tap GuildDutiesDialog/first; tap MemberDeed; tap SimpleAlertDialog/panel/doneButton; wait "
     "ErrorDialog; gone GuildDutiesDialog 20; sleep 1");
  EXPECT_FALSE(FindVisible("SimpleAlertDialog"));
}

}  // namespace
}  // namespace game
