// The weekly boards. The others on them are imaginary, and always the same.

#include <algorithm>

#include "devserver/plays.h"

namespace game::devserver {
namespace {

constexpr int64_t kWeek = int64_t{7} * 24 * 60 * 60 * 1000;
constexpr int kPlaysToEnter = 3;
const char* const kNames[] = {"Juno", "Marek", "Ayumi", "Tobias", "Nia",  "Oskar", "Leila", "Ravi", "Ines", "Kofi",
                              "Mina", "Pavel", "Zoe",   "Hugo",   "Sana", "Emil",  "Rosa",  "Jin",  "Vera", "Noor"};

int BestScore(const Scores& scores) {
  int score = 0;
  for (const auto& [sid, best] : scores.best) score = std::max(score, best.score);
  return score;
}

Json Board(const Request& request, const std::string& title) {
  struct Leader {
    std::string auid, name;
    int score;
  };
  std::vector<Leader> leaders;
  for (const char* name : kNames)
    leaders.push_back({std::string("local-") + name, name, 1000 * static_cast<int>(60 - 3 * leaders.size())});
  if (const int score = BestScore(request.Mine<Scores>()); score > 0)
    leaders.push_back({request.account, "You", score});
  std::stable_sort(leaders.begin(), leaders.end(), [](auto& one, auto& other) { return one.score > other.score; });

  Json items = Json::Array{};
  Json me = Json::Object{{"auid", request.account}, {"rank", 0}, {"percent", 99}};
  for (const Leader& leader : leaders) {
    const size_t rank = items.Items().size() + 1;
    items.Add(Json::Object{{"auid", leader.auid},
                           {"screen_name", leader.name},
                           {"score", leader.score},
                           {"rank", rank},
                           {"percent", 100.0 * static_cast<double>(rank) / static_cast<double>(leaders.size())}});
    if (leader.auid == request.account) me = items.Items().back();
  }
  const int64_t week = request.Now() / kWeek;
  return Json::Object{{"id", title},
                      {"title", title},
                      {"items", items},
                      {"me", me},
                      {"update_time", week * kWeek},
                      {"expiration", (week + 1) * kWeek},
                      {"timezone", 0},
                      {"seats", leaders.size()}};
}

const Route world("GET", "/korvandel/leaderboard/world",
                  [](const Request& request) { return Ok(Board(request, "world")); });
const Route region("GET", "/korvandel/leaderboard/region",
                   [](const Request& request) { return Ok(Board(request, "region")); });

const Route challenge("GET", "/korvandel/leaderboard/challenge", [](const Request& request) {
  const Scores& scores = request.Mine<Scores>();
  Json board = Board(request, "challenge");
  board.Set("open_condition", Json::Object{{"need_round", kPlaysToEnter},
                                           {"current_round", std::min(scores.plays, kPlaysToEnter)},
                                           {"need_score", 1},
                                           {"current_score", BestScore(scores)},
                                           {"status", 0}});
  board.Set("section",
            Json::Array{Json::Object{{"rank", 3}, {"diamond", 100}}, Json::Object{{"rank", 10}, {"diamond", 30}}});
  return Ok(board);
});

const Route rules("GET", "/korvandel/leaderboard/rules", [](const Request&) {
  return Ok(Json::Object{{"content", "Your best score of the week counts. The board starts anew every week."}});
});

const Route prize("POST", "/korvandel/leaderboard/challenge/prize",
                  [](const Request&) { return Refuse(29, "There is no prize to claim."); });

}  // namespace
}  // namespace game::devserver
