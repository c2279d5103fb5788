#pragma once
// The player's guild. Whether he is in one lies in AppState::Guild, for all to read; a screen that shows the guild watches
// its detail:
//
//   Scope watch_ = Guild::Instance().Detail.Watch();
//   Guild::Instance().Detail.Now.Subscribe(this, [this](const GuildDetail& now) { Show(now); });

#include "foundation/singleton.h"
#include "models/locations.h"
#include "models/player.h"
#include "net/polled.h"
#include "shell/purse.h"
#include "shell/season.h"

namespace game {

struct GuildRule {  // who may join
  enum Permission : int { NeedsApproval, Free };
  Permission permission{};
  Ranks least = Ranks::None;
  bool operator==(const GuildRule&) const = default;
  void Json(JsonFields& f) { f("permission_type", permission)("min_rank", least); }
};

struct GuildInfo {  // as others see it, too
  std::string id, name;
  int level = 0, members = 0, most = 0;
  PlayerInfoModel leader;
  std::optional<GuildRule> rule;
  bool Full() const { return members >= most; }
  void Json(JsonFields& f);
};

struct MemberRoom {  // in which a member is; others join him with its token
  AppLocation mode{};
  int seats = 0, taken = 0;
  std::string token;
  std::optional<int> side;  // for which he sings there
  bool Full() const { return taken >= seats; }
  void Json(JsonFields& f);
};

struct GuildMember {
  PlayerInfoModel player;
  std::optional<MemberRoom> room;
  struct Change {
    std::optional<MemberRoom> room;
    GameState state{};
    std::optional<int64_t> seen;
    void Json(JsonFields& f) { f("status", room)("game_state", state)("active_ts", seen); }
  };
  std::string Key() const { return player.PlayerID(); }
  GuildDuty Duty() const { return player.Guild ? player.Guild->GuildDuty : GuildDuty::None; }
  void Apply(const Change& change);
  void Json(JsonFields& f) { f("player", player)("status", room); }
};

struct GuildDetail : Listing<GuildMember, GuildMember::Change> {
  GuildInfo info;
  std::string description;
  int points = 0, next_level = 1, vice_leaders = 0, applicants = 0;  // vice_leaders: so many it may have
  std::vector<std::string> invited;                                  // ids
  platform::Json modes;                                              // what its games need: "god_slaying"
  const GuildMember* Find(const std::string& player) const;
  void Json(JsonFields& f);
};

using Members = std::vector<const GuildMember*>;
Members RoomsFirst(const GuildDetail& guild);  // rooms that are full, other rooms, who sings, who is free, the others
Members FreeFirst(const GuildDetail& guild);   // whom one might invite, without the player himself

class Guild : public Singleton<Guild> {
 public:
  static constexpr int kPrice = 1000;  // diamonds, to found or to rename one

  Polled<GuildDetail> Detail;
  bool Sang = false;        // the player comes from a game of his guild
  static bool Open();       // this season has guilds
  static bool HasRules();   // and rules for who may join, vice-leaders, levels
  static std::string Id();  // of the player's; "" without one
  static GuildDuty Duty();

  Task<> Show();  // what has happened to it meanwhile, then its home, or the ways into one
  void Join(std::optional<GuildPlayerIntroModel> guild);  // none: he has left it

  // An order; none when it was refused or given up: the player has been told.
  Task<std::optional<Receipt>> Do(const char* what, Json body, int price = 0);
  template <class T>  // none likewise
  Task<std::optional<T>> Ask(const char* what, Params query = {}) {
    const std::string path = std::string(kPath) + what;
    co_return ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([=] {
      return ExceptionHelper::FilterHTTPServerException(NetworkHelper::SimpleGetRequestAsync<T>(path, query));
    }));
  }

  enum Event : int { Application = 1, Invitation };
  void Seen(Event what, int left);  // the player has looked at them
  Task<> Load();                    // whether he is in one, and who waits for his answer

 private:
  Guild();
  friend class Singleton<Guild>;
  enum Fate : int { Nothing, Removed, Disbanded };
  struct Intro;
  static constexpr const char* kPath = "/korvandel/guild/";
  static Params OwnId();
  void Take(const Intro& intro);
  void Follow(const GuildDetail& now);
  Task<> TellFate();
  Task<> ExplainRefusal(std::exception_ptr refusal);
  Fate fate_ = Nothing;
  const Scope unsure_ = Purse::Doubt.On(0, [this] { Detail.Hurry(); });
};

// Its screens.
void ShowGuildHome();
void ShowWaysIntoGuild();

}  // namespace game
