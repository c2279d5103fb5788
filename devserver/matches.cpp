// Ranked matches: the search, the rival's record, and what came of the match. Two who search at the same time meet live.
// Else the rival is a recorded play of another player or of the player's earlier self, or a singer of the server's own.

#include <algorithm>
#include <cmath>

#include "devserver/arena.h"
#include "devserver/belongings.h"
#include "devserver/called_gods.h"
#include "devserver/coins.h"
#include "devserver/friends.h"
#include "devserver/home_socket.h"
#include "devserver/ladder.h"
#include "devserver/people.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/rivals.h"
#include "devserver/rooms.h"
#include "devserver/season.h"
#include "devserver/words.h"
#include "models/report.h"

namespace game::devserver {
namespace {

constexpr int64_t kPause = 1000;    // ms between two searches
constexpr size_t kRecordings = 40;  // kept of each player
constexpr double kMeetsHimself = 0.3;
constexpr double kMeets = 5;                     // s until a search takes a recorded rival
constexpr int kTries = 3;                        // as often, for a line that opens late
constexpr int kPingLimit = 200;                  // ms
constexpr int kTooOften = 37, kNewSeason = 999;  // codes

struct Match {
  std::string id, rival;  // that of the room when it is live; his player id
  PlayType side{};        // the player's
  Performance performance;
  bool live = false, entered = false, settled = true;
  int season = 0;  // its number
  void Json(JsonFields& f) {
    f("id", id)("rival", rival)("side", side)("performance", performance);
    f("live", live)("entered", entered)("settled", settled)("season", season);
  }
};
struct Matches {
  static constexpr const char* kKept = "matches";
  Match last;
  int number = 0, in_a_row = 0;  // won, or below 0 lost
  int64_t asked = 0;
  void Json(JsonFields& f) { f("last", last)("number", number)("in_a_row", in_a_row)("asked", asked); }
};

// The player's own latest plays, one for each song and side.
struct Recordings {
  static constexpr const char* kKept = "recordings";
  std::vector<Performance> last;
  void Json(JsonFields& f) { f("last", last); }
  const Performance* Of(const std::string& sid, HitType role) const {
    const auto found = std::ranges::find_if(last, [&](const auto& own) { return own.sid == sid && own.role == role; });
    return found == last.end() ? nullptr : &*found;
  }
};

std::mt19937& Dice() {
  static std::mt19937 dice{std::random_device{}()};
  return dice;
}
int Roll(int least, int most) { return std::uniform_int_distribution(least, most)(Dice()); }

std::optional<Rival> Recorded(const Request& request, const std::string& sid, HitType role) {
  std::vector<Rival> others;
  for (const std::string& id : PlayerIds(*request.server)) {
    const auto other = PlayerOf(*request.server, id);
    if (other->account == request.account) continue;
    if (const Performance* play = other->Mine<Recordings>().Of(sid, role))
      others.push_back({UserOf(*other), RankOf(*other), *play});
  }
  if (!others.empty()) return others[static_cast<size_t>(Roll(0, static_cast<int>(others.size()) - 1))];
  const Performance* own = request.Mine<Recordings>().Of(sid, role);
  if (!own || !std::bernoulli_distribution(kMeetsHimself)(Dice())) return std::nullopt;
  Json echo = UserOf(request);
  const std::string id = "echo-" + echo["player_id"].String();
  std::string name = InLanguageOf(request, "Echo of _$$_");
  name.replace(name.find("_$$_"), 4, echo["screen_name"].String());
  echo.Set("auid", id).Set("player_id", id).Set("screen_name", name);
  return Rival{echo, RankOf(request), *own};
}

void End(const Request& request, Verdict verdict) {
  Matches& mine = request.Mine<Matches>();
  if (std::exchange(mine.last.settled, true) || mine.last.season != SeasonOf(request).number) return;
  Settle(request, mine.last.id, verdict);
  if (verdict == Verdict::Won) mine.in_a_row = std::max(mine.in_a_row, 0) + 1;
  if (verdict == Verdict::Lost) mine.in_a_row = std::min(mine.in_a_row, 0) - 1;
}

Json AgainstRecord(const Request& request) {
  Matches& mine = request.Mine<Matches>();
  std::string sid;
  do sid = SongFor(RankOf(request).Rank);
  while (sid == mine.last.performance.sid && Songs().size() > 1);
  const PlayType side = mine.number++ % 2 ? PlayType::Boss : PlayType::Bf;
  auto rival = Recorded(request, sid, NotesOf(Other(side)));
  if (!rival) {  // whoever loses again and again meets somebody easier
    const int height = HeightOf(request), row = std::clamp(mine.in_a_row, -3, 3);
    const double skill = std::clamp(SkillAt(height) + 0.1 * row, 0.0, 0.95);
    rival = SingerAt(request, std::max(height + Roll(-2, 3), 0), skill, sid, Other(side));
  }
  mine.last = {.id = std::to_string(request.Now()) + "-" + std::to_string(mine.number),
               .rival = rival->user["player_id"].String(),
               .side = side,
               .performance = rival->performance,
               .settled = false,
               .season = SeasonOf(request).number};

  return Describe(request, mine.last.id, *rival);
}

// --- live ---

// Whoever left, or tells what can't be, has lost. All else is as after any match.
void SettleLive(Room& room) {
  const auto score = [](const Seat& seat) {
    if (seat.bot) return seat.will["score"].Int();
    const Json& play = seat.result;
    const bool sound = play.IsObject() && play["sid"] == seat.stage["sid"] &&
                       AddsUp(ChartOf(play["sid"].String(), PlayType(seat.stage["play_type"].Int())), play);
    return sound ? play["score"].Int() : -1;
  };
  const int64_t scores[] = {score(room.seats[0]), score(room.seats[1])};
  for (const size_t i : {0, 1}) {
    Seat& seat = room.seats[i];
    if (seat.bot) continue;
    const int64_t own = scores[i], his = scores[1 - i];
    if (!seat.summoned_by.empty() && seat.result.IsObject()) AddGifts(room, seat, own > his, seat.result);
    if (seat.who.Mine<Matches>().last.id != room.id) continue;  // a god; or he has gone on, and lost
    const Verdict verdict = own < 0 ? Verdict::Lost : Compare(own, his);
    End(seat.who, verdict);
    if (own < 0) {
      seat.result = Json::Object{{"sid", seat.stage["sid"]}, {"score", 0}};
      continue;
    }
    const Json reply = Count(seat.who, {.round = seat.result["client_id"].String(),
                                        .sid = seat.result["sid"].String(),
                                        .mode = kVersus,
                                        .score = static_cast<int>(own),
                                        .progress = 100,
                                        .won = verdict == Verdict::Won,
                                        .full_combo = seat.result["miss"].Int() == 0,
                                        .report = seat.result});
    for (const auto& [name, value] : reply.Members()) seat.result.Set(name, value);
    seat.result.Set("extra_rewards", reply["rewards"]);
    AddGifts(room, seat, verdict == Verdict::Won, seat.result);
  }
}

Room& WaitingRoom(const Request& request, bool alone) {
  Rooms& rooms = request.Common<Rooms>();
  rooms.Free(request);
  if (!alone)
    for (const auto& [id, room] : rooms.all)
      if (room->ends && !room->playing && room->seats.size() == 1 && room->seats[0].online == Seat::Here) return *room;
  Room& room = rooms.Open(*request.server);
  room.duel = true;
  room.rank = RankOf(request).Rank;
  room.begins = [](Room& there) {
    PayForGod(there.seats[0].who, there.asked["relics"].Int());  // who never sings with him keeps them
    for (const Seat& seat : there.seats) {
      if (seat.bot) continue;
      Match& match = seat.who.Mine<Matches>().last;
      if (match.id == there.id) match.entered = true;
    }
  };
  room.ends = SettleLive;
  return room;
}

// When nobody comes, all who wait are sent back to recorded rivals, once their lines have opened.
void EndWait(Room& room, size_t waiting, int tries) {
  Later(room, kMeets, [=](Room& there) {
    if (there.playing || there.seats.size() != waiting) return;
    const auto opens = [](const Seat& seat) { return !seat.bot && seat.socket.expired() && seat.online == Seat::Here; };
    if (tries > 1 && std::ranges::any_of(there.seats, opens)) return EndWait(there, waiting, tries - 1);
    SendGodsBack(there);
    for (Seat& seat : there.seats)
      if (seat.summoned_by.empty() && !seat.socket.expired())
        there.Tell(seat, TransferToSimulation, seat, Json::Object{{"match", AgainstRecord(seat.who)}});
    there.server.Common().Of<Rooms>().all.erase(there.id);
  });
}

// Where the player waits for somebody else, or meets a god.
Json InRoom(const Request& request, int relics) {
  Room& room = WaitingRoom(request, relics > 0);
  room.Sit(UserOf(request), &request);
  room.asked = Json::Object{{"relics", relics}};
  if (relics > 0) SitGod(room, room.seats[0]);
  EndWait(room, room.seats.size(), kTries);
  request.Mine<Matches>().last = {.id = room.id, .live = true, .settled = false, .season = SeasonOf(request).number};
  const Json socket = SocketInfo(room.server, "?duel=" + room.id);
  return Json::Object{{"type", 1},
                      {"stoken", room.id},
                      {"ws_url", socket["ws_url"]},
                      {"sync_timeout", socket["sync_timeout"]},
                      {"udp_servers", Json::Array{socket["udp_server"]}},
                      {"udp_timeout", kPingLimit}};
}

const Route search("GET", "/korvandel/battle/match/v2", [](const Request& request) {
  Matches& mine = request.Mine<Matches>();
  if (request.Query("season_id") != std::to_string(SeasonOf(request).id))
    return Refuse(kNewSeason, "A new season has begun.");
  if (std::abs(request.Now() - mine.asked) < kPause)  // the clock may have been put back since
    return Refuse(kTooOften, "Wait a moment before you search again.");
  mine.asked = request.Now();
  if (mine.last.entered) End(request, Verdict::Lost);  // whoever leaves a match has lost it
  const int relics = std::atoi(request.Query("relics").c_str());
  const bool calls = relics > 0 && relics <= request.Mine<Belongings>().counts["relic"];
  return Ok(calls || OthersAreHere(request) ? InRoom(request, calls ? relics : 0) : AgainstRecord(request));
});

// A few words of a rival who has a record without any.
void AddEmoticons(const Request& request, const Performance& play, Json& record) {
  Json info = Json::Object{}, sent = Json::Array{};
  const auto say = [&](const char* id, size_t action) {
    if (play.actions.size() <= action) return;
    info.Set(id, platform::WriteJson(Emoticon(request, id)));
    sent.Add(Json::Object{{"ts", play.actions[action].ts_hit_offset + 400}, {"eid", id}});
  };
  const size_t notes = play.actions.size();
  say("hello", 0);
  say(notes % 2 ? "nervous" : "wow", notes / 2);
  say("thanks", notes - 1);
  record.Set("emoticon_info", info).Set("emoticon_send_actions", sent);
}

// Without the envelope of other replies.
const Route records("GET", "/korvandel/battle/process/resource/v2", [](const Request& request) {
  const Match& match = request.Mine<Matches>().last;
  Json processes = Json::Object{};
  if (!match.id.empty() && request.Query("process_ids") == match.id) {
    Json record = platform::WriteJson(match.performance);
    record.Set("miss_expire", 150).Set("miss_events", Json::Array{}).Set("combo_events", Json::Array{});
    AddEmoticons(request, match.performance, record);
    processes.Set(match.id, Json::Object{{"process", record}, {"fever_processes", CoinRecords()}});
  }
  const auto& kept = request.Common<SeatedSingers>().all;
  const std::string ids = request.Query("process_ids") + ",";
  for (size_t from = 0, to; (to = ids.find(',', from)) != std::string::npos; from = to + 1)
    if (const auto found = kept.find(ids.substr(from, to - from)); found != kept.end())
      processes.Set(found->first,
                    Json::Object{{"process", platform::WriteJson(found->second)}, {"fever_processes", CoinRecords()}});
  if (!request.Query("season_id").empty() && processes.Members().empty())  // of a match that has ended
    processes.Set(request.Query("process_ids"),
                  Json::Object{{"process", Json::Object{{"role", 0}, {"actions", Json()}, {"err_code", 40}}}});
  return Reply{.body = Json(Json::Object{{"processes", processes}}).Text()};
});

bool IsAbout(const Request& request, const Match& match) {
  return !match.id.empty() && request.body[match.live ? "room_id" : "match_id"] == Json(match.id);
}

const Route action("POST", "/korvandel/battle/match/action", [](const Request& request) {
  enum Action { Cancel = 1, Enter, InvalidEnd };
  if (const std::string ticket = request.body["ticket_id"].String(); !ticket.empty()) LeaveArena(request, ticket);
  Match& match = request.Mine<Matches>().last;
  const int64_t type = request.body["action_type"].Int();
  Room* room = type == Cancel ? request.Common<Rooms>().Of(request.account) : nullptr;
  if (room && room->id == match.id && room->playing && !room->start)  // who was found just then need not wait
    room->Leave(request.account, PlayerExit);
  if (!IsAbout(request, match)) return Ok();
  if (type == Enter && match.settled) return Refuse(6, "This match is over.");
  if (type == Enter) match.entered |= !match.live;                  // a live one counts from its start on
  else if (type == Cancel || !match.entered) match.settled = true;  // he hasn't seen his rival yet
  else if (type == InvalidEnd) End(request, Verdict::Lost);
  return Ok();
});

// A match that can't be loaded is nobody's fault.
const Route error("POST", "/korvandel/battle/match/error", [](const Request& request) {
  Match& match = request.Mine<Matches>().last;
  if (IsAbout(request, match)) match.settled = true;
  return Ok();
});

bool MarkIsRight(const Request& request) {
  const Json& play = request.body;
  return request.Query("rjm") == ReportMark(play["score"].Int(), request.Query("unique_device_id"), request.account,
                                            play["client_id"].String(), play["sid"].String());
}

// What a battle tells in its own way.
Reply Told(const Request& request, const Reported& play) {
  Json reply = play.reply, likes = Json::Array{};
  const std::string rival = request.Mine<Matches>().last.rival, me = PlayerId(request.account);
  if (reply["result"].Int() == 1) likes.Add(Json::Object{{"delay", 2500}, {"from", rival}, {"to", me}});
  return Ok(reply.Set("extra_rewards", reply["rewards"])
                .Set("likes", likes)
                .Set("fever_hit",
                     CoinRoundOf(request, request.body["score"].Int(), request.body["battle"]["rival_score"].Int())));
}

const Route report("POST", "/korvandel/battle/report", [](const Request& request) {
  const Json& play = request.body;
  const std::string sid = play["sid"].String(), round = play["client_id"].String();
  if (!MarkIsRight(request) || round.empty()) return Refuse(50, "The report is not sound.");
  if (const Reported* known = FindPlay(request, round, sid)) return Told(request, *known);
  const Match& match = request.Mine<Matches>().last;
  if (play["battle"]["match_id"] != Json(match.id) || sid != match.performance.sid)
    return Refuse(6, "There is no such match.");
  const Timeline chart = ChartOf(sid, match.side);
  if (!AddsUp(chart, play)) return Refuse(50, "The score doesn't add up.");

  Meet(request, match.rival);
  const Verdict verdict = match.settled ? Verdict::Lost : Judge(match.performance, play);
  End(request, verdict);
  const bool finished = play["battle"]["result_status"].Int() == 0 && play["score"].Int() > 0;  // and not asleep
  Count(request, {.round = round,
                  .sid = sid,
                  .mode = kVersus,
                  .score = static_cast<int>(play["score"].Int()),
                  .progress = finished ? 100 : 0,
                  .won = verdict == Verdict::Won,
                  .full_combo = finished && play["miss"].Int() == 0,
                  .report = play});
  return Told(request, *FindPlay(request, round, sid));
});

// The record of a play may become somebody's rival, if it brings the score that was reported.
const Route upload("POST", "/korvandel/battle/process/report", [](const Request& request) {
  const Json& play = request.body;
  const std::string sid = play["sid"].String();
  if (!MarkIsRight(request) || !SongOf(sid)) return Refuse(50, "The report is not sound.");
  auto performance = platform::FromJson<Performance>(play["process"]);
  const PlayType side = performance.role == HitType::BOSS ? PlayType::Boss : PlayType::Bf;
  const Timeline chart = ChartOf(sid, side);
  const Total total = ScoreOf(chart, side, performance);
  const auto holds =
      std::ranges::count_if(chart.notes, [](const Note& note) { return note.IsHold() && !note.IsCPUCell(); });
  const float doubt = total.step * static_cast<float>(holds + 1) + 1;  // how the end of a hold was counted
  if (performance.sid != sid || std::abs(total.score - static_cast<float>(play["score"].Int())) > doubt) return Ok();

  auto& last = request.Mine<Recordings>().last;
  std::erase_if(last, [&](const Performance& old) { return old.sid == sid && old.role == performance.role; });
  last.push_back(std::move(performance));
  if (last.size() > kRecordings) last.erase(last.begin());
  return Ok();
});

}  // namespace
}  // namespace game::devserver
