// The arena: one ticket buys a run of three rounds, each against a better singer. Before a round the player may leave with
// what he has won; so may his rival. A run has a socket of its own.

#include "devserver/arena.h"

#include "devserver/belongings.h"
#include "devserver/control.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/rivals.h"
#include "devserver/roles.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

constexpr int kPrizes[] = {0, 30, 90, 250};              // diamonds, by rounds won
constexpr int kCosts[] = {0, 40, 80};                    // of a day's tickets
constexpr int kDecides = 10'000, kRivalDecides = 4'000;  // ms before a round
constexpr int kDecidesFirst = 60'000;                    // to read what it is about
constexpr int kEscapesOneIn = 6;                         // rivals
constexpr double kHarder = 0.12;                         // in skill, with each round

enum Status { Continue, Escape, Interrupt, Fail, Success };

struct Arena {
  static constexpr const char* kKept = "arena";
  int64_t day = 0;
  int used = 0, runs = 0, won = 0;  // tickets today; all runs, all rounds won
  struct Run {
    std::string ticket;
    int round = 0, status = Interrupt;
    int64_t start = 0;
    Performance rival;
    bool rival_leaves = false;
    void Json(JsonFields& f) {
      f("ticket", ticket)("round", round)("status", status)("start", start);
      f("rival", rival)("rival_leaves", rival_leaves);
    }
  } run;
  std::vector<Run> unpaid;  // that have ended
  void Json(JsonFields& f) { f("day", day)("used", used)("runs", runs)("won", won)("run", run)("unpaid", unpaid); }
};

Arena& ArenaOf(const Request& request) {
  Arena& mine = request.Mine<Arena>();
  const int64_t today = SpanOf(request).number;
  if (std::exchange(mine.day, today) != today) mine.used = 0;
  return mine;
}

// Who loses, or never comes back, keeps half of what he has won.
int PrizeOf(const Arena::Run& run) {
  const bool half = run.status == Fail || run.status == Interrupt;
  return half ? kPrizes[run.round] / 2 : kPrizes[run.round];
}
Json Describe(const Arena::Run& run) {
  Json state = Json::Object{
      {"diamond", PrizeOf(run)}, {"status", run.status},  {"round_index", run.round - (run.status == Success)},
      {"win_count", run.round},  {"start_ts", run.start}, {"ticket_id", run.ticket}};
  return PrizeOf(run) < kPrizes[run.round] ? state.Set("diamond_off", 50) : state;
}

// Ends the run, or goes on.
Json Move(const Request& request, Status status) {
  Arena::Run& run = ArenaOf(request).run;
  if (run.status != Continue) return Describe(run);  // it has ended
  run.status = status;
  if (status != Continue) ArenaOf(request).unpaid.push_back(run);
  return Describe(run);
}

Json Tickets(const Request& request) {
  const Arena& mine = ArenaOf(request);
  Json costs = Json::Array{};
  for (const int cost : kCosts) costs.Add(cost);
  return Json::Object{{"max_diamond", kPrizes[std::size(kPrizes) - 1]},
                      {"used_ticket", mine.used},
                      {"ticket_costs", costs},
                      {"refresh_ts", SpanOf(request).end}};
}
const SeasonPart entry([](const Request& request, Json& season) { season.Set("arena_entry", Tickets(request)); });

const SeasonClaim prize{ClaimType::Arena, [](const Request& request) -> std::optional<Rewards> {
                          auto& unpaid = ArenaOf(request).unpaid;
                          const auto run =
                              std::ranges::find(unpaid, request.body["ticket_id"].String(), &Arena::Run::ticket);
                          if (run == unpaid.end()) return std::nullopt;
                          const int diamonds = PrizeOf(*run);
                          unpaid.erase(run);
                          return diamonds > 0 ? Rewards{RewardModel::CreateDiamond(diamonds)} : Rewards();
                        }};

const Route arena("GET", "/korvandel/battle/arena", [](const Request& request) {
  Arena& mine = ArenaOf(request);
  Json unseen = Json::Array{}, singers = Json::Array{};
  for (const Arena::Run& run : mine.unpaid) unseen.Add(Describe(run));
  for (const char* name : {"rain_fox", "deep_diver", "wheel_racer"})
    singers.Add(platform::WriteJson(RoleReward(request, name).Role->AnimationAsset));
  return Ok(Json::Object{
      {"description", "Three rounds on the ring of boats. Leave in time, or sing for more. Lose, and you keep half."},
      {"record", Json::Object{{"used_ticket", mine.runs}, {"win_count", mine.won}}},
      {"entry", Tickets(request)},
      {"pending_infos", unseen},
      {"ws_url", request.server->SocketOrigin() + "/ws/arena"},
      {"bf_assets", singers}});
});

void Reply(Socket& socket, const Json& asked, int type, Json detail) {
  socket.Send(Json::Object{{"client_id", asked["client_id"]},
                           {"auid", socket.opened.account},
                           {"token", ArenaOf(socket.opened).run.ticket},
                           {"type", type},
                           {"payload", Json::Object{{"event_detail", std::move(detail)}}}});
}
void Complain(Socket& socket, const Json& asked, int code, const char* text) {
  Reply(socket, asked, 2099, Json::Object{{"error", Json::Object{{"code", code}, {"text", text}}}});
}

const Messages offers("/ws/arena", Arena_PrePurchaseTicket, [](Socket& socket, const Json& message) {
  Arena& mine = ArenaOf(socket.opened);
  if (mine.used >= std::ssize(kCosts)) return Complain(socket, message, 49, "There are no more tickets today.");
  LeaveArena(socket.opened, mine.run.ticket);
  mine.run = {.ticket = "ticket" + std::to_string(mine.runs + 1)};
  Reply(socket, message, 2011, Json::Object{});
});
const Messages sells("/ws/arena", Arena_PurchaseTicketConfirm, [](Socket& socket, const Json& message) {
  Arena& mine = ArenaOf(socket.opened);
  if (mine.run.start == 0) {  // else his answer was lost
    if (!Pay(socket.opened, PType::Diamond, kCosts[mine.used]))
      return Complain(socket, message, 19, "You need more diamonds.");
    ++mine.used;
    ++mine.runs;
    mine.run.start = socket.opened.Now();
    mine.run.status = Continue;
  }
  Reply(socket, message, 2013, Json::Object{});
});

// The same round has the same rival, however often the game asks.
const Messages matches("/ws/arena", Arena_Match, [](Socket& socket, const Json& message) {
  const Request& request = socket.opened;
  Arena::Run& run = ArenaOf(request).run;
  if (run.status != Continue) return Complain(socket, message, 6, "This run is over.");
  const std::string id = run.ticket + "-" + std::to_string(run.round);
  struct Match {
    std::string id;
    Json told;
  };
  Match& match = request.Mine<Match>();
  if (match.id != id) {
    const double skill = std::min(SkillAt(HeightOf(request)) + kHarder * run.round, 0.95);
    const Rival rival =
        SingerAt(request, HeightOf(request) + 3 * run.round, skill, SongFor(RankOf(request).Rank), PlayType::Boss);
    request.Common<SeatedSingers>().all[id] = run.rival = rival.performance;
    const Json& leaves = Setting(request, "arena_rival_leaves");
    run.rival_leaves =
        leaves.IsNull() ? std::hash<std::string>()(id + request.account) % kEscapesOneIn == 0 : leaves.Bool();
    match = {id, devserver::Describe(request, id, rival)};
    Json singer = match.told["rival_info_v2"];
    const int wins = static_cast<int>(std::hash<std::string>()(singer.Path("user.player_id").String()) % 40);
    match.told.Set("rival_info_v2", singer.Set("arena_info", Json::Object{{"win_count", wins}}));
  }
  Json told = match.told;
  told.Set("arena_info", Json::Object{{"countdown", run.round == 0 ? kDecidesFirst : kDecides},
                                      {"wait_duration", kRivalDecides},
                                      {"current_diamond", kPrizes[run.round]},
                                      {"next_diamond", kPrizes[run.round + 1] - kPrizes[run.round]},
                                      {"rival_escaped", run.rival_leaves}});
  Reply(socket, message, 2021, Json::Object{{"match", told}});
});

const Messages escapes("/ws/arena", Arena_Escape, [](Socket& socket, const Json& message) {
  Reply(socket, message, 2023, Json::Object{{"arena_state", Move(socket.opened, Escape)}});
});

Json WinRound(const Request& request) {
  Arena& mine = ArenaOf(request);
  ++mine.run.round;
  ++mine.won;
  return Move(request, mine.run.round + 1 == std::ssize(kPrizes) ? Success : Continue);
}

// A rival who leaves has lost.
const Messages goes_on("/ws/arena", Arena_AttemptNextRound, [](Socket& socket, const Json& message) {
  Arena::Run& run = ArenaOf(socket.opened).run;
  const bool wins = std::exchange(run.rival_leaves, false) && run.status == Continue;
  Reply(socket, message, 2025, Json::Object{{"arena_state", wins ? WinRound(socket.opened) : Describe(run)}});
});

const Messages reports("/ws/arena", Arena_ReportResult, [](Socket& socket, const Json& message) {
  const Request& request = socket.opened;
  const Json& play = message.Path("payload.result");
  Arena::Run& run = ArenaOf(request).run;
  const std::string round = play["client_id"].String(), sid = run.rival.sid;
  if (!FindPlay(request, round, sid) && run.status == Continue) {
    const bool sound = play["sid"] == Json(sid) && AddsUp(ChartOf(sid, PlayType::Bf), play);
    const bool won = sound && Judge(run.rival, play) == Verdict::Won;
    Count(request, {.round = round,
                    .sid = sid,
                    .mode = kVersus,
                    .room = "arena",
                    .score = static_cast<int>(play["score"].Int()),
                    .progress = 100,
                    .won = won,
                    .full_combo = sound && play["miss"].Int() == 0,
                    .report = play});
    if (won) WinRound(request);
    else Move(request, Fail);
  }
  const Reported* counted = FindPlay(request, round, sid);
  Json result = counted ? counted->reply : Json::Object{};
  Reply(socket, message, 2031, Json::Object{{"result", result.Set("arena_state", Describe(run))}});
});

}  // namespace

void LeaveArena(const Request& request, const std::string& ticket) {
  Arena& mine = ArenaOf(request);
  if (mine.run.ticket != ticket || mine.run.status != Continue) return;
  Move(request, Interrupt);
}

}  // namespace game::devserver
