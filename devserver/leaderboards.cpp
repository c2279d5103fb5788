// The weekly boards. The others on them are imaginary, and sing as well every week.

#include <algorithm>
#include <optional>

#include "devserver/belongings.h"
#include "devserver/mailbox.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/plays.h"

namespace game::devserver {
namespace {

constexpr int kPlaysToEnter = 3;
constexpr int kBestScore = 1150, kStep = 50;  // a full combo of the longest song brings about 1190
constexpr std::pair<int, int> kPrizes[] = {{1, 200}, {3, 100}, {10, 30}};  // up to which rank, diamonds

// What the player did this week, and what waits for him from the last one.
struct Week {
  int plays = 0, score = 0;
  void Json(JsonFields& f) { f("plays", plays)("score", score); }
};
struct Weeks : Periods<Week> {
  static constexpr const char* kKept = "week";
  int64_t won = 0;  // the week whose prize waits
  int won_rank = 0;
  void Json(JsonFields& f) {
    Periods::Json(f);
    f("won", won)("won_rank", won_rank);
  }
};

int ScoreOf(size_t other) { return kBestScore - kStep * static_cast<int>(other); }
int RankOf(int score) {  // 0 without one
  int rank = 1;
  for (size_t i = 0; i < std::size(kBots); ++i) rank += ScoreOf(i) >= score;
  return score > 0 ? rank : 0;
}
int PrizeOf(int rank) {
  const auto prize = std::ranges::find_if(kPrizes, [=](const auto& entry) { return rank <= entry.first; });
  return rank > 0 && prize != std::end(kPrizes) ? prize->second : 0;
}

Week& WeekOf(const Request& request) {
  Weeks& all = request.Mine<Weeks>();
  const int64_t number = SpanOf(request, kWeek).number;
  const auto* last = all.Before(number);
  const int rank = last && last->value.plays >= kPlaysToEnter ? RankOf(last->value.score) : 0;
  if (PrizeOf(rank) > 0) {
    if (all.won > 0) SendMail(request, MailLook::Plain, {"diamond " + std::to_string(PrizeOf(all.won_rank))});
    all.won = last->number;
    all.won_rank = rank;
  }
  return all.Of(number);
}

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  Week& week = WeekOf(request);
  ++week.plays;
  const bool alone = play.mode != kVersus && play.mode != "role_challenge";  // other scores are of another kind
  if (alone) week.score = std::max(week.score, play.score);
});

Json Board(const Request& request, const std::string& title) {
  const Week& week = WeekOf(request);
  const int mine = RankOf(week.score);
  const size_t seats = std::size(kBots) + (mine > 0);
  const auto leader = [&](const Json& user, int score, int rank) {
    return Json::Object{{"auid", user["auid"]},
                        {"screen_name", user["screen_name"]},
                        {"name_box", user["name_box"]},
                        {"avatar", user["bf"]["head_icon"]},
                        {"score", score},
                        {"rank", rank},
                        {"percent", rank > 0 ? 100.0 * rank / static_cast<double>(seats) : 99.0}};
  };
  const Json me = leader(UserOf(request), week.score, mine);
  Json items = Json::Array{};
  for (size_t i = 0; i < std::size(kBots); ++i) {
    const int rank = static_cast<int>(items.Items().size()) + 1;
    if (rank == mine) items.Add(me);
    items.Add(leader(BotUser(request, kBots[i]), ScoreOf(i), rank + (mine > 0 && rank >= mine)));
  }
  if (mine > static_cast<int>(items.Items().size())) items.Add(me);
  return Json::Object{{"id", title},
                      {"title", title},
                      {"items", items},
                      {"me", me},
                      {"update_time", SpanOf(request, kWeek).start},
                      {"expiration", SpanOf(request, kWeek).end},
                      {"timezone", TimeZoneOf(request)},
                      {"seats", seats}};
}

const Route world("GET", "/korvandel/leaderboard/world",
                  [](const Request& request) { return Ok(Board(request, "world")); });
const Route region("GET", "/korvandel/leaderboard/region",
                   [](const Request& request) { return Ok(Board(request, "region")); });

const Route challenge("GET", "/korvandel/leaderboard/challenge", [](const Request& request) {
  const Week& week = WeekOf(request);
  Json board = Board(request, "challenge");
  board.Set("region_name", "Harbour");
  board.Set("open_condition", Json::Object{{"need_round", kPlaysToEnter},
                                           {"current_round", std::min(week.plays, kPlaysToEnter)},
                                           {"need_score", 1},
                                           {"current_score", week.score},
                                           {"status", 0}});
  Json sections = Json::Array{};
  for (const auto& [rank, diamonds] : kPrizes) sections.Add(Json::Object{{"rank", rank}, {"diamond", diamonds}});
  board.Set("section", sections);
  const Weeks& all = request.Mine<Weeks>();
  if (all.won > 0) {
    const Rewards prize{RewardModel::CreateDiamond(PrizeOf(all.won_rank))};
    board.Set(
        "prize",
        Json::Object{{"id", std::to_string(all.won)}, {"rank", all.won_rank}, {"rewards", platform::WriteJson(prize)}});
  }
  return Ok(board);
});

const Route rules("GET", "/korvandel/leaderboard/rules", [](const Request&) {
  return Ok(Json::Object{{"content", "Your best score of the week counts. The board starts anew every week."}});
});

const Order prize("/korvandel/leaderboard/challenge/prize", [](const Request& request) {
  WeekOf(request);
  Weeks& all = request.Mine<Weeks>();
  if (all.won == 0 || request.body["id"].Int() != all.won) return Refuse(29, "There is no prize to claim.");
  const Json rewards = Give(request, {RewardModel::CreateDiamond(PrizeOf(all.won_rank))});
  all.won = 0;
  return Ok(Json::Object{{"rewards", rewards}});
});

}  // namespace

bool PrizeWaits(const Request& request) {
  WeekOf(request);
  return request.Mine<Weeks>().won > 0;
}

}  // namespace game::devserver
