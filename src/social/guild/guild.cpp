#include "social/guild/guild.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/red_dot.h"
#include "online/room.h"
#include "shell/boot.h"
#include "shell/places.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr int kFirstSeason = 15;
constexpr const char* kDot = "versus/guild";

const PlayerPrefNormalString known{"Pref.Guild.last.id", ""};  // by it the server knows which one was lost
const PlayerPrefNormalInt told{"Pref.Guild.last.start.popup.type", 0};
const PlayerPrefNormalLong seen_applications{"Pref.Guild.last.apply.viewed", 0};  // ms, server time
const PlayerPrefNormalLong seen_invitations{"Pref.Guild.last.invite.viewed", 0};

std::string OwnPlayer() { return UserProfileManager::Instance().GetCurrentPlayerID().value_or(""); }

const BeginsWithPlayer<Guild> kBegins;

// Rooms, the better ones first. Members without one come last.
int PlaceOf(const std::optional<MemberRoom>& room) {
  if (!room) return -1;
  constexpr AppLocation kOrder[] = {AppLocation::VSPrivateRoom, AppLocation::TeamVS, AppLocation::VSBossFight,
                                    AppLocation::VSWorldBoss, AppLocation::GuildGodSlaying};
  return static_cast<int>(std::ranges::find(kOrder, room->mode) - kOrder);
}

auto HeightOf(const PlayerInfoModel& player) {
  const VSRankModel rank = player.RankInfo.value_or(VSRankModel());
  return std::tuple(rank.Rank, -rank.Level, rank.Star);
}

// The online ones from the lowest rank up: whom a hand helps most. The others by when they were here.
bool Before(const PlayerInfoModel& one, const PlayerInfoModel& other) {
  if (one.GameState == GameState::Offline) return one.ActiveTs.value_or(0) > other.ActiveTs.value_or(0);
  return HeightOf(one) < HeightOf(other);
}

template <class KeyOf>
Members Sorted(const GuildDetail& guild, KeyOf key) {
  Members members;
  for (const GuildMember& member : guild.Full) members.push_back(&member);
  std::ranges::stable_sort(members, [&](const GuildMember* one, const GuildMember* other) {
    if (key(*one) != key(*other)) return key(*one) > key(*other);
    return Before(one->player, other->player);
  });
  return members;
}

}  // namespace

void GuildInfo::Json(JsonFields& f) {
  f("guild_id", id)("guild_name", name)("level", level)("max_player_count", most)("current_player_count", members);
  f("leader", leader)("eligibility", rule);
}

void MemberRoom::Json(JsonFields& f) {
  f("app_location", mode)("max_players", seats)("current_players", taken)("token", token)("faction", side);
}

void GuildMember::Apply(const Change& change) {
  room = change.room;
  player.GameState = change.state;
  player.ActiveTs = change.seen;
}

const GuildMember* GuildDetail::Find(const std::string& player) const {
  const auto found = std::ranges::find(Full, player, &GuildMember::Key);
  return found == Full.end() ? nullptr : &*found;
}

void GuildDetail::Json(JsonFields& f) {
  Listing::Json(f);
  f("info", info)("desc", description)("exp", points)("max_exp", next_level)("vice_leader_count", vice_leaders);
  f("pending_count", applicants)("invited_player_ids", invited)("game_modes", modes);
}

Members RoomsFirst(const GuildDetail& guild) {
  return Sorted(guild, [](const GuildMember& member) {
    return std::tuple(member.room && member.room->Full(), PlaceOf(member.room), member.player.GameState);
  });
}

Members FreeFirst(const GuildDetail& guild) {
  Members members = Sorted(guild, [](const GuildMember& member) {
    return std::tuple(member.player.GameState == GameState::Idle, member.player.GameState);
  });
  std::erase_if(members, [own = OwnPlayer()](const GuildMember* member) { return member->Key() == own; });
  return members;
}

// --- whether he is in one ---

struct Guild::Intro {  // GET /korvandel/guild/intro
  struct Waiting {
    Event type{};
    int64_t ts = 0;  // of the newest one
    int count = 0;
    void Json(JsonFields& f) { f("type", type)("ts", ts)("count", count); }
  };
  std::optional<GuildPlayerIntroModel> guild;
  Fate status{};
  std::vector<Waiting> events;
  void Json(JsonFields& f) { f("guild", guild)("status", status)("events", events); }
};

Guild::Guild() : Detail(std::string(kPath) + "detail", OwnId) {
  Detail.Now.Subscribe(this, [this](const GuildDetail& now) { Follow(now); });
  Detail.explain = [this](std::exception_ptr refusal) { ExplainRefusal(refusal); };
  Load();
  Seasons::Fetched.Subscribe(this, [this] { Load(); });  // others may have changed it meanwhile
  // Whoever comes back from such a game finds the guild open.
  Rooms::Instance().Entered.Subscribe(this, [this](const GameStartInfo& game) {
    const bool own_way_back = game.mode == AppLocation::VSPrivateRoom || game.mode == AppLocation::VSBossFight;
    Sang = !game.asks["guild_id"].IsNull() && !own_way_back;
  });
}

Task<> Guild::Load() {
  if (!Open()) co_return;
  try {
    const auto reply = co_await Purse::Steady([] {  // whoever founds or joins one opens it himself
      return ExceptionHelper::FilterHTTPServerException(
          NetworkHelper::SimpleGetRequestAsync<Intro>(std::string(kPath) + "intro", {{"guild_id", known.Get()}}));
    });
    if (reply) Take(*reply);
  } catch (const std::exception&) {}  // the next look at it asks again
}

bool Guild::Open() { return AppState::SeasonID() >= kFirstSeason; }
bool Guild::HasRules() { return AppState::SeasonID() > kFirstSeason; }
std::string Guild::Id() { return AppState::Guild.Get() ? AppState::Guild.Get()->GuildID : ""; }
GuildDuty Guild::Duty() { return AppState::Guild.Get() ? AppState::Guild.Get()->GuildDuty : GuildDuty::None; }
Params Guild::OwnId() { return {{"guild_id", Id()}}; }

void Guild::Take(const Intro& intro) {
  const bool member = intro.status == Nothing && intro.guild && !intro.guild->GuildID.empty();
  if (intro.status != Nothing && intro.status != told) fate_ = intro.status;
  if (member || fate_ == Nothing) Join(member ? intro.guild : std::nullopt);
  else AppState::Guild = nullptr;  // the stored id stays until he knows: the next start may be the one that tells him
  int waiting = 0;
  for (const Intro::Waiting& event : intro.events) {
    if (event.type == Invitation && !member) waiting = event.count;
    if (event.type == Application && member && event.ts > seen_applications) waiting = std::max(event.count, 1);
  }
  RedDots::Instance().Set(kDot, waiting);
}

void Guild::Join(std::optional<GuildPlayerIntroModel> guild) {
  known = guild ? guild->GuildID : "";
  if (guild) told = Nothing;
  AppState::Guild = guild ? std::make_shared<const GuildPlayerIntroModel>(std::move(*guild)) : nullptr;
}

// Whoever isn't among the members any more is outside. The stored id stays: by it he is told why.
void Guild::Follow(const GuildDetail& now) {
  if (now.Full.empty()) return;
  const GuildMember* own = now.Find(OwnPlayer());
  if (!own || !own->player.Guild) {
    AppState::Guild = nullptr;
    return;
  }
  GuildPlayerIntroModel mine = *own->player.Guild;
  mine.GuildName = now.info.name;
  const auto before = AppState::Guild.Get();
  if (!before || before->GuildName != mine.GuildName || before->GuildDuty != mine.GuildDuty) Join(std::move(mine));
}

Task<> Guild::Show() {
  const auto intro = co_await Ask<Intro>("intro", {{"guild_id", known.Get()}});
  if (!intro) co_return;
  Take(*intro);
  co_await TellFate();
  if (AppState::Guild.Get()) ShowGuildHome();
  else ShowWaysIntoGuild();
}

Task<> Guild::TellFate() {
  const Fate fate = std::exchange(fate_, Nothing);
  if (fate == Nothing) co_return;
  const char* text =
      fate == Removed ? TextKey("vs_clan_popup_removed_from_clan") : TextKey("vs_clan_popup_clan_disbanded");
  auto* alert = DialogTool::CreateAlertDialog({.message = I18N::Text(text)});
  alert->ShowWithOKSE();
  co_await alert->WaitForDismiss();
  fate_ = Nothing;                       // the server may have said it again meanwhile
  if (AppState::Guild.Get()) co_return;  // he has another one by now
  Join({});
  told = fate;
}

// Whoever was removed while he looked at the guild hears that, not that he isn't in it. Who has left it himself knows.
Task<> Guild::ExplainRefusal(std::exception_ptr refusal) {
  co_await Load();
  if (AppState::Guild.Get()) ExceptionHelper::HandleServerException(refusal);
  else co_await TellFate();
}

void Guild::Seen(Event what, int left) {
  (what == Application ? seen_applications : seen_invitations) = AppState::ServerTime();
  RedDots::Instance().Set(kDot, what == Invitation ? left : 0);
}

Task<std::optional<Receipt>> Guild::Do(const char* what, Json body, int price) {
  return Purse::Instance().Post(
      {.path = std::string(kPath) + what, .body = std::move(body), .price = {PType::Diamond, price}});
}

// --- its door ---

namespace {

const AddOn kButton(AddOn::Versus, 6, [](Object row) {
  const Button button(MakeLayout("GuildButton", row));
  button.SetTask([] { return Guild::Instance().Show(); });
  const auto show = [=] { button.SetActive(Guild::Open()); };
  show();
  Seasons::Fetched.Subscribe(button.part(), show);
});

const Popup kReturn(Popup::Versus, -1,
                    {.due = [] { return Guild::Instance().Sang; },
                     .show = []() -> Task<bool> {
                       Guild::Instance().Sang = false;
                       co_await Guild::Instance().Show();
                       co_return true;
                     }});

}  // namespace
}  // namespace game
