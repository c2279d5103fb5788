// The pass of a versus season: matches bring experience, every level free prizes and better ones.

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/mailbox.h"
#include "devserver/once.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "models/task.h"

namespace game::devserver {
namespace {

constexpr int kLevel = 60, kForAWin = 5, kForALoss = 2;  // experience
constexpr int kDiamondsForAPoint = 3;

struct Level {
  std::vector<const char*> free, premium;
};
const Level kLevels[] = {
    {{"diamond 5"}, {"diamond 10"}},        {{"shield 1"}, {"emoticon applause"}},
    {{"diamond 10"}, {"booster 1"}},        {{"ticket 1"}, {"diamond 30", "shield 1"}},
    {{"diamond 15"}, {"shield 1"}},         {{"booster 1"}, {"decor toy_ferry"}},
    {{"diamond 20"}, {"diamond 40"}},       {{"shield 1", "diamond 10"}, {"ticket 1"}},
    {{"diamond 25"}, {"effect tram_stop"}}, {{"ticket 1"}, {"diamond 50"}},
    {{"diamond 30"}, {"booster 2"}},        {{"decor singing_mailbox"}, {"role rain_fox", "diamond 60"}}};

struct VersusPass {
  int exp = 0;
  std::map<std::string, bool> claimed;
  void Json(JsonFields& f) { f("exp", exp)("claimed", claimed); }
};
struct VersusPasses : Periods<VersusPass> {
  static constexpr const char* kKept = "versus_pass";
};

struct PassReward {
  std::string id;
  const char* prize;
  TaskRewardStatus status;
};
std::vector<PassReward> RewardsOf(const VersusPass& pass, size_t level, bool premium) {
  std::vector<PassReward> rewards;
  for (const char* prize : premium ? kLevels[level].premium : kLevels[level].free) {
    PassReward& reward = rewards.emplace_back(
        PassReward{(premium ? "premium" : "free") + std::to_string(level + 1), prize, TaskRewardStatus::Incomplete});
    if (rewards.size() > 1) reward.id += "_" + std::to_string(rewards.size());
    if (pass.exp >= static_cast<int>(level) * kLevel) reward.status = TaskRewardStatus::CompleteNotReceived;
    if (pass.claimed.contains(reward.id)) reward.status = TaskRewardStatus::Received;
  }
  return rewards;
}

// What the player has reached and not taken comes by mail once the season is over.
void HandOut(const Request& request, VersusPass& last) {
  std::vector<std::string> prizes;
  for (size_t i = 0; i < std::size(kLevels); ++i)
    for (const bool premium : {false, true})
      for (const PassReward& reward : RewardsOf(last, i, premium)) {
        if (reward.status != TaskRewardStatus::CompleteNotReceived) continue;
        last.claimed[reward.id] = true;
        prizes.emplace_back(reward.prize);
      }
  if (!prizes.empty()) SendMail(request, MailLook::Season, prizes);
}

VersusPass& PassOf(const Request& request) {
  VersusPasses& all = request.Mine<VersusPasses>();
  const int now = SeasonOf(request).number;
  const auto* last = all.Before(now);
  if (last && last->value.exp > 0) HandOut(request, all.Of(last->number));
  return all.Of(now);
}

Json Describe(const Request& request, const std::vector<PassReward>& rewards) {
  Json described = Json::Array{};
  for (const PassReward& reward : rewards) {
    const bool received = reward.status == TaskRewardStatus::Received;
    described.Add(Json::Object{{"receive_id", reward.id},
                               {"reward", platform::WriteJson(PrizeFor(request, reward.prize, received))},
                               {"status", static_cast<int>(reward.status)}});
  }
  return described;
}

const SeasonPart pass([](const Request& request, Json& season) {
  Json levels = Json::Array{};
  for (size_t i = 0; i < std::size(kLevels); ++i)
    levels.Add(Json::Object{{"level", i + 1},
                            {"min_exp", i * kLevel},
                            {"exp_by_diamond", kDiamondsForAPoint},
                            {"free", Describe(request, RewardsOf(PassOf(request), i, false))},
                            {"premium", Describe(request, RewardsOf(PassOf(request), i, true))}});
  season.Set(
      "vs_pass",
      Json::Object{{"exp", PassOf(request).exp}, {"exp_by_diamond", kDiamondsForAPoint}, {"level_tasks", levels}});
});

// Up to the next level, for the price that the player saw.
const Order exchange("/korvandel/battle/exchange", [](const Request& request) {
  VersusPass& mine = PassOf(request);
  const int next = (mine.exp / kLevel + 1) * kLevel, price = (next - mine.exp) * kDiamondsForAPoint;
  const bool there_is_one = next < static_cast<int>(std::size(kLevels)) * kLevel;
  if (request.body["season_id"].Int() != SeasonOf(request).id) return Refuse(29, "This season is over.");
  if (!there_is_one) return Refuse(29, "There is no next level.");
  if (request.body["cost"].Int() != price || request.body["exp"].Int() != mine.exp)
    return Refuse(50, "The price has changed.");
  if (!Pay(request, PType::Diamond, price)) return TooPoor();
  mine.exp = next;
  return Ok(Json::Object{{"cost", price}, {"exp", next}});
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (play.mode == kVersus && play.score > 0) PassOf(request).exp += play.won ? kForAWin : kForALoss;
});

const SeasonClaim claim{ClaimType::Pass, [](const Request& request) -> std::optional<Rewards> {
                          const std::string id = request.body["receive_id"].String();
                          for (size_t i = 0; i < std::size(kLevels); ++i)
                            for (const bool premium : {false, true})
                              for (const PassReward& reward : RewardsOf(PassOf(request), i, premium)) {
                                if (reward.id != id || reward.status != TaskRewardStatus::CompleteNotReceived) continue;
                                PassOf(request).claimed[id] = true;
                                return Rewards{PrizeFor(request, reward.prize)};
                              }
                          return std::nullopt;
                        }};

}  // namespace
}  // namespace game::devserver
