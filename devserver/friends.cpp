// Friends, requests and who could become one. The city's singers are there from the start: they come online and leave,
// and answer what they are asked. Players of other windows are found, too.

#include <algorithm>

#include "devserver/friends.h"
#include "devserver/guild.h"
#include "devserver/home_socket.h"
#include "devserver/ladder.h"
#include "devserver/listener.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/plays.h"
#include "devserver/rooms.h"
#include "devserver/season.h"
#include "platform/data/letters.h"

namespace game::devserver {
namespace {

constexpr size_t kMost = 50, kMostMet = 10;
constexpr int64_t kThinks = 3000;   // ms, before a singer accepts
constexpr int64_t kStays = 40'000;  // ms, until a singer comes, begins to play or leaves
constexpr int kMyListFull = 47, kTheirListFull = 48;
constexpr int kFull = 1, kChanges = 2;  // types of a list
enum Answer { Accept = 1, Reject };
enum Refer { Battle = 1, SearchID = 4, SearchName };

struct Singer {
  const char* name;
  Ranks rank;
  bool full = false;  // has more friends than he can count
};
constexpr Singer kSingers[] = {
    {"Oto Fields", Ranks::Gold},      {"Mira", Ranks::Platinum}, {"Volt Kestrel", Ranks::Diamond},
    {"Odda Horn", Ranks::Silver},     {"Gelo", Ranks::Gold},     {"Halla Beam", Ranks::Master},
    {"The Lull", Ranks::Legend, true}};
std::string IdOf(const Singer& singer) { return std::string("bot-") + singer.name; }

struct Friends {
  static constexpr const char* kKept = "friends";
  std::map<std::string, int64_t> since{{"bot-Oto Fields", 0}, {"bot-Mira", 0}};  // by player id
  std::map<std::string, int> requests{{"bot-Odda Horn", Battle}};  // who waits for an answer, and from where
  std::map<std::string, int64_t> asked;                            // who was asked
  int64_t newest = 1;                                              // when the latest request came
  std::vector<std::string> met;                                    // in battles, the latest first
  void Json(JsonFields& f) { f("since", since)("requests", requests)("asked", asked)("newest", newest)("met", met); }
};

bool IsBot(const std::string& id) { return id.starts_with("bot-"); }

const Singer* SingerOf(const std::string& id) {
  const Singer* singer = std::ranges::find(kSingers, id, IdOf);
  return singer == std::end(kSingers) ? nullptr : singer;
}

// Singers come and go, each by a clock of his own. Whoever sits in a player's room stays there.
GameState StateOf(const Request& request, const std::string& id) {
  if (!id.starts_with("bot-")) {
    if (!IsHere(*request.server, id)) return GameState::Offline;
    return IsBusy(*request.server, id) ? GameState::Playing : GameState::Idle;
  }
  if (request.Common<Rooms>().WithBot(id)) return GameState::Playing;
  constexpr GameState kDay[] = {GameState::Idle, GameState::Playing, GameState::Idle, GameState::Offline};
  return kDay[(static_cast<size_t>(request.Now() / kStays) + std::hash<std::string>()(id)) % std::size(kDay)];
}

// An entry of requests, of people met, and of what a search found.
Json Entry(const Request& request, const std::string& id, int refer) {
  return Json::Object{{"player", platform::WriteJson(CardOf(request, id))},
                      {"refer", refer},
                      {"state", request.Mine<Friends>().asked.contains(id) ? 1 : 0}};
}

void Befriend(const Request& request, const std::string& id) {
  Friends& mine = request.Mine<Friends>();
  mine.requests.erase(id);
  mine.asked.erase(id);
  mine.since[id] = request.Now();
}

// The singers who have had time to think accept.
void HearSingers(const Request& request) {
  for (const auto& [id, since] : std::map(request.Mine<Friends>().asked)) {
    if (!IsBot(id) || request.Now() < since + kThinks) continue;
    Befriend(request, id);
    Say(*request.server, PlayerId(request.account), FriendApplyPass, Json::Object{{"player_id", id}});
  }
}

// Both become friends, and who asked is told.
void Pass(const Request& by, const std::string& asker) {
  Befriend(by, asker);
  if (const auto other = PlayerOf(*by.server, asker)) Befriend(*other, PlayerId(by.account));
  Say(*by.server, asker, FriendApplyPass, Json::Object{{"player_id", PlayerId(by.account)}});
}

const Route list("GET", "/korvandel/friend/list", [](const Request& request) {
  HearSingers(request);
  const Friends& mine = request.Mine<Friends>();
  Json friends = Json::Array{}, idle = Json::Array{}, playing = Json::Array{}, recent = Json::Array{};
  std::string members;
  for (const auto& [id, since] : mine.since) {
    const auto card = CardOf(request, id);
    if (!card) continue;
    members += id + ";";
    friends.Add(platform::WriteJson(card));
    if (card->GameState == GameState::Idle) idle.Add(id);
    if (card->GameState == GameState::Playing) playing.Add(id);
  }
  for (const std::string& id : mine.met) members += id + ";";
  const std::string tag = std::to_string(std::hash<std::string>()(members));
  Json reply = Json::Object{{"vtag", tag}, {"pending_count", mine.requests.size()}};
  if (request.Query("vtag") == tag)
    return Ok(reply.Set("type", kChanges).Set("game_states", Json::Object{{"1", idle}, {"2", playing}}));
  for (const std::string& id : mine.met)
    if (!mine.since.contains(id) && !mine.requests.contains(id) && CardOf(request, id))
      recent.Add(Entry(request, id, Battle));
  return Ok(reply.Set("type", kFull).Set("friends", friends).Set("recent_players", recent));
});

// Whom his room has brought together with him.
const PlayListener sang([](const Request& request, const CountedPlay& play, Json&) {
  const Room* room = play.mode == kVersus ? request.Common<Rooms>().Of(request.account) : nullptr;
  if (!room) return;
  for (const Seat& seat : room->seats)
    if (seat.Id() != PlayerId(request.account)) Meet(request, seat.Id());
});

const Route pending("GET", "/korvandel/friend/pending", [](const Request& request) {
  Json items = Json::Array{};
  for (const auto& [id, refer] : request.Mine<Friends>().requests) items.Add(Entry(request, id, refer));
  return Ok(Json::Object{{"items", items}});
});

const Route search("GET", "/korvandel/friend/search", [](const Request& request) {
  const std::string wanted = LowerCase(request.Query("query"));
  std::vector<std::string> ids = PlayerIds(*request.server);
  for (const Singer& singer : kSingers) ids.push_back(IdOf(singer));
  Json items = Json::Array{};
  for (const std::string& id : ids) {
    if (wanted.empty() || id == PlayerId(request.account)) continue;
    const bool named = LowerCase(CardOf(request, id)->User->ScreenName).find(wanted) != std::string::npos;
    if (named || LowerCase(id) == wanted) items.Add(Entry(request, id, named ? SearchName : SearchID));
  }
  return Ok(Json::Object{{"items", items}});
});

const Order apply("/korvandel/friend/apply", [](const Request& request) {
  Friends& mine = request.Mine<Friends>();
  const std::string id = request.body["player_id"].String(), me = PlayerId(request.account);
  const Singer* singer = SingerOf(id);
  const auto other = PlayerOf(*request.server, id);
  if ((!IsBot(id) && !other) || id == me) return Refuse(6, "There is no such player.");
  if (mine.since.size() >= kMost) return Refuse(kMyListFull, "Your list of friends is full.");
  if ((singer && singer->full) || (other && other->Mine<Friends>().since.size() >= kMost))
    return Refuse(kTheirListFull, "This list of friends is full.");
  if (mine.since.contains(id)) return Ok();
  if (mine.requests.contains(id)) {
    Pass(request, id);
    return Ok();
  }
  mine.asked[id] = request.Now();
  if (other) {
    const int refer = static_cast<int>(request.body["refer"].Int());
    other->Mine<Friends>().requests[me] = refer;
    other->Mine<Friends>().newest = request.Now();
    Json entry = Entry(*other, me, refer);
    Say(*request.server, id, FriendApply, Json::Object{{"friend_request", entry.Set("extra", request.body["extra"])}});
  } else {
    const Request who{.account = request.account, .server = request.server};
    request.server->Live().After(kThinks / 1000.0, [who] { HearSingers(who); });
  }
  return Ok();
});

const Order process("/korvandel/friend/process", [](const Request& request) {
  Friends& mine = request.Mine<Friends>();
  const bool accept = request.body["reply"].Int() == Accept;
  for (const Json& id : request.body["player_ids"].Items()) {
    if (!mine.requests.contains(id.String())) continue;
    if (accept && mine.since.size() >= kMost) return Refuse(kMyListFull, "Your list of friends is full.");
    if (accept) {
      Pass(request, id.String());
      continue;
    }
    mine.requests.erase(id.String());
    if (const auto other = PlayerOf(*request.server, id.String()))
      other->Mine<Friends>().asked.erase(PlayerId(request.account));
  }
  return Ok();
});

const Order remove("/korvandel/friend/remove", [](const Request& request) {
  const std::string id = request.body["player_id"].String();
  if (request.Mine<Friends>().since.erase(id) == 0) return Refuse(6, "This is none of your friends.");
  if (const auto other = PlayerOf(*request.server, id)) other->Mine<Friends>().since.erase(PlayerId(request.account));
  return Ok();
});

// When the latest request came, for the marks of the menus.
const Messages hints("/ws/home", RequestAppHint, [](Socket& socket, const Json&) {
  const Friends& mine = socket.opened.Mine<Friends>();
  if (!mine.requests.empty())
    socket.Send(Json::Object{{"type", static_cast<int>(AppHint)},
                             {"payload", Json::Object{{"pending_friend_ts", mine.newest}}}});
});

}  // namespace

void Meet(const Request& request, const std::string& id) {
  auto& met = request.Mine<Friends>().met;
  std::erase(met, id);
  met.insert(met.begin(), id);
  if (met.size() > kMostMet) met.pop_back();
}

Relation RelationTo(const Request& request, const std::string& id) {
  return request.Mine<Friends>().since.contains(id) ? Relation::Friend : Relation::NoRelation;
}

std::optional<PlayerInfoModel> CardOf(const Request& request, const std::string& id) {
  PlayerInfoModel card;
  if (const Singer* singer = SingerOf(id)) {
    card.User = platform::FromJson<UserModel>(BotUser(request, singer->name));
    card.RankInfo = VSRankModel{.Rank = static_cast<int>(singer->rank), .Level = 1, .Star = 1};
  } else if (id.starts_with("bot-")) {
    card.User = platform::FromJson<UserModel>(BotUser(request, id.substr(4)));
    card.RankInfo = AtHeight(static_cast<int>(std::hash<std::string>()(id) % 40));
  } else if (const auto other = PlayerOf(*request.server, id)) {
    card.User = platform::FromJson<UserModel>(UserOf(*other));
    card.RankInfo = RankOf(*other);
  } else return std::nullopt;
  card.Guild = GuildOf(request, id);
  card.GameState = StateOf(request, id);
  card.Relation = RelationTo(request, id);
  if (card.Relation == Relation::Friend) card.InteractTs = request.Mine<Friends>().since[id];
  const auto player = PlayerOf(*request.server, id);
  card.ActiveTs = player ? player->Mine<LastSeen>().at : request.Now() / kStays * kStays;
  return card;
}

}  // namespace game::devserver
