#pragma once
// Rooms in which players meet before a live battle, and stay for the next one.

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "devserver/server.h"
#include "models/role.h"

namespace game::devserver {

struct Seat {
  enum Status { Preparing = 1, Ready, Editing };
  enum Online { Here = 1, Away, Left };

  Request who;  // of its player; a bot has none
  Json user;    // as the others see him
  bool host = false, bot = false;
  std::weak_ptr<Socket> socket;
  Online online = Here;
  Status status = Preparing;
  int place = 1;                // GameLocation
  int battle = 1;               // the one that he is in, or goes to
  int progress = 0;             // percent loaded
  Json stage;                   // what he plays
  Json result;                  // what he made of it, once he has said so
  Json will;                    // of a bot: what it will make of it
  std::set<std::string> heard;  // client ids of what he said

  std::string Id() const { return user["player_id"].String(); }
};

struct Room : std::enable_shared_from_this<Room> {
  Room(Server& server, std::string id);

  Server& server;
  const std::string id, utoken;  // the second is that of its datagrams
  bool duel = false, playing = false;
  int battle = 1, rank = 100;
  int64_t start = 0;  // of the count, ms
  int64_t music = 0;  // ms from there to the music
  Json decors = Json::Array{};
  std::vector<Seat> seats;
  std::function<void(Room&)> begins, ends;  // of a ranked match: counts from the first on, is settled by the second

  Seat* Of(const std::string& auid);
  Seat* Sit(Json user, const Request* who);                                       // none for a bot
  void Tell(int type, const Seat& by, Json detail = {}, const Json& asked = {});  // everybody
  void Tell(Seat& to, int type, const Seat& by, Json detail = {}, const Json& asked = {});
  void Begin(const Seat& by, const Json& asked = {});  // all load
  bool Over() const;                                   // everybody's result is known
  void TellResults(const Seat& by);                    // once it is over
  void Leave(const std::string& auid, int type);
  void Dissolve();
  Json Picture(const Seat& to) const;  // as it is sent to him
};

struct Rooms {
  std::map<std::string, std::shared_ptr<Room>> all;  // by id
  Room& Open(Server& server);
  Room* Of(const std::string& auid);  // in which he is
};

void Later(Room& room, double seconds, std::function<void(Room&)> action);  // unless the room is gone by then
void CallBot(Room& room, double seconds, const std::string& name);          // comes then, unless somebody else has

Json SocketInfo(Server& server, const std::string& query = "");

DecorModel RoomDecor(const Request& request, const std::string& did);
Json RoomDecorsOf(const Request& host);  // as he left his last room

}  // namespace game::devserver
