#pragma once
// Where players come together before a live battle, and stay for the next one. A mode is a row and a few lines.
//
//   Rooms::Instance().Enter({.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room});  // opens one
//   Rooms::Instance().Enter({...}, "K3PWXA");                                                       // joins that one

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "foundation/app_state.h"
#include "foundation/singleton.h"
#include "models/player.h"
#include "models/room.h"
#include "models/ws_error.h"
#include "platform/run/registry.h"
#include "realtime/link.h"
#include "realtime/play_link.h"

namespace game {

struct Match;

struct GameStartInfo {  // what the player wants to play
  enum class Way { Match, Room, Duel, Summoned };
  AppLocation mode{};
  Way by{};
  Json asks = Json::Object{};    // goes with match, create and join: "period_id", "guild_id"
  Json begins = Json::Object{};  // goes with the host's start: "team_vs", "relics"
};

struct ModeRow {
  AppLocation app;
  PlayMode play;
  const char *path, *refer;  // "teamvs/", with match, create, join and quit below it; "team_vs" in logs
  int seats;
  int (*to_start)() = nullptr;  // players that the host needs; none: there is no prepare room
  bool of_guild = false;        // only its members are invited
  LinkRules link = {};
  WSMessageType starts = WSMessageType::RoomHostMatch;  // what the host says; its answer is the step
  bool by_room_id = false;  // 1v1 and boss fight: "room_id" joins, not "token"; who can't load prepares again
  bool one_on_one = false;  // places are told by 1140 to 1170, not by 1000; datagrams name no peers
  bool strict = false;      // drops messages of another battle
  const char* loading = "LoadingRoom";       // its scene; none: the page that has found the room loads, too
  const char* result = "VersusPlayRoomEnd";  // likewise, after the battle
  void (*home)() = nullptr;                  // shows where a search was begun; none: the tab Versus
  const char* closed = nullptr;              // says that there is no search now; none: the server's words
};

class Room;

class Mode : public Owner {  // lives as long as its room
 public:
  Json asks;  // what its player wants, see GameStartInfo
  virtual const ModeRow& Row(const GameStartInfo&) const = 0;
  virtual void Joined(const Json& /*reply*/) {}                 // to match, create and join
  virtual void Cast(Match&, const std::vector<RoomPlayer>&) {}  // sides and places, where the common rule is wrong
  virtual Task<> Load(std::shared_ptr<Match>, std::stop_token) { return {}; }  // beside what all modes load
  virtual void Heard(Room&, const Message&) {}
};
struct ModeType : Registered<ModeType, AppLocation> {
  std::unique_ptr<Mode> (*make)();
  const char* asks = nullptr;  // under this name an invitation carries what its room asks for; none: that is nothing
  std::optional<GameStartInfo> (*today)() = nullptr;  // a room of this mode now; none: closed
  // Before a new one opens: what the player has to say or to pay for it. None: he can't, or would rather not
  Task<std::optional<GameStartInfo>> (*settle)(GameStartInfo) = nullptr;
  std::string (*side)(int number) = nullptr;  // what its sides are called, where the players know
};
template <class T>
std::unique_ptr<Mode> MakeMode() {
  return std::make_unique<T>();
}

class Room : public Owner {
 public:
  static constexpr double kAnswers = 5000;  // ms: whoever looks at the room waits no longer
  explicit Room(GameStartInfo info);
  ~Room() override;  // tells the server, unless it knows

  GameStartInfo info;  // `begins` is the host's to change, until he starts
  const std::unique_ptr<Mode> mode;
  const ModeRow& row;
  std::unique_ptr<Link> link;
  std::string id;  // what others type to join; after a search none until the server names it

  Value<std::vector<RoomPlayer>> Players;  // by seat
  const RoomPlayer* Me() const;
  const RoomPlayer* Rival() const;                   // the first other one who is there himself, and has not left
  Value<Json> Told;                                  // the whole room, for what only one mode has
  Value<GameLocation> Place{GameLocation::Prepare};  // a change shows its scene and is reported
  int64_t searching_since = 0;                       // ms by the link's clock, while others are looked for
  std::shared_ptr<Match> match;                      // from the step into Loading until all prepare again

  void Send(WSMessageType type, Json payload = {});          // with the battle's id
  Task<Message> Ask(WSMessageType type, Json payload = {});  // likewise; throws when it is refused
  Task<> SetStatus(RoomPlayer::Status status);
  Task<> Start(Json more = {});  // the host's; more: of this battle only
  Task<> Load();                 // all that the match needs, from its clock to its song; see Fighter::loaded
  Task<Json> Report(Json play);  // what the player made of the song; brings his result, and tells the others'
  void Complain(const std::string& text) const;  // what failed; while the line is away, that is said already
  // To where all prepare, or home. The text says why to the player, the rest to the server.
  Task<> GoBack(std::string text = "", Json why = {});

 private:
  friend class Rooms;
  // room.cpp: who is there, and what the server says
  Task<> Open(std::string token);  // up to the server's word that it is usable
  void Hold(std::unique_ptr<Link> held);
  void Arrive();
  Task<> Search();
  void Show(GameLocation place);
  Task<> TellPlace();
  Params Query() const;
  Json WithBattle(Json payload) const;
  Task<Json> WithPings(Json payload);
  static Task<Message> Await(Ref<Room> room, WSMessageType type, Json payload);

  void Hear(const Message& message);
  void Take(const Json& room);
  void TakeWord(const Message& message, const Json& detail);
  bool Own(const Message& message) const;
  bool OfAnotherBattle(const Message& message) const;
  void Go(GameLocation place, const Json& detail);
  void Return(const Json& detail);
  void Prepare(const std::string& text = "");
  void End(const std::string& text);
  void Dismiss(const std::string& text);
  const char* WhyClosed() const;
  bool Over() const { return gone_ || !farewell_.empty(); }
  Task<> GoBack(WSMessageType how, std::string text, Json why = {});
  void Warn(const WSCommonErrorModel& error);

  // room_battle.cpp: from the match to its result
  void Begin(const Json& detail);
  void LetLeave();
  void AddFighters(const Json& detail);
  void Loaded(const std::string& player, const Json& percent);
  void SetStart(const Json& detail);
  void Settle(const Json& detail);
  void TellPercent();
  bool InBattle() const { return Place == GameLocation::PlayRoom || Place == GameLocation::PlayRoomResult; }
  void EndMatch();

  int battle_ = -1, version_ = 0, percent_ = 0;
  double percent_told_ = 0, pause_ = 0;  // ms; between two words about it
  Json datagrams_;                       // their server: the reply's, or that of the latest 1040
  std::string utoken_;                   // of the datagrams
  std::optional<Json> result_;           // of this battle, once all have reported
  Task<std::map<std::string, std::vector<int>>> pings_;
  Task<> search_;         // a matched room asks for its match
  Task<> told_;           // where the player is
  Task<> clock_;          // is kept right, but while they load and sing
  Task<Message> loaded_;  // the server hears that all is there
  bool heard_ = false;    // the server has confirmed it
  std::stop_source load_;
  std::string scene_;     // the latest one that it has asked for
  std::string farewell_;  // the server has ended the battle, and says why
  bool arrived_ = false, gone_ = false, for_another_ = false;
};

PlayerInfoModel CardOf(const RoomPlayer& player, bool god = false);  // as lists and rows show him

class Rooms : public Singleton<Rooms> {  // the door: at most one room. Its tasks outlive the dialogs that ask
 public:
  Room* Current() const { return room_.get(); }
  Task<bool> Enter(GameStartInfo info, std::string token = "");  // match, create or join, up to the first scene
  void Adopt(GameStartInfo info, std::unique_ptr<Link> link,
             const Message& start);      // a duel, a summons, a moved ranked match
  void Leave(bool for_another = false);  // only the room
  // Leaves and shows the tab Versus, after games between two friends the one before. The text stays there, in a dialog.
  void BackToTab(const std::string& text = "");
  bool Entering() const { return entering_; }
  void Dispose() { Leave(); }
  Signal<GameStartInfo> Entered;
  bool ended_invalid = false;  // the server has thrown the latest battle out; the versus tab says so once
  // Show who could come; friends and guilds are none of a room's business.
  static inline std::function<void()> InviteFriends = [] {}, InviteGuild = [] {};

 private:
  void Quit();

  std::unique_ptr<Room> room_;
  bool entering_ = false;
  const Scope on_quit_ = AppEvents::Quit.On(10, [this] { Quit(); });
};

}  // namespace game
