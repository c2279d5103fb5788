#pragma once
// A scripted player in a room of the local server: a link, and what it hears.

#include "realtime/link.h"
#include "tests/devserver/client.h"
#include "tests/net/local_game.h"

namespace game {

class ScriptedPlayer : public Owner {
 public:
  // Opens a room, or joins the one with this code.
  ScriptedPlayer(devserver::Server& server, const std::string& auid, const std::string& code = "",
                 const std::string& kind = "room", const char* way = "create")
      : ScriptedPlayer(devserver::AskData(server.Origin() + "/korvandel/battle/" + kind + "/" +
                                              (code.empty() ? way : "join") + "?auid=" + auid,
                                          Json(Json::Object{{"client_id", "1"}, {"room_id", code}}).Text()),
                       auid) {}
  ScriptedPlayer(Json room_reply, const std::string& auid, LinkRules rules = {})
      : reply(std::move(room_reply)),
        link((reply["ws_url"].IsNull() ? reply["socket_info"] : reply)["ws_url"].String(),
             {{"auid", auid}, {"room_id", reply["room"]["id"].String()}}, rules) {
    link.Received.Subscribe(this, [this](const Message& message) {
      heard[static_cast<int>(message.type)] = message.payload;
      if (!message.payload["room"].IsNull()) room = message.payload["room"];
    });
  }
  Json Wait(int type) {
    EXPECT_TRUE(FramesUntil([&] { return heard.contains(type); })) << type;
    Json payload = heard[type];
    heard.erase(type);
    return payload;
  }
  Json Say(int type, Json payload = Json::Object{}) {
    return Await(link.Ask(WSMessageType(type), std::move(payload))).payload;
  }

  Json reply, room;
  std::map<int, Json> heard;  // the latest of each type
  Link link;
};

}  // namespace game
