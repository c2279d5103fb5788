#include "devserver/plays.h"

#include <algorithm>
#include <ranges>

namespace game::devserver {
namespace {

constexpr size_t kRemembered = 200;  // a report may come again days later

struct Reports {
  static constexpr const char* kKept = "reports";
  std::vector<Reported> last;
  void Json(JsonFields& f) { f("last", last); }
};

std::vector<std::function<void(const Request&, const CountedPlay&, Json&)>>& Listeners() {
  static std::vector<std::function<void(const Request&, const CountedPlay&, Json&)>> listeners;
  return listeners;
}

// What tells two plays of one round and song apart.
Json Facts(const Json& report) {
  Json facts;
  for (const char* name : {"score", "progress", "blood", "perfect", "great", "good", "miss", "c_count"})
    facts.Add(report[name]);
  return facts;
}

}  // namespace

PlayListener::PlayListener(std::function<void(const Request&, const CountedPlay&, Json&)> told) {
  Listeners().push_back(std::move(told));
}

void AddTo(Json& reply, const char* list, const Json& items) {
  Json all = reply[list].IsNull() ? Json::Array{} : reply[list];
  for (const Json& item : items.Items()) all.Add(item);
  reply.Set(list, std::move(all));
}

Reported* FindPlay(const Request& request, const std::string& round, const std::string& sid) {
  for (Reported& known : request.Mine<Reports>().last | std::views::reverse)
    if (known.round == round && known.sid == sid) return &known;
  return nullptr;
}

Json Count(const Request& request, CountedPlay play) {
  std::vector<Reported>& last = request.Mine<Reports>().last;
  const Json facts = Facts(play.report);
  for (const Reported& known : last)
    if (known.round == play.round && known.sid == play.sid && known.facts == facts) return known.reply;

  Scores& scores = request.Mine<Scores>();
  Scores::Best beside;  // scores against somebody are of another kind
  Scores::Best& best = play.mode == kVersus ? beside : scores.best[play.sid];
  play.first_win = play.won && play.mode != kVersus && best.progress < 100;
  Json reply = Json::Object{{"result", play.won ? 1 : 0}, {"new_record", play.score > best.score}};
  best = {.progress = std::clamp(play.progress, best.progress, 100), .score = std::max(best.score, play.score)};
  ++scores.plays;
  for (const auto& told : Listeners()) told(request, play, reply);

  last.push_back({play.round, play.sid, facts, reply});
  if (last.size() > kRemembered) last.erase(last.begin());
  return reply;
}

}  // namespace game::devserver
