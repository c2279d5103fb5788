// Two players in a room of the local server, each a link and what he hears.

#include "devserver/listener.h"
#include "tests/devserver/room_player.h"

namespace game {
namespace {

class LocalRooms : public LocalGame {};

TEST_F(LocalRooms, BringTwoToTheSameStart) {
  ScriptedPlayer host(server, "a");
  ASSERT_EQ(host.reply["room"]["id"].String().size(), 6u);
  host.Wait(1010);
  ScriptedPlayer guest(server, "b", host.reply["room"]["id"].String());
  host.Wait(1010);
  EXPECT_EQ(host.room["players"].Items().size(), 2u);
  const Json third = Json::Parse(devserver::Ask(server.Origin() + "/korvandel/battle/room/join?auid=c",
                                                Json(Json::Object{{"room_id", host.room["id"]}}).Text())
                                     .body);
  EXPECT_EQ(third["err_code"], Json(43));

  EXPECT_EQ(Await(host.link.Ask(WSMessageType::RoomHostStart)).type, WSMessageType::GameStartFail_PlayerNotReady);
  guest.Say(1036, Json::Object{{"status", 2}});
  host.Wait(1036);
  host.Say(1040);
  const Json begun = guest.Wait(1040);
  EXPECT_GT(begun["event_detail"]["udp_server"]["port"].Int(), 0);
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
}

}  // namespace
}  // namespace game
