// Two players in a room of the local server, each a link and what he hears.

#include "devserver/rooms.h"
#include "devserver/belongings.h"
#include "devserver/control.h"
#include "devserver/listener.h"
#include "devserver/people.h"
#include "devserver/performance.h"
#include "foundation/exceptions.h"
#include "realtime/datagram.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

class LocalRooms : public LocalGame {};

TEST_F(LocalRooms, BringTwoToTheSameStart) {
  ScriptedPlayer host(server, "a");
  ASSERT_EQ(host.reply["room"]["id"].String().size(), 6u);
  host.Wait(1010);
  const auto join = [&](const char* who) {
    return Json::Parse(devserver::Ask(server.Origin() + "/korvandel/battle/room/join?auid=" + who,
                                      Json(Json::Object{{"room_id", host.room["id"]}}).Text())
                           .body);
  };
  join("b");  // the reply is lost
  ScriptedPlayer guest(server, "b", host.reply["room"]["id"].String());
  host.Wait(1010);
  EXPECT_EQ(host.room["players"].Items().size(), 2u);
  EXPECT_EQ(join("c")["err_code"], Json(43));

  EXPECT_EQ(Await(host.link.Ask(WSMessageType::RoomHostStart)).type, WSMessageType::GameStartFail_PlayerNotReady);
  guest.Say(1036, Json::Object{{"status", 2}});
  host.Wait(1036);
  host.Say(1040);
  const Json begun = guest.Wait(1040);
  const Json one = begun.Path("room.players.0.stage_info.stage"), other = begun.Path("room.players.1.stage_info.stage");
  EXPECT_FALSE(one["sid"].IsNull());
  EXPECT_EQ(one["sid"], other["sid"]);
  EXPECT_NE(one["play_type"], other["play_type"]);

  server.Live().CutSockets();  // the room goes on
  ASSERT_TRUE(FramesUntil([&] { return guest.heard.contains(1190) && host.heard.contains(1190); }));
  host.Say(1041, Json::Object{{"loading_progress", 100}});
  guest.Say(1041, Json::Object{{"loading_progress", 100}});
  const Json start = host.Wait(1042)["event_detail"]["start_ts"];
  EXPECT_GT(start.Int(), UnixTimeMs());
  EXPECT_EQ(guest.Wait(1042)["event_detail"]["start_ts"], start);

  // Each says how he sees a phase. The server tells both the same.
  const std::string ids[] = {devserver::PlayerId("a"), devserver::PlayerId("b")};
  const UdpServer at{"127.0.0.1", server.Live().DatagramPort()};
  PlayLink links[] = {{at, host.room["utoken"].String(), ids[0], true, {}},
                      {at, host.room["utoken"].String(), ids[1], true, {}}};
  UdpSocket liar(at.ip, at.port, [](std::string_view, double) {});  // speaks as the server, before it does
  for (PlayLink& link : links) Await(link.Open());
  liar.Send(WriteDatagram({.token = host.room["utoken"].String(),
                           .type = Datagram::Global,
                           .global = {{.id = 1}, {.id = 2}, {.id = 3}, {.id = 4}}}));
  links[0].Send(PlayMark{.kind = PlayMark::PhaseOver, .phase = 1, .scores = {{ids[0], 30}, {ids[1], 10}}});
  links[1].Send(PlayMark{.kind = PlayMark::PhaseOver, .phase = 1, .scores = {{ids[0], 20}, {ids[1], 40}}});
  for (PlayLink& link : links) {
    std::map<std::string, int> told;
    EXPECT_TRUE(FramesUntil([&] {
      for (const GlobalMessage& message : link.Take().told) told = message.phase_scores;
      return told == std::map<std::string, int>{{ids[0], 30}, {ids[1], 40}};
    }));
  }
}

TEST_F(LocalRooms, WaitForWhoStillReadsHisResult) {
  ScriptedPlayer host(server, "a");
  ScriptedPlayer guest(server, "b", host.reply["room"]["id"].String());
  host.Wait(1010);
  const auto sing = [&] {
    guest.Say(1036, Json::Object{{"status", 2}});
    if (Await(host.link.Ask(WSMessageType::RoomHostStart)).type != WSMessageType::RoomHostStart) return false;
    for (ScriptedPlayer* player : {&host, &guest}) player->Say(1041, Json::Object{{"loading_progress", 100}});
    for (ScriptedPlayer* player : {&host, &guest})
      player->Say(1130, Json::Object{{"result", Json::Object{{"score", 1}}}});
    return true;
  };
  ASSERT_TRUE(sing());
  host.Say(1180);
  EXPECT_EQ(Await(host.link.Ask(WSMessageType::RoomHostStart)).type, WSMessageType::GameStartFail_PlayerNotReady);
  guest.Say(1180);
  ASSERT_TRUE(sing());
  guest.Say(1180);
  guest.Say(1036, Json::Object{{"status", 2}});  // before the host is back
  host.Say(1180);
  EXPECT_EQ(Await(host.link.Ask(WSMessageType::RoomHostStart)).type, WSMessageType::RoomHostStart);
}

// Sings a battle of several players from the host's start to its result. Gives what the 1131 tells.
Json Battle(ScriptedPlayer& player, Json start, int perfect) {
  if (!start.IsNull()) {
    player.Wait(1010);
    player.Say(1032, std::move(start));
  }
  const Json begun = player.Wait(1040);
  Json me;
  for (const Json& other : begun.Path("room.players").Items())
    for (const Json& card : {other, other["player"]})
      if (card["user"]["auid"] == Json("a")) me = other["stage_info"].IsNull() ? other : other["stage_info"];
  player.Say(1041, Json::Object{{"loading_progress", 100}});
  player.Wait(1042);
  const std::string sid = me.Path("stage.sid").String();
  const auto chart = devserver::ChartOf(sid, PlayType(me.Path("stage.play_type").Int()));
  const auto hits = std::min<int64_t>(perfect, chart.Steps(chart.side, true));
  const auto score = 1000 * devserver::DifficultyOf(sid) * hits / chart.Steps(chart.side, true);
  player.Say(1130, Json::Object{{"result", Json::Object{{"client_id", player.room["id"]},
                                                        {"sid", sid},
                                                        {"play_type", static_cast<int>(chart.side)},
                                                        {"perfect", hits},
                                                        {"score", score}}}});
  return player.Wait(1131)["event_detail"];
}

TEST_F(LocalRooms, FillTheirSeatsWithRecordedPlayers) {
  server.Do([this] {
    server.Common().Of<devserver::Settings>().values = Json::Object{{"worldboss", "normal"}};
    server.Account("a").Of<devserver::Belongings>().counts["relic"] = 1;
  });
  const struct {
    const char *kind, *way;
    Json start;
    int perfect;
    size_t players;
    int64_t result;
  } cases[] = {{"bossfight", "create", Json::Object{}, 10'000, 3, 2},
               {"bossfight", "create", Json::Object{{"relics", 1}}, 10'000, 4, 2},        // a god helps
               {"bossfight", "create", Json::Object{{"relics", 2}}, 0, 3, 0},             // the player has too few
               {"bossfight", "create", Json::Object{{"boss_assault", 1}}, 10'000, 4, 2},  // the player is the boss
               {"teamvs", "match", Json::Object{{"team_vs", Json::Object{{"faction", 0}}}}, 10'000, 6, 2},
               {"worldboss", "match", Json::Object{}, 10'000, 9, 2}};
  for (const auto& c : cases) {
    int tries = std::string_view(c.kind) == "teamvs" ? 10 : 1;  // now and then his team is too weak
    Json end;
    do {
      ScriptedPlayer player(server, "a", "", c.kind, c.way);
      end = Battle(player, c.start, c.perfect);
      EXPECT_EQ(end["scores"].Items().size(), c.players) << c.kind;
      player.Say(1132);  // as who has missed it does
      EXPECT_EQ(player.Wait(1131)["event_detail"]["result"], end["result"]) << c.kind;
    } while (--tries > 0 && end["result"].Int() != c.result);
    EXPECT_EQ(end["result"].Int(), c.result) << c.kind;
  }

  server.Later(28 * devserver::kDay);  // nobody has taken what they owe
  const auto get = [&](const std::string& what) {
    return devserver::AskData(server.Origin() + "/korvandel/battle/" + what + "?auid=a");
  };
  get("season");
  const Json mails = get("mailbox/mail")["mails"];
  std::set<int64_t> diamonds;
  for (const Json& mail : mails.Items()) diamonds.insert(mail.Path("rewards.0.quantity").Int());
  for (const int owed : {5, 20, 10}) EXPECT_TRUE(diamonds.contains(owed)) << owed;  // two of the boss, one of a team
}

TEST_F(LocalRooms, BeginWithoutWhoCannotLoadOrHasLeft) {
  const auto relics = [this] {
    int count = 0;
    server.Do([&] { count = server.Account("a").Of<devserver::Belongings>().counts["relic"]; });
    return count;
  };
  server.Do([this] { server.Account("a").Of<devserver::Belongings>().counts["relic"] = 1; });
  ScriptedPlayer host(server, "a", "", "bossfight");
  host.Wait(1010);
  host.Say(1032, Json::Object{{"relics", 1}});
  host.Wait(1040);
  host.Say(1046);
  EXPECT_EQ(relics(), 1) << "no god has sung";

  const std::string room = host.room["id"].String();
  ScriptedPlayer guest(server, "b", room, "bossfight");
  host.Wait(1010);
  EXPECT_EQ(host.Say(1032, Json::Object{{"relics", 1}})["room"]["players"].Items().size(), 2u) << "once more";
  guest.Wait(1040);
  guest.Say(1041, Json::Object{{"loading_progress", 100}});
  EXPECT_FALSE(guest.heard.contains(1042));
  devserver::Ask(server.Origin() + "/korvandel/battle/bossfight/quit?auid=a",
                 Json(Json::Object{{"room_id", room}}).Text());
  guest.Wait(1042);
  EXPECT_EQ(relics(), 1) << "who called the god has left";
}

TEST_F(LocalRooms, CountWhatSomebodySangBeforeHeLeft) {
  ScriptedPlayer host(server, "a", "", "bossfight");
  host.Wait(1010);
  const std::string room = host.room["id"].String(), left = devserver::PlayerId("b");
  ScriptedPlayer guest(server, "b", room, "bossfight");
  host.Wait(1010);
  host.Say(1032);
  for (ScriptedPlayer* player : {&host, &guest}) {
    player->Wait(1040);
    player->Say(1041, Json::Object{{"loading_progress", 100}});
  }
  host.Wait(1042);
  PlayLink hits({"127.0.0.1", server.Live().DatagramPort()}, host.room["utoken"].String(), left, false, {});
  Await(hits.Open());
  hits.Send(Hit{.ts = 1, .at = 1, .result = InnerHitResult::Perfect, .score = 250, .combo = 1});
  EXPECT_TRUE(FramesUntil([&] {
    bool heard = false;
    server.Do([&] { heard = server.Common().Of<devserver::Rooms>().all.at(room)->Of("b")->reached == 250; });
    return heard;
  }));
  devserver::Ask(server.Origin() + "/korvandel/battle/bossfight/quit?auid=b",
                 Json(Json::Object{{"room_id", room}}).Text());
  host.Say(1130, Json::Object{{"result", Json::Object{{"score", 0}}}});
  const Json end = host.Wait(1131)["event_detail"];
  const auto& scores = end["scores"].Items();
  EXPECT_EQ((*std::ranges::find(scores, Json(left), [](const Json& line) { return line["player_id"]; }))["score"],
            Json(250));
}

TEST_F(LocalRooms, PassToTheNextPlayerWhenTheirHostLeavesABattle) {
  for (const char* kind : {"room", "bossfight"}) {
    ScriptedPlayer host(server, "a", "", kind);
    host.Wait(1010);
    const std::string room = host.room["id"].String();
    ScriptedPlayer guest(server, "b", room, kind);
    host.Wait(1010);
    guest.Say(1036, Json::Object{{"status", 2}});
    host.Say(1040);
    for (ScriptedPlayer* player : {&host, &guest}) player->Say(1041, Json::Object{{"loading_progress", 100}});
    guest.Wait(1042);
    devserver::Ask(server.Origin() + "/korvandel/battle/" + kind + "/quit?auid=a",
                   Json(Json::Object{{"room_id", room}}).Text());
    guest.Say(1130, Json::Object{{"result", Json::Object{{"score", 0}}}});
    guest.Say(1180);
    server.Do([&] {
      const auto& all = server.Common().Of<devserver::Rooms>().all;
      ASSERT_TRUE(all.contains(room)) << kind;
      EXPECT_TRUE(all.at(room)->Of("b")->host) << kind;
    });
  }
}

TEST_F(LocalRooms, FollowAPlayerToHisOtherDevice) {
  ScriptedPlayer host(server, "a", "", "bossfight");
  host.Wait(1010);
  const std::string code = host.room["id"].String();
  ScriptedPlayer guest(server, "b", code, "bossfight");
  guest.Wait(1010);
  server.Do([&] {
    devserver::Room& room = *server.Common().Of<devserver::Rooms>().Find(code);
    room.Sit(devserver::BotUser(room.Host(), "Juno"), nullptr);
  });
  ScriptedPlayer other(server, "b", code, "bossfight");  // the bot makes room, not he
  guest.Wait(1011);
  other.Wait(1010);
  EXPECT_EQ(other.room["players"].Items().size(), 2u);
}

TEST_F(LocalRooms, SayWhyTheyRefuse) {
  server.Fail("/ws/room 1032", {.message = "Not before noon.", .action = 2});
  ScriptedPlayer host(server, "a", "", "bossfight");
  host.Wait(1010);
  try {
    Await(host.link.Ask(WSMessageType::RoomHostMatch));
    ADD_FAILURE() << "it was not refused";
  } catch (const WSCommonErrorException& refused) {
    EXPECT_EQ(refused.Error->Msg, "Not before noon.");
    EXPECT_EQ(refused.Error->Action, WSErrorAction::ReturnToPrepare);
  }
}

TEST_F(LocalRooms, OfTheServersSingersBeginOnceTheGuestIsReady) {
  std::string code;
  server.Do([&] {
    const devserver::Request guest{.account = "a", .server = &server};
    code = server.Common().Of<devserver::Rooms>().HostedBy(guest, "Juno", "room").id;
  });
  ScriptedPlayer guest(server, "a", code);
  guest.Wait(1010);
  guest.Say(1036, Json::Object{{"status", 2}});
  EXPECT_EQ(guest.Wait(1040).Path("room.players").Items().size(), 2u);
}

TEST_F(LocalRooms, BringAGodToARankedMatch) {
  server.Do([this] { server.Account("a").Of<devserver::Belongings>().counts["relic"] = 1; });
  const std::string battle = server.Origin() + "/korvandel/battle/";
  const std::string season = devserver::AskData(battle + "season?auid=a")["season_id"].Text();
  ScriptedPlayer player(devserver::AskData(battle + "match/v2?auid=a&relics=1&season_id=" + season), "a",
                        {.first = LinkRules::Until::Start});
  Battle(player, {}, 10'000);
  const Json me = player.room["players"][size_t{0}];
  EXPECT_EQ(player.room["players"][1]["summoner_player_id"], me["user"]["player_id"]);
  EXPECT_EQ(me["result"]["relics"].Int(), 1) << "it was paid, and given back";
}

// Who is a god is called to battles of others, and hears there what they play.
TEST_F(LocalRooms, OfOthersCallPlayersWhoAreGods) {
  constexpr WSMessageType kWaits{970}, kPings{975}, kGoes{979};
  Link home(server.SocketOrigin() + "/ws/home", {{"auid", "a"}}, {.first = LinkRules::Until::Open});
  std::map<WSMessageType, Json> heard;
  for (const auto type : {kPings, kGoes})
    home.On<Json>(type, &home, [&heard, type](const Json& payload) { heard[type] = payload; });
  const auto wait = [&](WSMessageType type) {
    EXPECT_TRUE(FramesUntil([&] { return heard.contains(type); }));
    return std::exchange(heard[type], {});
  };
  Await(home.Open());
  for (const char* kind : {"room", "bossfight", "teamvs", "godslaying"}) {
    server.Do([&] { server.Common().Of<devserver::Settings>().values.Set("summon", kind); });
    heard.clear();
    home.Send(kWaits, Json::Object{});
    EXPECT_EQ(wait(kPings)["udp_servers"].Items().size(), 1u);
    Await(home.Ask(WSMessageType::PingUpload, Json::Object{}));
    const std::string url = wait(kGoes)["ws_url"].String();
    Link there(url, {}, {.first = LinkRules::Until::Start});
    EXPECT_GT(Await(there.Open()).payload.Path("event_detail.mode_info.app_location").Int(), 0) << kind;
  }
}

}  // namespace
}  // namespace game
