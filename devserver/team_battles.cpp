#include "devserver/team_battles.h"

#include <algorithm>
#include <cmath>

#include "devserver/belongings.h"
#include "devserver/config.h"
#include "devserver/ladder.h"
#include "devserver/people.h"
#include "devserver/performance.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

std::mt19937& Dice() {
  static std::mt19937 dice{std::random_device{}()};
  return dice;
}

constexpr int kSang = 1, kGift = 2;  // what a reward is for

}  // namespace

PlayType SideOf(const Seat& seat) { return PlayType(seat.stage["play_type"].Int()); }

Seat& SeatRecorded(Room& room, const std::string& sid, PlayType side, const char* name, double skill) {
  const Request host = room.Host();
  const auto seated = [&](const char* name) {
    return std::ranges::any_of(room.seats, [&](const Seat& seat) { return seat.Id() == std::string("bot-") + name; });
  };
  const auto is_alike = [&](const char* name) {  // he looks like somebody who is there
    const Json singer = BotUser(host, name)["bf"]["rid"];
    return std::ranges::any_of(room.seats, [&](const Seat& seat) { return seat.user["bf"]["rid"] == singer; });
  };
  constexpr int kTries = 20;
  const bool anybody = !name;
  for (int tries = 0; !name || seated(name) || (anybody && tries < kTries && is_alike(name)); ++tries)
    name = kBots[Dice()() % std::size(kBots)];
  Seat& seat = *room.Sit(BotUser(host, name), nullptr);
  seat.process = room.id + "-" + std::to_string(room.battle) + "-" + name;
  const Performance made = Sing(sid, side, skill < 0 ? SkillAt(HeightOf(host)) : skill, Dice());
  Total total = ScoreOf(ChartOf(sid, Other(side)), side, made);
  seat.will = Json::Object{{"score", std::lround(total.score)},
                           {"perfect", total.counts[InnerHitResult::Perfect]},
                           {"great", total.counts[InnerHitResult::Great]},
                           {"good", total.counts[InnerHitResult::Good]},
                           {"miss", total.counts[InnerHitResult::Miss]}};
  seat.progress = 100;
  room.server.Common().Of<SeatedSingers>().all[seat.process] = made;
  return seat;
}

int64_t ScoreOf(const Seat& seat) {
  if (seat.bot) return seat.will["score"].Int();
  const Json& play = seat.result;
  if (play.IsNull()) {  // who leaves in the song has sung for his side until then
    const int most = 1000 * DifficultyOf(seat.stage["sid"].String());
    return std::clamp<int64_t>(std::lround(seat.reached), 0, most);
  }
  const std::vector<int> marks = seat.player_class ? kHotAndGuarded : std::vector<int>();
  const bool sound =
      play["sid"] == seat.stage["sid"] && AddsUp(ChartOf(play["sid"].String(), SideOf(seat), marks), play);
  return sound ? play["score"].Int() : 0;
}

int64_t SumOf(const Room& room, PlayType side) {
  int64_t sum = 0;
  for (const Seat& seat : room.seats) sum += SideOf(seat) == side ? ScoreOf(seat) : 0;
  return sum;
}

int64_t FairShare(const Room& room, const Seat& seat, const std::string& sid) {
  const int rank = seat.bot ? room.rank : std::min(room.rank, RankOf(seat.who).Rank);
  const double share = 0.55 + 0.0045 * Height(Bottom(TierOf({.Rank = rank})));
  return std::lround(1000 * DifficultyOf(sid) * share);
}

Json Scores(const Room& room) {
  std::vector<std::pair<int64_t, const Seat*>> order;
  for (const Seat& seat : room.seats) order.emplace_back(-ScoreOf(seat), &seat);
  std::ranges::stable_sort(order, {}, &std::pair<int64_t, const Seat*>::first);
  Json lines = Json::Array{};
  size_t rank = 0;  // who has as many points as another shares his place
  for (const auto& [score, seat] : order) {
    if (lines.Items().empty() || lines.Items().back()["score"] != Json(-score)) rank = lines.Items().size() + 1;
    const Json& made = seat->bot ? seat->will : seat->result;
    Json line = Json::Object{{"player_id", seat->Id()}, {"rank", rank}, {"score", -score}};
    int64_t total = 0;
    for (const char* count : {"perfect", "great", "good", "miss"}) {
      line.Set(count, made[count].Int());
      total += made[count].Int();
    }
    lines.Add(line.Set("total", total));
  }
  return lines;
}

bool SomebodyElseIsLive(const Room& room) { return std::ranges::count(room.seats, "", &Seat::process) > 1; }

// People press the button themselves.
Json Likes(const Room& room, const Seat& to) {
  const auto other = std::ranges::find_if(room.seats, [&](const Seat& seat) { return &seat != &to && seat.bot; });
  if (other == room.seats.end()) return {};
  return Json::Array{Json::Object{{"delay", 2500}, {"from", other->Id()}, {"to", to.Id()}}};
}

Json PayOut(const Room& room, const Seat& to, bool won, int more) {
  const Json reply = Count(to.who, {.round = to.result["client_id"].String(),
                                    .sid = to.result["sid"].String(),
                                    .mode = kVersus,
                                    .room = room.kind.key,
                                    .score = static_cast<int>(ScoreOf(to)),
                                    .progress = 100,
                                    .won = won,
                                    .full_combo = to.result["miss"].Int() == 0,
                                    .report = to.result});
  Json lines = Json::Array{};
  if (const int64_t diamonds = reply["gain_diamond"].Int(); diamonds > 0)
    lines.Add(Json::Object{{"type", kSang}, {"diamond", diamonds}});
  if (more > 0) {
    Give(to.who, {Prize(to.who, "diamond " + std::to_string(more))});
    lines.Add(Json::Object{{"type", kGift}, {"diamond", more}});
  }
  for (const Json& reward : reply["rewards"].Items()) lines.Add(Json::Object{{"type", kGift}, {"reward", reward}});
  return lines;
}

void TellSkill(Room& room, const std::string& player, const ActionEvent& what) {
  constexpr int kSkill = 4, kAssault = 5;  // a word to all; why it is said
  if (what.cause == kAssault)
    room.Announce({.type = kSkill, .event_type = what.type, .cause = what.cause, .player = player});
}

static Json Reasons(const Request&) {
  const auto text = [](const char* words) { return Json::Object{{"desc_without_args", words}}; };
  return Json::Object{{"1", text("You sang to the end")}, {"2", text("For this song")}};
}
const ConfigSection boss_fight("boss_fight_reward", Reasons), team_vs("team_vs_reward", Reasons),
    world_boss("world_boss_reward", Reasons);

}  // namespace game::devserver
