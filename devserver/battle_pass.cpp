// The battle pass: every song brings points, every level two prizes. Each season has one.

#include "devserver/belongings.h"
#include "devserver/control.h"
#include "devserver/mailbox.h"
#include "devserver/once.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "models/task.h"

namespace game::devserver {
namespace {

constexpr int kDiamondsForAPoint = 3;
constexpr int PointsFor(size_t level) {  // in all. The first two come soon
  return level == 0 ? 20 : 60 * static_cast<int>(level);
}

struct Level {
  const char *free, *vip;
};
// In turns, so that whoever had them all finds something new.
constexpr Level kLevels[][12] = {{{"diamond 10", "emoticon hungry"},
                                  {"diamond 15", "diamond 30"},
                                  {"emoticon shy", "box lamp_string"},
                                  {"diamond 20", "diamond 40"},
                                  {"decor wet_umbrella", "ticket 1"},
                                  {"diamond 20", "role wind_up_frog"},
                                  {"diamond 25", "diamond 50"},
                                  {"ticket 1", "box brass_pipe"},
                                  {"diamond 30", "diamond 60"},
                                  {"decor street_organ", "emoticon good_luck"},
                                  {"diamond 40", "diamond 80"},
                                  {"box velvet", "role sunday_hedge"}},
                                 {{"diamond 10", "emoticon angry"},
                                  {"diamond 15", "diamond 30"},
                                  {"emoticon sorry", "box sea_lamp"},
                                  {"diamond 20", "diamond 40"},
                                  {"decor singing_mailbox", "ticket 1"},
                                  {"diamond 20", "effect high_tide"},
                                  {"diamond 25", "diamond 50"},
                                  {"ticket 1", "box piano_keys"},
                                  {"diamond 30", "diamond 60"},
                                  {"decor spare_moon", "emoticon crying"},
                                  {"diamond 40", "diamond 80"},
                                  {"box velvet", "role sunday_hedge"}}};
constexpr size_t kCount = std::size(kLevels[0]);
const auto& LevelsOf(int64_t pass) { return kLevels[static_cast<size_t>(pass) % std::size(kLevels)]; }
constexpr const char* kBonus[] = {"diamond 20", "diamond 20", "ticket 1"};  // after the last level

struct Pass {
  int points = 0;
  std::map<std::string, bool> claimed;
  void Json(JsonFields& f) { f("points", points)("claimed", claimed); }
};
struct Passes : Periods<Pass> {
  static constexpr const char* kKept = "pass";
};

int64_t NumberOf(const Request& request) { return Setting(request, "pass").Int(SeasonOf(request).id); }

// What the player has reached and not taken comes by mail once the pass is over.
void HandOut(const Request& request, int64_t number) {
  Pass& last = request.Mine<Passes>().Of(number);
  std::vector<std::string> prizes;
  const auto add = [&](const std::string& track, size_t level, const char* prize) {
    const bool reached = last.points >= PointsFor(level);
    if (reached && last.claimed.emplace(track + std::to_string(level + 1), true).second) prizes.emplace_back(prize);
  };
  for (size_t i = 0; i < kCount; ++i) {
    add("free", i, LevelsOf(number)[i].free);
    add("vip", i, LevelsOf(number)[i].vip);
  }
  for (size_t i = 0; i < std::size(kBonus); ++i) add("bonus", kCount + i, kBonus[i]);
  if (!prizes.empty()) SendMail(request, MailLook::Season, prizes);
}

Pass& PassOf(const Request& request) {
  Passes& all = request.Mine<Passes>();
  const int64_t now = NumberOf(request);
  const auto* last = all.Before(now);
  if (last) HandOut(request, last->number);
  return all.Of(now);
}

TaskModel Describe(const Request& request, const std::string& track, size_t level, const char* prize) {
  const Pass& pass = PassOf(request);
  TaskModel task{.Tid = track + std::to_string(level + 1), .Target = PointsFor(level), .Finish = pass.points};
  if (track == "vip" && level == 3 && Setting(request, "ads").Bool()) task.NeedAd = 1;
  if (pass.points >= task.Target) task.Status = TaskRewardStatus::CompleteNotReceived;
  if (pass.claimed.contains(task.Tid)) task.Status = TaskRewardStatus::Received;
  task.Rewards = {PrizeFor(request, prize, task.Status == TaskRewardStatus::Received)};
  return task;
}

std::vector<TaskModel> Track(const Request& request, const std::string& track) {
  std::vector<TaskModel> tasks;
  for (const Level& level : LevelsOf(NumberOf(request)))
    tasks.push_back(Describe(request, track, tasks.size(), track == "free" ? level.free : level.vip));
  return tasks;
}
std::vector<TaskModel> Bonus(const Request& request) {
  std::vector<TaskModel> tasks;
  for (const char* prize : kBonus) tasks.push_back(Describe(request, "bonus", kCount + tasks.size(), prize));
  return tasks;
}

const Route pass("GET", "/korvandel/task/battle", [](const Request& request) {
  const Pass& mine = PassOf(request);
  const auto free = Track(request, "free"), vip = Track(request, "vip");
  Json levels = Json::Array{};
  for (size_t i = 0; i < free.size(); ++i)
    levels.Add(
        Json::Object{{"level", i}, {"free", platform::WriteJson(free[i])}, {"vip", platform::WriteJson(vip[i])}});
  return Ok(Json::Object{{"bid", std::to_string(NumberOf(request))},
                         {"point", mine.points},
                         {"point_by_diamond", kDiamondsForAPoint},
                         {"level_tasks", levels},
                         {"bonus", platform::WriteJson(Bonus(request))},
                         {"expiration", SeasonOf(request).end}});
});

const Order claim("/korvandel/task/battle/reward", [](const Request& request) {
  Pass& mine = PassOf(request);
  if (request.body["bid"].String() != std::to_string(NumberOf(request))) return Refuse(29, "This road has ended.");
  for (const auto& track : {Track(request, "free"), Track(request, "vip"), Bonus(request)}) {
    for (const TaskModel& task : track) {
      if (Json(task.Tid) != request.body["tid"] || task.Status != TaskRewardStatus::CompleteNotReceived) continue;
      if (task.NeedAd > 0 && request.body["type"].Int() != 1) return Refuse(29, "An advertisement comes first.");
      mine.claimed[task.Tid] = true;
      return Ok(Json::Object{{"reward", Give(request, task.Rewards)[size_t{0}]}});
    }
  }
  return Refuse(29, "There is nothing to claim.");
});

// Up to the next level, for the price that the player saw.
const Order exchange("/korvandel/task/battle/exchange", [](const Request& request) {
  Pass& mine = PassOf(request);
  size_t level = 0;
  while (PointsFor(level) <= mine.points) ++level;
  const int next = PointsFor(level), price = (next - mine.points) * kDiamondsForAPoint;
  const bool none_left = level >= kCount + std::size(kBonus);
  if (none_left || request.body["cost"].Int() != price || request.body["point"].Int() != mine.points)
    return Refuse(50, "The price has changed.");
  if (!Pay(request, PType::Diamond, price)) return TooPoor();
  mine.points = next;
  return Ok(Json::Object{{"cost", price}, {"point", next}});
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json& reply) {
  Pass& mine = PassOf(request);
  mine.points += play.won ? 1 + DifficultyOf(play.sid) : play.score > 0;
  reply.Set("point", mine.points);
});

}  // namespace
}  // namespace game::devserver
