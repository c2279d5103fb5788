#pragma once
// The player's friends, whom he met lately, and what players ask of each other. A screen that shows them watches the list:
//
//   Scope watch_ = Friends::Instance().Watch();
//   Friends::Instance().list.Now.Subscribe(this, [this](const FriendList& now) { Show(now); });

#include <set>

#include "foundation/singleton.h"
#include "models/locations.h"
#include "models/player.h"
#include "net/polled.h"

namespace game {

enum class FriendRefer {  // where two players met, or how one was found
  Unknown,
  Battle,
  PrivateRoom,
  Arena,
  SearchID,
  SearchName,
  BossFight,
  WorldBoss,
  TeamVS,
  GuildGodSlaying,
};
enum class FriendReply { Accept = 1, Reject, Ignore, IgnoreWithTime };
enum class ReferType { Friend = 1, RecentPlayers, Guild };  // how the one who invites knows the other

struct PlaceOfPlayer {  // from where he asks
  AppLocation app{};
  GameLocation game = GameLocation::Prepare;
  std::string room;
  int battle = -1;
  void Json(JsonFields& f) { f("app_location", app)("game_location", game)("room_id", room)("battle_id", battle); }
};

struct Acquaintance {  // met lately, found, or waiting for an answer
  enum class AcceptState { NotApplied, Applied };
  PlayerInfoModel player;
  FriendRefer refer = FriendRefer::Unknown;
  std::optional<PlaceOfPlayer> place;
  AcceptState state = AcceptState::NotApplied;  // whether the player has asked him already
  void Json(JsonFields& f) { f("player", player)("refer", refer)("extra", place)("state", state); }
};

struct FriendList {                              // GET /korvandel/friend/list
  enum PollingUpdateType { Full = 1, Dynamic };  // dynamic: only who is online, and how many requests wait
  static constexpr int64_t Pause = 5000;         // ms
  std::vector<Acquaintance> recent;              // the latest first
  std::vector<PlayerInfoModel> friends;          // those who are free first
  int pending = 0;                               // requests that wait for the player's answer
  std::string VTag;
  int Type = 0;
  std::map<std::string, std::vector<std::string>> states;  // ids by the number of their GameState

  void Follow(const FriendList& last);
  void Json(JsonFields& f) {
    f("recent_players", recent)("friends", friends)("pending_count", pending);
    f("vtag", VTag)("type", Type)("game_states", states);
  }
};

std::string StateLine(const PlayerInfoModel& player);  // "Plays", "Seen 3 hours ago"
std::string ReferText(FriendRefer refer);

class Friends : public Singleton<Friends> {
 public:
  ~Friends() override { EndTasks(); }
  Polled<FriendList> list{"/korvandel/friend/list"};
  [[nodiscard]] Scope Watch();  // the whole list comes first

  Task<std::vector<Acquaintance>> Search(std::string text);  // by id or name; these two throw
  Task<std::vector<Acquaintance>> Requests();

  bool Knows(const PlayerInfoModel& player) const;  // they are friends
  std::map<std::string, PlayerInfoModel> asked;     // by the player in this run, by id
  Signal<PlayerInfoModel> Became;                   // a friend, just now

  // Each is true when the server has taken it; else the player has been told why not.
  Task<bool> Apply(PlayerInfoModel player, FriendRefer refer);
  Task<bool> Remove(std::string player);
  Task<bool> Answer(std::vector<std::string> players, FriendReply reply, bool says_done = true);
  // In the background: it counts as sent, whatever comes of it.
  void ApplyFromHere(const PlayerInfoModel& player);
  void Refuse(std::string player);

  Task<> Invite(PlayerInfoModel player, ReferType how);  // into the room that the player is in
  std::set<std::string> invited;                         // since the list was opened: ids

 private:
  Friends();
  friend class Singleton<Friends>;
  std::set<std::string> new_friends_;                         // since the last whole list
  void ForgetRefused(const std::vector<Acquaintance>& told);  // they may be asked again
  Task<bool> Tell(const char* path, Json body, bool says_done);
  static Task<> Post(const char* path, Json body);
};

}  // namespace game
