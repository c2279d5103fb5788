// What a finished play brings.

#include "devserver/songs.h"
#include "models/report.h"

namespace game::devserver {
namespace {

constexpr float kFactors[] = {1.5f, 2, 2.5f, 4, 2.5f, 2, 1.5f};  // of the seven zones under the sliding cursor
constexpr int kFullComboDiamonds = 10;

// One play may be told several times: after a lost reply, or once by the play room and once by the result screen.
struct Play {
  Json facts, reply;
  int diamonds = 0;
  Json bonus;  // what the sliding cursor brought
};
struct Plays {
  std::map<std::pair<std::string, std::string>, Play> by_round_and_song;
};

Play& PlayOf(const Request& request) {
  return request.Mine<Plays>().by_round_and_song[{request.body["client_id"].String(), request.body["sid"].String()}];
}

Json Facts(const Json& report) {
  Json facts;
  for (const char* name : {"score", "progress", "blood", "perfect", "great", "good", "miss", "c_count"})
    facts.Add(report[name]);
  return facts;
}

// Only a report from the place where the player stands moves on.
void MoveOn(Player& player, const Json& adventure) {
  if (adventure["chapter_id"].Int() != player.chapter || adventure["section_id"].Int() != player.section) return;
  if (adventure["clear"].Bool()) ++player.chapter, player.section = 1;
  else ++player.section;
}

Json Count(const Request& request, Play& play) {
  const Json& report = request.body;
  const std::string sid = report["sid"].String();
  const int progress = static_cast<int>(report["progress"].Int()), score = static_cast<int>(report["score"].Int());
  const bool alive = report["blood"].Int() > 0, won = alive && progress >= 100;
  Player& player = request.Mine<Player>();

  ++player.plays;
  Player::Best& best = player.best[sid];
  const bool record = score > best.score;
  best = {.progress = std::max(best.progress, std::min(progress, 100)), .score = std::max(best.score, score)};
  if (won) {
    play.diamonds = 5 * DifficultyOf(sid) + (report["has_full_combo"].Bool() ? kFullComboDiamonds : 0);
    player.diamonds += play.diamonds;
  }
  if (alive && report["adventure"].IsObject()) MoveOn(player, report["adventure"]);

  Json factors = Json::Array{};
  for (const float factor : kFactors) factors.Add(factor);
  Json reply = Json::Object{{"result", won ? 1 : 0},
                            {"new_record", record},
                            {"gain_diamond", play.diamonds},
                            {"rewards", Json::Array{}},
                            {"multiple_factors", factors}};
  if (!Songs().empty()) reply.Set("free", platform::WriteJson(FreeSong(request)));
  return reply;
}

const Route report("POST", "/korvandel/result/report", [](const Request& request) {
  const Json& body = request.body;
  const std::string sid = body["sid"].String(), round = body["client_id"].String();
  if (request.Query("rjm") !=
      ReportMark(body["score"].Int(), request.Query("unique_device_id"), request.account, round, sid))
    return Refuse(50, "The report is not sound.");
  if (sid.empty() || round.empty()) return Refuse(50, "The report names no play.");
  Play& play = PlayOf(request);
  if (const Json facts = Facts(body); play.facts != facts) {
    play = {.facts = facts};
    play.reply = Count(request, play);
  }
  return Ok(play.reply);
});

const Route reward("POST", "/korvandel/result/reward", [](const Request& request) {
  Play& play = PlayOf(request);
  const int64_t zone = request.body["factor_index"].Int(-1);
  if (play.diamonds == 0 || zone < 0 || zone >= std::ssize(kFactors)) return Refuse(29, "Nothing to multiply.");
  if (play.bonus.IsNull()) {
    const int diamonds = static_cast<int>(kFactors[zone] * static_cast<float>(play.diamonds));
    request.Mine<Player>().diamonds += diamonds;
    play.bonus = Json::Object{{"gain_diamond", diamonds}};
  }
  return Ok(play.bonus);
});

const Route chapters("GET", "/korvandel/adventure/info", [](const Request&) {
  return Ok(Json::Object{{"chapters", Json::Object{}}});
});

}  // namespace
}  // namespace game::devserver
