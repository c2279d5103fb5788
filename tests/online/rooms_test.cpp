// The game in rooms of the local server, with a scripted player beside it.

#include "battle/match.h"
#include "online/room.h"

#include "battle/goal.h"
#include "devserver/listener.h"
#include "devserver/people.h"
#include "devserver/rooms.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/i18n.h"
#include "net/udid_manager.h"
#include "online/duel.h"
#include "platform/run/steps.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

const GameStartInfo kPrivate{.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room};

class OnlineRooms : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    frame_length = 0.001;
    Await(UDIDManager::TryFetchAsync());
  }
  Room& InRoom(const std::string& code = "") {
    EXPECT_TRUE(Await(Rooms::Instance().Enter(kPrivate, code)));
    return *Rooms::Instance().Current();
  }
  bool Shows(const char* scene) {
    return FramesUntil([&] { return ActiveScene() == scene; });
  }
  void OutliveBreaks(GameStartInfo info, size_t fighters);
  void TearDown() override {
    Rooms::DestroyImmediate();
    StepFrame(0);
    LocalGame::TearDown();
  }
};

TEST_F(OnlineRooms, LeadFromTheCodeToTheNextBattle) {
  Room& room = InRoom();
  ScriptedPlayer guest(server, "guest", room.id);
  guest.Wait(1010);
  ASSERT_TRUE(FramesUntil([&] { return room.Rival(); }));
  server.Live().CutSockets();  // the room goes on
  guest.Wait(1190);
  EXPECT_THROW(Await(room.Start()), WSCommonErrorException);
  guest.Say(1036, Json::Object{{"status", 2}});
  Await(room.Start());
  ASSERT_TRUE(Shows("LoadingRoom"));

  server.Live().CutSockets();  // what is said meanwhile is said again
  guest.Wait(1190);
  guest.Say(1041, Json::Object{{"loading_progress", 100}});
  ASSERT_TRUE(FramesUntil([&] { return room.match->start.has_value(); }));
  EXPECT_EQ(guest.Wait(1042)["event_detail"]["start_ts"].Int(), *room.match->start);
  EXPECT_EQ(room.match->Self().side, PlayType::Bf);

  const Task<Json> results = room.Report(Json::Object{{"score", 900}});
  guest.Say(1130, Json::Object{{"result", Json::Object{{"score", 800}}}});
  EXPECT_EQ(Await(results)["score"], Json(900));
  EXPECT_EQ(room.match->fighters[1].tally.score, 800);
  Await(room.GoBack());
  EXPECT_TRUE(Shows("PrepareRoom"));
}

// One player, whose mates and boss come from the server. Wherever his line breaks, his battle goes on.
void OnlineRooms::OutliveBreaks(GameStartInfo info, size_t fighters) {
  ASSERT_TRUE(Await(Rooms::Instance().Enter(info)));
  Room& room = *Rooms::Instance().Current();
  int breaks = 0;
  room.link->State.Subscribe(&room, [&](LinkState state) { breaks += state == LinkState::Reopening; });
  const auto cut = [&] {
    const int before = breaks;
    server.Live().CutSockets();
    return FramesUntil([&] { return breaks > before; });
  };
  const auto moves_to = [&](GameLocation place) {
    return FramesUntil([&] { return room.Place == place && room.link->State == LinkState::Available; });
  };
  const Task<> starts = room.row.to_start ? room.Start() : Task<>();
  ASSERT_TRUE(cut());  // whether it has been heard or not
  ASSERT_TRUE(moves_to(GameLocation::Loading));
  const auto match = room.match;
  EXPECT_EQ(match->fighters.size(), fighters);

  ASSERT_TRUE(cut());
  ASSERT_TRUE(moves_to(GameLocation::PlayRoom));
  EXPECT_EQ(room.match, match);
  EXPECT_TRUE(match->fighters[1].record);

  ASSERT_TRUE(cut());
  ASSERT_TRUE(moves_to(GameLocation::PlayRoom) && Shows("BattleRoom"));
  const Task<Json> result = match->report(Json::Object{{"score", 700}});
  server.Live().CutSockets();
  const Json best = Await(result)["scores"][size_t(0)];
  EXPECT_EQ(match->Find(best["player_id"].String())->tally.score, best["score"].Double());
  match->next();
  EXPECT_TRUE(Shows("BattleEnd"));

  match->Leave();
  if (!Rooms::Instance().Current()) return;  // he was matched, and is home
  ASSERT_TRUE(Shows("PrepareRoom"));
  ASSERT_TRUE(cut());
  EXPECT_TRUE(moves_to(GameLocation::Prepare));
}
TEST_F(OnlineRooms, OfThreeOutliveEveryBreak) {
  OutliveBreaks({.mode = AppLocation::VSBossFight, .by = GameStartInfo::Way::Room}, 4);
}
TEST_F(OnlineRooms, OfNineOutliveEveryBreak) {
  Set("worldboss", "normal");
  OutliveBreaks({.mode = AppLocation::VSWorldBoss, .by = GameStartInfo::Way::Match}, 10);
  EXPECT_FALSE(Rooms::Instance().Current());
}

TEST_F(OnlineRooms, TakeWhoComesWhileTheyLoadAndAskForLessWhenOneGoes) {
  Set("worldboss", "normal");
  ASSERT_TRUE(Await(Rooms::Instance().Enter({.mode = AppLocation::VSWorldBoss, .by = GameStartInfo::Way::Match})));
  Room& room = *Rooms::Instance().Current();
  ASSERT_TRUE(FramesUntil([&] { return room.Place == GameLocation::Loading; }));
  room.info.begins.Set("relics", 1);
  const auto hear = [&](WSMessageType type, Json players, const Json& detail) {
    const Json told = Json(room.Told.Get()).Set("players", std::move(players));
    room.link->Received({.type = type, .payload = Json::Object{{"room", told}, {"event_detail", detail}}});
  };
  const auto asks = [](int value) { return Json::Array{Json::Object{{"type", 2}, {"value", value}}}; };
  Json players = room.Told.Get()["players"];
  const auto comes = [&](const char* id, const Json& detail) {
    Json late = players[1];
    late.Set("player", Json(late["player"]).Set("user", Json::Object{{"player_id", id}}));
    if (detail.IsNull()) late.Set("boss_fight", Json(late["boss_fight"]).Set("summoner_player_id", room.Me()->id));
    hear(WSMessageType::PlayerJoin, players.Add(late), detail);
  };
  comes("late", Json::Object{{"world_boss", Json::Object{{"win_conditions", asks(3000)}}}});
  const Fighter* fighter = room.match->Find("late");
  ASSERT_TRUE(fighter);
  EXPECT_EQ(GoalOf(*room.match).conditions[0].value, 3000);
  EXPECT_TRUE(GoalOf(*room.match).boss) << "it stays";
  ASSERT_TRUE(FramesUntil([&] { return room.match->Self().loaded == 1; }));
  EXPECT_EQ(Text(FindVisible("GodCall/who")).Get(), I18N::Text("god_stays_away"));
  comes("last", {});  // the god
  EXPECT_EQ(Text(FindVisible("GodCall/who")).Get(), I18N::TextWithArgs("god_comes", {""}));
  ASSERT_TRUE(FramesUntil([&] { return room.Place == GameLocation::PlayRoom; }));
  EXPECT_TRUE(room.match->Find("late")->team);
  EXPECT_TRUE(room.match->Find("last")->team);
  hear(WSMessageType::PlayerExit, players, Json::Object{{"win_conditions", asks(2500)}});
  EXPECT_EQ(GoalOf(*room.match).conditions[0].value, 2500);
}

TEST_F(OnlineRooms, KnowPlayersWithoutTheirAccounts) {
  Room& room = InRoom();
  Json::Array players;
  for (const char* id : {"host", "guest"})
    players.push_back(Json::Object{{"user", Json::Object{{"player_id", id}}}, {"status", 1}, {"relation", 1}});
  room.link->Received({.type = WSMessageType::PlayerJoin,
                       .payload = Json::Object{{"room", Json(room.Told.Get()).Set("players", players)}}});
  room.link->Received({.player_id = "guest", .type = WSMessageType::PlayerPrepare});
  EXPECT_EQ(room.Players.Get()[0].status, RoomPlayer::Preparing);
  EXPECT_EQ(room.Players.Get()[1].status, RoomPlayer::Ready);
  EXPECT_EQ(CardOf(room.Players.Get()[1]).Relation, Relation::Friend);
}

// While the song is loaded. A place of 0: the player is home, and reads why.
TEST_F(OnlineRooms, FollowOnlyWhatTheServerMeans) {
  using enum GameLocation;
  const struct {
    WSMessageType type;
    Json detail;
    GameLocation then;
    std::string text;
  } kWords[] = {
      {WSMessageType::RoomHostStart, {}, Loading},                                 // once more
      {WSMessageType::PlayerRejoin, Json::Object{{"start_ts", 5}}, Loading},       // names no place
      {WSMessageType::PlayerRejoin, Json::Object{{"game_location", 3}}, Loading},  // he joins the song when he can
      {WSMessageType::PlayerRejoin, Json::Object{{"game_location", 1}}, Prepare},
      {WSMessageType::PlayerRejoin, Json::Object{{"game_location", 4}}, {}, I18N::Text("vs_online_leaved_game")},
      {WSMessageType::RoomRestart, {}, Prepare},
      {WSMessageType::RoomDismiss, {}, {}, I18N::Text("vs_room_dismissed")},
      {WSMessageType::GameEndInLoading, Json::Object{{"text", "Closed for today"}}, {}, "Closed for today"},
      {WSMessageType::CommonNotify, Json::Object{{"msg", "Too many rooms"}}, {}, "Too many rooms"},
  };
  for (const auto& [type, detail, then, text] : kWords) {
    SCOPED_TRACE(static_cast<int>(type));
    Room& room = InRoom();
    const auto say = [&](WSMessageType what, const Json& about) {
      room.link->Received(
          {.auid = UDIDManager::AUID(), .type = what, .payload = Json::Object{{"event_detail", about}}});
    };
    say(WSMessageType::RoomHostStart, Json::Object{});
    const auto match = room.match;
    say(type, detail);
    const Room* current = Rooms::Instance().Current();
    EXPECT_EQ(current ? current->Place.Get() : GameLocation{}, then);
    if (then == Loading) EXPECT_EQ(room.match, match);
    if (then != Loading) EXPECT_FALSE(room.match);
    if (!text.empty()) EXPECT_EQ(DialogManager::GetDialog<SimpleAlertDialog>()->messageLabel.Get(), text);
  }
}

TEST_F(OnlineRooms, FollowTheOthersWhoHaveGivenUpABattleMeanwhile) {
  Room& room = InRoom();
  const auto hear = [&](WSMessageType type, int battle) {
    room.link->Received({.auid = UDIDManager::AUID(),
                         .type = type,
                         .payload = Json::Object{{"room", Json(room.Told.Get()).Set("battle_id", battle)},
                                                 {"event_detail", Json::Object{}}}});
  };
  const int battle = static_cast<int>(room.Told.Get()["battle_id"].Int());
  hear(WSMessageType::RoomHostStart, battle);
  ASSERT_EQ(room.Place, GameLocation::Loading);
  hear(WSMessageType::PlayerRejoin, battle + 1);
  EXPECT_EQ(room.Place, GameLocation::Prepare);
}

TEST_F(OnlineRooms, GiveUpASearchThatTakesTooLong) {
  Set("strict", false);  // else it ends at once
  ASSERT_TRUE(Await(Rooms::Instance().Enter({.mode = AppLocation::VSBossFight, .by = GameStartInfo::Way::Room})));
  Room& room = *Rooms::Instance().Current();
  const Task<> starts = room.Start();
  ASSERT_TRUE(FramesUntil([&] { return room.Place == GameLocation::Match; }));
  Await(room.GoBack("Too long"));
  EXPECT_EQ(room.Place, GameLocation::Prepare);
  server.Do([&] { EXPECT_FALSE(server.Common().Of<devserver::Rooms>().all[room.id]->searching); });
}

TEST_F(OnlineRooms, LeaveASearchThatSomebodyElseHasBegun) {
  Set("strict", false);
  Set("worldboss", "normal");
  const ScriptedPlayer first(server, "a", "", "worldboss", "match");
  ASSERT_TRUE(Await(Rooms::Instance().Enter({.mode = AppLocation::VSWorldBoss, .by = GameStartInfo::Way::Match})));
  Room& room = *Rooms::Instance().Current();
  ASSERT_TRUE(FramesUntil([&] {
    bool searching = false;
    server.Do([&] { searching = server.Common().Of<devserver::Rooms>().all[room.id]->searching; });
    return searching;
  }));
  room.Send(WSMessageType::RoomMatchCancel);
  EXPECT_TRUE(FramesUntil([] { return !Rooms::Instance().Current(); }));
}

// A room that lets nobody back at first, and then loses the line.
int asked_back = 0;
const devserver::Messages moody_opened("/ws/moody", devserver::Messages::kOpened,
                                       [](devserver::Socket& socket, const Json&) {
                                         socket.Send(Json::Object{{"type", 1010}});
                                       });
const devserver::Messages moody("/ws/moody", WSMessageType::PlayerEnterNextPrepare,
                                [](devserver::Socket& socket, const Json& message) {
                                  if (++asked_back == 2) return socket.Close();
                                  if (asked_back > 2)
                                    return socket.Answer(message, WSMessageType::PlayerEnterNextPrepare);
                                  socket.Answer(message, WSMessageType::CommonError,
                                                Json::Object{{"event_detail", Json::Object{{"msg", "Not yet"}}}});
                                });

TEST_F(OnlineRooms, StayOpenWhileTheWayBackIsBarred) {
  Room& room = InRoom();
  room.link->Received(
      {.type = WSMessageType::RoomHostStart, .payload = Json::Object{{"event_detail", Json::Object{}}}});
  room.link = std::make_unique<Link>(server.SocketOrigin() + "/ws/moody", Params(),
                                     LinkRules{.give_up = 1, .pause = [](int) { return 0.2; }});
  Await(room.link->Open());
  room.Place = GameLocation::PlayRoomResult;
  room.match->Leave();
  ASSERT_TRUE(FramesUntil([] { return bool(FindVisible("SimpleAlertDialog")); }));
  EXPECT_EQ(DialogManager::GetDialog<SimpleAlertDialog>()->messageLabel.Get(), "Not yet");
  EXPECT_EQ(room.Place, GameLocation::PlayRoomResult);
  room.match->Leave();
  EXPECT_TRUE(FramesUntil([&] { return room.Place == GameLocation::Prepare; }));
  EXPECT_EQ(asked_back, 3);
}

TEST_F(OnlineRooms, KeepSeatsInShapeInAWindowOfAnotherShape) {
  InRoom();
  const auto seat = [] { return FindVisible("PrepareRoom/Seats/Seat"); };
  ASSERT_TRUE(FramesUntil([&] { return bool(seat()); }));
  const float height = seat().Size().y;  // as much as its width allows
  SetScreenSize({1080, 2400});
  StepFrame(frame_length);
  EXPECT_NEAR(seat().Size().y, height, 1);
}

TEST_F(OnlineRooms, EndWithTheirHost) {
  {
    ScriptedPlayer host(server, "host");
    host.Wait(1010);
    InRoom(host.reply["room"]["id"].String());
    EXPECT_FALSE(Rooms::Instance().Current()->Me()->host);
    ASSERT_TRUE(Shows("PrepareRoom"));
    devserver::AskData(server.Origin() + "/korvandel/battle/room/quit?auid=host",
                       Json(Json::Object{{"room_id", host.reply["room"]["id"]}}).Text());
    ASSERT_TRUE(FramesUntil([] { return !Rooms::Instance().Current(); }));
  }
  EXPECT_FALSE(Await(Rooms::Instance().Enter(kPrivate, "NOROOM")));

  Link& link = *InRoom().link;
  ASSERT_TRUE(Shows("PrepareRoom"));
  Rooms::Instance().BackToTab();
  link.State = LinkState::Reopening;  // in the same frame
  EXPECT_TRUE(Shows("MainRoom"));
}

TEST_F(OnlineRooms, AreOpenedByDuels) {
  Link rival(server.SocketOrigin() + "/ws/home", {{"auid", "rival"}}, {.first = LinkRules::Until::Open});
  Json asked;
  rival.On<Json>(WSMessageType::PlayerReceiveDuelRequest, &rival, [&](const Json& heard) { asked = heard; });
  Await(rival.Open()), Await(Home().Open());
  Await(Challenge({.User = UserModel{.PlayerID = devserver::PlayerId("rival")}}));
  ASSERT_TRUE(FramesUntil([&] { return !asked.IsNull(); }));
  const Json accepts = Json::Object{{"target_id", devserver::PlayerId(UDIDManager::AUID())}, {"type", 1}};
  Await(rival.Ask(WSMessageType::PlayerSendDuelApply, accepts));
  Link there(asked["ws_url"].String(), {{"auid", "rival"}}, {.first = LinkRules::Until::Start});
  EXPECT_TRUE(Shows("LoadingRoom"));
}

}  // namespace
}  // namespace game
