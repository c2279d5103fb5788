#pragma once
// Rooms in which players meet before a live battle, and stay for the next one.

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "devserver/referee.h"
#include "devserver/server.h"
#include "models/locations.h"
#include "models/role.h"
#include "models/stage.h"
#include "platform/run/registry.h"
#include "realtime/play_link.h"

namespace game::devserver {

struct Seat {
  enum Status { Preparing = 1, Ready, Editing };
  enum Online { Here = 1, Away, Left };

  Request who;  // of its player; a bot has none
  Json user;    // as the others see him
  bool host = false, bot = false;
  std::string process;      // of a recorded player, who has no seat before the battle
  std::string summoned_by;  // this player called him, as he is a god
  std::optional<int> position, faction, player_class;
  std::weak_ptr<Socket> socket;
  Online online = Here;
  int gone = 0;  // how often his line broke
  Status status = Preparing;
  int place = 1;                // GameLocation
  int battle = 1;               // the one that he is in, or goes to
  int progress = 0;             // percent loaded
  Json wish;                    // what he has asked of the search
  Json stage;                   // what he plays
  Json result;                  // what he made of it, once he has said so
  float reached = 0;            // his points so far, where a referee hears them
  Json will;                    // of a bot: what it will make of it
  Json outcome;                 // what he was told of it, once it was over
  std::set<std::string> heard;  // client ids of what he said

  std::string Id() const { return user["player_id"].String(); }
};

struct Room;

// What tells the rooms of one mode from all others. A mode registers its own, in its file.
struct RoomKind : platform::Registered<RoomKind> {  // by its path: "bossfight"; 1v1 is "room"
  AppLocation app{};                                // where its players are
  size_t seats = 2, to_start = 2;                   // players, and how many of them the host needs
  const char* role = nullptr;                       // "boss_fight": the name of what a seat has in this mode; none: 1v1
  void (*cast)(Room&);                              // before the battle: who sings what; recorded players, a boss
  Json (*begins)(const Room&, const Seat& to);      // the 1040's detail
  Json (*ends)(Room&, Seat& to);                    // the 1131's. Asked once, so it may give rewards
  Json (*about)(const Request&) = nullptr;          // what create and join tell besides the room
  size_t guests = 0;                                // seats in the room of a guild, if those are fewer
  bool (*open)(const Request&) = nullptr;           // may he enter now? None: always
  void (*acts)(Room&, const std::string& player, const ActionEvent& what) = nullptr;  // in a song; each once
  Json (*left)(Room&, const Seat& gone) = nullptr;  // what the others hear when somebody leaves their battle
  void (*sings)(Room&) = nullptr;                   // its start is known
  double skill = 0;                                 // that the server's own singers have at least
};

struct Room : std::enable_shared_from_this<Room> {
  Room(Server& server, std::string id, const RoomKind& kind);

  Server& server;
  const RoomKind& kind;
  const std::string id, utoken;  // the second is that of its datagrams
  bool duel = false, playing = false;
  bool matched = false, searching = false;  // by "match": strangers join until it begins
  int battle = 1, rank = 100;
  int64_t start = 0;  // of the count, ms
  int64_t music = 0;  // ms from there to the music
  Json created;       // what its host wanted when he made it
  Json asked;         // what he wants of the battle
  Json battle_info;   // what its mode has to know of the battle: whom they sing against, when they have won
  Json decors = Json::Array{};
  std::vector<Seat> seats;
  std::set<std::pair<std::string, int>> acted;  // events that were heard, by player and number
  Referee referee;                              // of this battle
  int told = 0;                                 // words to all, in a song
  std::function<void(Room&)> begins, ends;      // of a ranked match: counts from the first on, is settled by the second

  Seat* Of(const std::string& auid);
  const Request& Host() const;               // a person, also where a bot is the host
  Seat* Sit(Json user, const Request* who);  // none for a bot
  void Tell(WSMessageType type, const Seat& by, Json detail = {}, const Json& asked = {});  // everybody
  void Tell(Seat& to, WSMessageType type, const Seat& by, Json detail = {}, const Json& asked = {});
  void Announce(GlobalMessage word);                   // to all who sing
  void Begin(const Seat& by, const Json& asked = {});  // all load
  size_t Seats() const;                                // before a battle
  bool Over() const;                                   // everybody's result is known
  void TellResults(const Seat& by);                    // once it is over
  void Leave(const std::string& auid, WSMessageType type);
  void Dissolve();
  Json Picture(const Seat& to) const;  // as it is sent to him
};

struct Rooms {
  std::map<std::string, std::shared_ptr<Room>> all;  // by id
  Room& Open(Server& server, const std::string& kind = "room");
  std::shared_ptr<Room> Find(const std::string& id);
  Room* Of(const std::string& auid);                                                      // in which he is
  void Free(const Request& player);                                                       // for another room
  Room* WithBot(const std::string& id);                                                   // beside a player
  Room& HostedBy(const Request& guest, const std::string& bot, const std::string& kind);  // begins once all are ready
};

void Later(Room& room, double seconds, std::function<void(Room&)> action);  // unless the room is gone by then
void CallBot(Room& room, double seconds, const std::string& name);          // comes then, unless somebody else has
void CallAnyBot(Room& room);                                                // nobody has to wait for others
void BeginIfReady(Room& room);                                              // a host whom the server plays

// A battle after Room::Begin, step by step. Nobody else sets the `playing`, `start` and `battle` of a room.
Json Beginning(const Room& room, const Seat& to);  // what the 1040 tells him, and the 1190 once more
void StartIfLoaded(Room& room);
void Enter(Seat& seat, int battle);    // he prepares it
bool GoOn(Room& room);                 // to the next one, once nobody sings in this one, or looks at its result
void Prepare(Room& room, int battle);  // all go back there; whoever has left is gone now

Json SocketInfo(Server& server, const std::string& query = "");
void TurnAway(Socket& socket);  // there is no room for whoever speaks on it

DecorModel RoomDecor(const Request& request, const std::string& did);
Json RoomDecorsOf(const Request& host);  // as he left his last room

}  // namespace game::devserver
