// Gods: called by who has relics, and called oneself.

#include "versus/summon/summon.h"
#include "battle/match.h"

#include "devserver/called_gods.h"
#include "devserver/home_socket.h"
#include "devserver/people.h"
#include "net/udid_manager.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "shell/season.h"
#include "tests/devserver/room_player.h"
#include "versus/summon/called.h"

namespace game {
namespace {

class Gods : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    frame_length = 0.001;
    Await(UDIDManager::TryFetchAsync());
    EXPECT_TRUE(FramesUntil([] { return Home().State == LinkState::Available; }));
  }
  void TearDown() override {
    Rooms::DestroyImmediate();
    StepFrame(0);
    LocalGame::TearDown();
  }
};

TEST_F(Gods, ComeToWhomeverTheyAreCalled) {
  const std::tuple<const char*, AppLocation, std::optional<PlayType>> kCalls[] = {
      {"room", AppLocation::VSBattle, {}},
      {"bossfight", AppLocation::VSBossFight, PlayType::Bf},  // to help
      {"teamvs", AppLocation::TeamVS, {}},
      {"godslaying", AppLocation::GuildGodSlaying, PlayType::Boss}};  // to be sung to sleep
  for (const auto& [kind, mode, side] : kCalls) {
    Set("summon", kind);
    Await(WaitForCalls());
    ASSERT_TRUE(FramesUntil([] { return Rooms::Instance().Current() && Rooms::Instance().Current()->match; })) << kind;
    const Room& room = *Rooms::Instance().Current();
    EXPECT_EQ(room.row.app, mode);
    EXPECT_FALSE(room.Me()->summoned_by.empty());
    if (side) EXPECT_EQ(room.match->Self().side, *side);
    if (mode == AppLocation::TeamVS) EXPECT_EQ(room.match->fighters.size(), 7u) << "he isn't one of the three";
    EXPECT_FALSE(Await(GodCalls::Instance().GiveUp())) << "too late";
    room.match->Leave();
    EXPECT_TRUE(FramesUntil([] { return !Rooms::Instance().Current(); })) << "he stays for one song";
  }
}

TEST_F(Gods, ComeToOtherPlayersFirst) {
  Set("summon", "players");
  Await(WaitForCalls());
  server.Do([this] {
    const devserver::Request me{.account = UDIDManager::AUID(), .server = &server};
    devserver::Room& room = me.Common<devserver::Rooms>().Open(server);
    room.duel = true;
    room.Sit(devserver::BotUser(me, "Juno"), nullptr);
    devserver::SitGod(room, room.seats[0]);
  });
  ASSERT_TRUE(FramesUntil([] { return Rooms::Instance().Current() && Rooms::Instance().Current()->match; }));
  EXPECT_EQ(Rooms::Instance().Current()->Me()->summoned_by, "bot-Juno");
}

TEST_F(Gods, WaitAgainWhenABattleFallsThrough) {
  Set("summon", "bossfight");
  Await(WaitForCalls());
  server.Do([this] {
    const std::string me = devserver::PlayerId(UDIDManager::AUID());
    devserver::Say(server, me, WSMessageType::PlayerReceiveSwitchToGameWS,
                   Json::Object{{"ws_url", server.SocketOrigin() + "/ws/arena"}});
    devserver::Say(server, me, WSMessageType::PlayerReceiveShutdownGameWS, Json::Object{});
  });
  EXPECT_TRUE(FramesUntil([] { return Rooms::Instance().Current() && Rooms::Instance().Current()->match; }));
}

TEST_F(Gods, MayChangeTheirMinds) {
  Await(GodCalls::Instance().Begin(false));
  EXPECT_TRUE(Await(GodCalls::Instance().GiveUp()));
  StepFrame(0);
  EXPECT_NO_THROW(Await(GodCalls::Instance().Begin(true)));
  EXPECT_NO_THROW(Await(GodCalls::Instance().Begin(false))) << "at once";
  server.Fail("/ws/home 976", {.times = 0, .drop = true});
  frame_length = 0.1;
  EXPECT_TRUE(Await(GodCalls::Instance().GiveUp())) << "also when nobody answers";
}

TEST_F(Gods, AreCalledByWhoStandsHighEnough) {
  const auto offer = [](int least, Json relics) {
    const auto season = std::make_shared<VSSeasonModel>();
    season->Record = VSRecordModel{.RankInfo = VSRankModel{.Rank = 300}};
    const Json entry = Json::Object{{"min_rank", least}, {"use_relics", relics}};
    season->Told = Json::Object{{"team_vs_entry", Json::Object{{"summon_entry", entry}}}};
    AppState::Season = season;
  };
  auto* button = Open<RelicButton>();
  const std::tuple<int, Json, bool> kOffers[] = {
      {300, Json::Array{1, 3}, true}, {400, Json::Array{1, 3}, false}, {100, Json::Array{}, false}};
  for (const auto& [least, relics, shows] : kOffers) {
    offer(least, relics);
    button->Offer("team_vs_entry");
    EXPECT_EQ(button->object.Active(), shows) << least;
  }
  button->Offer("boss_fight_entry");
  EXPECT_FALSE(button->object.Active());

  offer(100, Json::Array{1, 3});
  button->Offer("team_vs_entry");
  AppState::Relics = 2;
  Button(button->object).Press();
  const Object dialog = FindVisible("CallGodDialog");
  EXPECT_FALSE(Button(dialog.FindBelow("many")).Clickable()) << "he has too few";
  Button(dialog.FindBelow("few")).Press();
  EXPECT_EQ(button->Relics(), 1);
  button->Offer("team_vs_entry");
  EXPECT_EQ(button->Relics(), 0) << "for one battle";
}

}  // namespace
}  // namespace game
