// Guilds. Six are there from the start; their members come online, sing and leave, and their leaders answer who applies.

#include "devserver/guild.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/friends.h"
#include "devserver/home_socket.h"
#include "devserver/ladder.h"
#include "devserver/listener.h"
#include "devserver/messages.h"
#include "devserver/names.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/plays.h"
#include "devserver/rooms.h"
#include "devserver/season.h"
#include "devserver/summon.h"
#include "platform/data/letters.h"
#include "platform/draw/unicode.h"

namespace game::devserver {
namespace {

constexpr int kPrice = 1000;  // diamonds, of a name
constexpr size_t kLongestName = 10, kLongestWords = 120;
constexpr double kThinks = 4;                // s, until a leader or an invited singer answers
constexpr int64_t kApplies = 3 * 60 * 1000;  // ms between two singers who would like to join a player's guild
constexpr int kExpOfAPlay = 1, kExpOfAWin = 3;
constexpr int kSongsUntilInvited = 5;
constexpr int kFull = 43;  // code

struct Level {
  int exp, members, vice_leaders;
};
constexpr Level kLevels[] = {{0, 10, 1}, {60, 15, 1}, {200, 20, 2}, {500, 25, 2}, {1200, 30, 3}};

enum Permission { NeedsApproval, Free };
enum Relation { Unapplied, Applied, Member };
enum Answer { Accept = 1, Reject };
enum Fate { None, Removed, Disbanded };

struct Guild {
  std::string name, words;
  int permission = NeedsApproval, min_rank = static_cast<int>(Ranks::Bronze), exp = 0;
  std::map<std::string, int> members;         // their duties, by player id
  std::map<std::string, int64_t> applicants;  // since when
  std::map<std::string, int64_t> invited;
  int64_t founded = 0;  // by a player; 0: always there
  void Json(JsonFields& f) {
    f("name", name)("words", words)("permission", permission)("min_rank", min_rank)("exp", exp);
    f("members", members)("applicants", applicants)("invited", invited)("founded", founded);
  }
  GuildDuty DutyOf(const std::string& player) const {
    const auto member = members.find(player);
    return member == members.end() ? GuildDuty::None : GuildDuty(member->second);
  }
  const std::string& Leader() const {
    return std::ranges::find_if(members, [](const auto& m) { return GuildDuty(m.second) == GuildDuty::Leader; })->first;
  }
  const Level& At() const {
    return *(std::ranges::find_if(kLevels, [&](const Level& l) { return l.exp > exp; }) - 1);
  }
};

Guild Old(const char* name, const char* words, Permission permission, Ranks rank, int exp,
          std::initializer_list<const char*> members) {
  Guild guild{.name = name, .words = words, .permission = permission, .min_rank = static_cast<int>(rank), .exp = exp};
  for (const char* member : members)
    guild.members[std::string("bot-") + member] =
        static_cast<int>(guild.members.empty() ? GuildDuty::Leader : GuildDuty());
  return guild;
}

struct Guilds {
  static constexpr const char* kKept = "guilds";
  std::map<std::string, Guild> all{
      {"quay_lights", Old("Quay Lights", "One lamp each. That is all we ask.", Free, Ranks::Bronze, 80,
                          {"Oto Fields", "Juno", "Marek", "Ayumi", "Mira"})},
      {"night_kitchen", Old("Night Kitchen", "There is soup after every song.", Free, Ranks::Bronze, 240,
                            {"Midnight Cook", "Tobias", "Nia", "Oskar"})},
      {"loud_enough",
       Old("Loud Enough", "Say that again?", NeedsApproval, Ranks::Bronze, 30, {"Odda Horn", "Leila", "Ravi"})},
      {"one_flash", Old("One Flash", "We are on time.", NeedsApproval, Ranks::Silver, 600, {"Halla Beam", "Ines"})},
      {"cold_cones", Old("Cold Cones", "Ten of us, and none melts.", Free, Ranks::Bronze, 10,
                         {"Gelo", "Kofi", "Mina", "Pavel", "Zoe", "Hugo", "Sana", "Emil", "Rosa", "Jin"})},
      {"first_past", Old("First Past", "Catch up first.", Free, Ranks::Diamond, 1300, {"Volt Kestrel"})}};
  int founded = 0;
  std::map<std::string, int> fates;  // of players who don't know yet that they are in no guild any more
  void Json(JsonFields& f) { f("all", all)("founded", founded)("fates", fates); }
};
constexpr const char* kLoners[] = {"Vera", "Noor", "The Lull"};  // look for a guild

std::string Me(const Request& request) { return PlayerId(request.account); }
std::map<std::string, Guild>& All(const Request& request) { return request.Common<Guilds>().all; }

std::pair<const std::string, Guild>* Home(const Request& request, const std::string& player) {
  for (auto& entry : All(request))
    if (entry.second.members.contains(player)) return &entry;
  return nullptr;
}
Guild* Named(const Request& request) {
  const std::string id = request.method == "GET" ? request.Query("guild_id") : request.body["guild_id"].String();
  const auto found = All(request).find(id);
  return found == All(request).end() ? nullptr : &found->second;
}

Json Rule(const Guild& guild) {
  return Json::Object{{"permission_type", guild.permission}, {"min_rank", guild.min_rank}};
}
// Who leads it, as lists show him. It is sent with every poll.
Json LeaderOf(const Request& request, const Guild& guild) {
  const Json card = platform::WriteJson(CardOf(request, guild.Leader())), &rank = card["rank_info"];
  Json user = Json::Object{}, brief = Json::Object{};
  for (const char* name : {"player_id", "screen_name", "avatar"}) user.Set(name, card["user"][name]);
  if (user["avatar"].IsNull()) user.Set("avatar", card.Path("user.bf.icon"));  // his singer's face
  for (const char* name : {"rank", "level", "star"}) brief.Set(name, rank[name]);
  return Json::Object{{"user", user}, {"rank_info", brief}};
}
Json Info(const Request& request, const std::string& id, const Guild& guild) {
  return Json::Object{{"guild_id", id},
                      {"guild_name", guild.name},
                      {"level", LevelOfGuild(request, id)},
                      {"max_player_count", guild.At().members},
                      {"current_player_count", guild.members.size()},
                      {"leader", LeaderOf(request, guild)},
                      {"eligibility", Rule(guild)}};
}

bool IsTaken(const Request& request, const std::string& name) {
  return std::ranges::any_of(All(request), [&](const auto& entry) { return entry.second.name == name; });
}
Reply NameTaken() { return Refuse(50, "There is already a guild with this name."); }

bool IsFull(const Guild& guild) { return guild.members.size() >= static_cast<size_t>(guild.At().members); }

void Join(const Request& request, const std::string& id, const std::string& player) {
  for (auto& [other, guild] : All(request)) {
    guild.applicants.erase(player);
    guild.invited.erase(player);
  }
  All(request)[id].members[player] = 0;
  request.Common<Guilds>().fates.erase(player);
}
void TellOfApproval(const Request& request, const std::string& player) {
  if (const auto reader = PlayerOf(*request.server, player))
    Say(*request.server, player, GuildApplyApprovedNotification,
        Json::Object{{"player", platform::WriteJson(CardOf(*reader, player))}});
}

// --- outside ---

const Route intro("GET", "/korvandel/guild/intro", [](const Request& request) {
  const auto* home = Home(request, Me(request));
  Json events = Json::Array{}, reply = Json::Object{};
  const auto add = [&](int type, const std::vector<int64_t>& since) {
    if (!since.empty())
      events.Add(Json::Object{{"type", type}, {"ts", std::ranges::max(since)}, {"count", since.size()}});
  };
  std::vector<int64_t> applications, invitations;
  if (home)
    for (const auto& [player, since] : home->second.applicants) applications.push_back(since);
  else
    for (const auto& [id, guild] : All(request))
      if (const auto mine = guild.invited.find(Me(request)); mine != guild.invited.end())
        invitations.push_back(mine->second);
  add(1, applications);
  add(2, invitations);
  if (home)
    reply.Set("guild", platform::WriteJson(GuildOf(request, Me(request)))).Set("description", home->second.words);
  const auto& fates = request.Common<Guilds>().fates;
  const auto fate = fates.find(Me(request));
  const bool knew = !request.Query("guild_id").empty();
  return Ok(reply.Set("status", knew && fate != fates.end() ? fate->second : None).Set("events", events));
});

Json List(const Request& request, const std::function<bool(const Guild&)>& wanted) {
  Json guilds = Json::Array{};
  for (const auto& [id, guild] : All(request)) {
    if (!wanted(guild)) continue;
    const Relation relation = guild.members.contains(Me(request))      ? Member
                              : guild.applicants.contains(Me(request)) ? Applied
                                                                       : Unapplied;
    guilds.Add(Json::Object{{"info", Info(request, id, guild)}, {"relation", static_cast<int>(relation)}});
  }
  return Json::Object{{"guilds", guilds}};
}
const Route recommend("GET", "/korvandel/guild/recommend",
                      [](const Request& request) { return Ok(List(request, [](const Guild&) { return true; })); });
const Route search("GET", "/korvandel/guild/search", [](const Request& request) {
  const std::string query = LowerCase(request.Query("query"));
  return Ok(List(request, [&](const Guild& guild) { return LowerCase(guild.name).find(query) != std::string::npos; }));
});

const Order create("/korvandel/guild/create", [](const Request& request) {
  const std::string name = request.body["name"].String();
  if (Home(request, Me(request))) return Refuse(6, "You are in a guild already.");
  if (FlawOf(name, kLongestName) != NameFlaw::None) return Refuse(50, "A guild needs a name of 2 to 10 letters.");
  if (IsTaken(request, name)) return NameTaken();
  if (request.body["diamonds"] != Json(kPrice) || !Pay(request, PType::Diamond, kPrice)) return TooPoor();
  const std::string id = "guild" + std::to_string(++request.Common<Guilds>().founded);
  const Json& rule = request.body["eligibility"];
  All(request)[id] = {.name = name,
                      .permission = static_cast<int>(rule["permission_type"].Int()),
                      .min_rank = static_cast<int>(rule["min_rank"].Int(static_cast<int>(Ranks::Bronze))),
                      .founded = request.Now()};
  Join(request, id, Me(request));
  All(request)[id].members[Me(request)] = static_cast<int>(GuildDuty::Leader);
  return Ok(Json::Object{{"guild_id", id}, {"cost", kPrice}});
});

// The leader of an old guild thinks first; he takes whoever has climbed high enough.
const Order apply("/korvandel/guild/apply", [](const Request& request) {
  Guild* guild = Named(request);
  const std::string id = request.body["guild_id"].String(), me = Me(request);
  if (!guild) return Refuse(6, "There is no such guild.");
  if (Home(request, me)) return Refuse(6, "You are in a guild already.");
  if (IsFull(*guild)) return Refuse(kFull, "This guild is full.");
  if (RankOf(request).Rank < guild->min_rank) return Refuse(50, "Your rank is too low for this guild.");
  if (guild->permission == Free) {
    Join(request, id, me);
    return Ok();
  }
  guild->applicants[me] = request.Now();
  if (guild->founded == 0)
    request.server->Live().After(kThinks, [request, id, me] {
      const auto found = All(request).find(id);
      if (found == All(request).end() || !found->second.applicants.contains(me)) return;
      Join(request, id, me);
      TellOfApproval(request, me);
    });
  return Ok();
});

Json Invitations(const Request& request) {
  Json items = Json::Array{};
  for (const auto& [id, guild] : All(request))
    if (const auto mine = guild.invited.find(Me(request)); mine != guild.invited.end())
      items.Add(Json::Object{{"guild", Info(request, id, guild)},
                             {"player", platform::WriteJson(CardOf(request, guild.Leader()))},
                             {"ts", mine->second}});
  return Json::Object{{"items", items}};
}
const Route invitations("GET", "/korvandel/guild/invite/pending",
                        [](const Request& request) { return Ok(Invitations(request)); });
const Order answer_invitation("/korvandel/guild/invite/process", [](const Request& request) {
  for (const Json& target : request.body["target"].Items()) {
    const std::string id = target["guild_id"].String();
    const auto found = All(request).find(id);
    if (found == All(request).end() || found->second.invited.erase(Me(request)) == 0) continue;
    if (request.body["reply"].Int() != Accept || Home(request, Me(request))) continue;
    if (IsFull(found->second)) return Refuse(kFull, "This guild is full.");
    Join(request, id, Me(request));
  }
  return Ok(Invitations(request));
});

void Invite(const Request& from, const std::string& id, const std::string& player) {
  All(from)[id].invited[player] = from.Now();
  const auto reader = PlayerOf(*from.server, player);
  if (!reader || !Wants(*reader, Annoying::GuildInvite, Me(from))) return;
  const Json items = Invitations(*reader)["items"];
  for (const Json& item : items.Items())
    if (item.Path("guild.guild_id") == Json(id))
      Say(*from.server, player, GuildInviteNotification, Json::Object{{"invitation", item}});
}
const Route provoke("POST", "/control/guild", [](const Request& request) {  // Oto would like to have the player
  Invite(request, "quay_lights", Me(request));
  return Ok();
});

// --- inside ---

// Members of the server's own have rooms, too. Some are full already.
Json StatusOf(const Request& request, const PlayerInfoModel& card) {
  constexpr const char* kKinds[] = {"room", "bossfight", "godslaying"};
  const std::string id = card.PlayerID();
  Rooms& rooms = request.Common<Rooms>();
  const Room* room = rooms.WithBot(id);
  if (const auto player = PlayerOf(*request.server, id)) room = rooms.Of(player->account);
  const bool plays = !room && id.starts_with("bot-") && card.GameState == GameState::Playing;
  const size_t chance = std::hash<std::string>()(id);
  if (plays) room = &rooms.HostedBy(request, id.substr(4), kKinds[chance % std::size(kKinds)]);
  if (!room || room->duel) return {};
  const bool full = plays && chance / 8 % 2 == 0 && room->seats.size() == 1;
  const auto stays = [](const Seat& seat) { return seat.host || !seat.bot; };  // the others make room
  const auto taken = static_cast<size_t>(std::ranges::count_if(room->seats, stays));
  Json status = Json::Object{{"app_location", static_cast<int>(room->kind.app)},
                             {"max_players", room->Seats()},
                             {"current_players", full ? room->Seats() : std::min(taken, room->Seats())},
                             {"token", full || room->playing || room->matched ? "" : room->id}};
  const auto faction = std::ranges::find(room->seats, id, &Seat::Id)->faction;
  return faction ? status.Set("faction", *faction) : status;
}

// From time to time a singer would like to join a guild that a player has founded.
void Attract(const Request& request, Guild& guild) {
  if (guild.founded == 0 || IsFull(guild)) return;
  const int64_t came = std::min<int64_t>((request.Now() - guild.founded) / kApplies, std::ssize(kLoners));
  for (int64_t i = 0; i < came; ++i) {
    const std::string id = std::string("bot-") + kLoners[i];
    if (Home(request, id) || guild.applicants.contains(id)) continue;
    if (guild.permission == Free) guild.members[id] = 0;
    else guild.applicants[id] = request.Now();
  }
}

struct Polled {  // what the player has heard last
  int tag = 0;
  std::string members;
  std::map<std::string, Json> states;
};

const Route detail("GET", "/korvandel/guild/detail", [](const Request& request) {
  constexpr int kWhole = 1, kChanges = 2;
  Guild* guild = Named(request);
  if (!guild || !guild->members.contains(Me(request))) return Refuse(6, "You are not in this guild.");
  Attract(request, *guild);
  Json members = Json::Array{}, invited = Json::Array{};
  Polled now;
  for (const auto& [id, duty] : guild->members) {
    const auto card = CardOf(request, id);
    if (!card) continue;
    now.members += id + std::to_string(duty);
    const Json status = StatusOf(request, *card);
    members.Add(Json::Object{{"player", platform::WriteJson(card)}, {"status", status}});
    now.states[id] = Json::Object{{"status", status},
                                  {"game_state", static_cast<int>(card->GameState)},
                                  {"active_ts", platform::WriteJson(card->ActiveTs)}};
  }
  for (const auto& [id, since] : guild->invited) invited.Add(id);
  const Level& level = guild->At();
  Polled& before = request.Mine<Polled>();
  const bool same = now.members == before.members && request.Query("vtag") == std::to_string(before.tag);
  Json changes = Json::Object{};
  for (const auto& [id, state] : now.states)
    if (before.states[id] != state) changes.Set(id, state);
  now.tag = before.tag + (!same || !changes.Members().empty());  // whoever missed the changes hears all
  before = now;
  Json reply = Json::Object{{"type", same ? kChanges : kWhole},
                            {"vtag", std::to_string(now.tag)},
                            {"info", Info(request, request.Query("guild_id"), *guild)},
                            {"desc", guild->words},
                            {"exp", guild->exp - level.exp},
                            {"max_exp", &level == std::end(kLevels) - 1 ? 0 : (&level)[1].exp - level.exp},
                            {"vice_leader_count", level.vice_leaders},
                            {"pending_count", guild->applicants.size()},
                            {"invited_player_ids", invited},
                            {"game_modes", Json::Object{{"god_slaying", SummonEntry(request)}}}};
  return Ok(reply.Set(same ? "incremental" : "full", same ? changes : members));
});

// What asks for a duty: a leader may do all, his vice-leaders most things.
bool May(const Request& request, const Guild* guild, bool leader_only = false) {
  const GuildDuty duty = guild ? guild->DutyOf(Me(request)) : GuildDuty::None;
  return duty == GuildDuty::Leader || (duty == GuildDuty::ViceLeader && !leader_only);
}
Reply NotAllowed() { return Refuse(50, "Only the guild's leader can do this."); }

Json Applications(const Request& request, const Guild& guild) {
  Json items = Json::Array{};
  for (const auto& [id, since] : guild.applicants)
    items.Add(Json::Object{{"player", platform::WriteJson(CardOf(request, id))}, {"ts", since}});
  return Json::Object{{"items", items}};
}
const Route applications("GET", "/korvandel/guild/apply/pending", [](const Request& request) {
  const Guild* guild = Named(request);
  return May(request, guild) ? Ok(Applications(request, *guild)) : NotAllowed();
});
const Order answer_application("/korvandel/guild/apply/process", [](const Request& request) {
  Guild* guild = Named(request);
  if (!May(request, guild)) return NotAllowed();
  const bool accepts = request.body["reply"].Int() == Accept;
  if (accepts && IsFull(*guild)) return Refuse(kFull, "The guild is full.");
  for (const Json& id : request.body["player_ids"].Items()) {
    if (accepts && IsFull(*guild)) break;  // the others go on asking
    if (guild->applicants.erase(id.String()) == 0 || !accepts || Home(request, id.String())) continue;
    Join(request, request.body["guild_id"].String(), id.String());
    TellOfApproval(request, id.String());
  }
  return Ok(Applications(request, *guild));
});

const Order invite("/korvandel/guild/invite", [](const Request& request) {
  Guild* guild = Named(request);
  const std::string id = request.body["guild_id"].String(), player = request.body["player_id"].String();
  if (!May(request, guild)) return NotAllowed();
  if (IsFull(*guild)) return Refuse(kFull, "The guild is full.");
  if (Home(request, player)) return Refuse(6, "This player has a guild.");
  Invite(request, id, player);
  if (player.starts_with("bot-"))
    request.server->Live().After(kThinks, [request, id, player] {
      const auto found = All(request).find(id);
      if (found != All(request).end() && !IsFull(found->second) && !Home(request, player)) Join(request, id, player);
    });
  return Ok(Applications(request, *guild));
});

const Order designate("/korvandel/guild/member/designate", [](const Request& request) {
  Guild* guild = Named(request);
  const std::string player = request.body["player_id"].String();
  const auto duty = GuildDuty(request.body["guild_duty"].Int());
  if (!May(request, guild, true)) return NotAllowed();
  if (!guild->members.contains(player) || player == Me(request)) return Refuse(6, "This is no other member.");
  const auto vice = std::ranges::count_if(
      guild->members, [](const auto& member) { return GuildDuty(member.second) == GuildDuty::ViceLeader; });
  if (duty == GuildDuty::ViceLeader && vice >= guild->At().vice_leaders) return Refuse(50, "There are enough of them.");
  if (duty == GuildDuty::Leader) guild->members[Me(request)] = 0;
  guild->members[player] = static_cast<int>(duty);
  return Ok();
});

const Order remove("/korvandel/guild/member/remove", [](const Request& request) {
  Guild* guild = Named(request);
  const std::string player = request.body["player_id"].String();
  if (!May(request, guild) || guild->DutyOf(player) >= guild->DutyOf(Me(request))) return NotAllowed();
  if (guild->members.erase(player) == 0) return Refuse(6, "There is no such member.");
  request.Common<Guilds>().fates[player] = Removed;
  return Ok();
});

const Order quit("/korvandel/guild/quit", [](const Request& request) {
  Guild* guild = Named(request);
  if (!guild || !guild->members.contains(Me(request))) return Refuse(6, "You are not in this guild.");
  if (guild->DutyOf(Me(request)) == GuildDuty::Leader) return Refuse(50, "Hand the guild to somebody else first.");
  guild->members.erase(Me(request));
  return Ok();
});

const Order disband("/korvandel/guild/disband", [](const Request& request) {
  Guild* guild = Named(request);
  if (!May(request, guild, true)) return NotAllowed();
  for (const auto& [player, duty] : guild->members)
    if (player != Me(request)) request.Common<Guilds>().fates[player] = Disbanded;
  All(request).erase(request.body["guild_id"].String());
  return Ok();
});

const Order profile("/korvandel/guild/profile", [](const Request& request) {
  enum Edit { Name, Words, Eligibility };
  Guild* guild = Named(request);
  const std::string text = request.body["new_str"].String();
  const int64_t edit = request.body["edit_type"].Int();
  if (!May(request, guild, edit == Name)) return NotAllowed();
  const int price = edit == Name && text != guild->name ? kPrice : 0;  // he may ask again, as the reply was lost
  if (edit == Name && FlawOf(text, kLongestName) != NameFlaw::None)
    return Refuse(50, "A guild needs a name of 2 to 10 letters.");
  if (price > 0 && IsTaken(request, text)) return NameTaken();
  if (!Pay(request, PType::Diamond, price)) return TooPoor();
  if (edit == Name) guild->name = text;
  if (edit == Words) guild->words = platform::CutToUtf16(text, kLongestWords);
  if (edit == Eligibility) {
    guild->permission = static_cast<int>(request.body.Path("eligibility.permission_type").Int());
    guild->min_rank = static_cast<int>(request.body.Path("eligibility.min_rank").Int());
  }
  return Ok(Json::Object{{"cost", price}});
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (auto* home = Home(request, Me(request))) home->second.exp += play.won ? kExpOfAWin : kExpOfAPlay;
  else if (request.Mine<Scores>().plays == kSongsUntilInvited) Invite(request, "quay_lights", Me(request));
});

}  // namespace

int LevelOfGuild(const Request& request, const std::string& guild_id) {
  return static_cast<int>(&All(request).at(guild_id).At() - kLevels) + 1;
}

std::vector<std::string> MatesOf(const Request& request, const std::string& player_id) {
  std::vector<std::string> mates;
  if (const auto* home = Home(request, player_id))
    for (const auto& [id, duty] : home->second.members)
      if (id != player_id) mates.push_back(id);
  return mates;
}

std::optional<GuildPlayerIntroModel> GuildOf(const Request& request, const std::string& player_id) {
  const auto* home = Home(request, player_id);
  if (!home) return std::nullopt;
  return GuildPlayerIntroModel{home->first, home->second.name, home->second.DutyOf(player_id)};
}

}  // namespace game::devserver
