#include "models/lottery.h"

#include <algorithm>

#include "platform/tree/layout.h"

namespace game {

void CommonGoodsModel::Json(platform::JsonFields& f) {
  f.Vital("gid", GID), f.Vital("ptype", PType), f.Vital("quantity", Quantity);
  f("reward", Reward), f("pstatus", PurchaseStatus), f("limit", PurchaseLimit), f("purchased", Purchased);
}

void PaymentModel::Json(platform::JsonFields& f) {
  f.Vital("guess", Guess), f.Vital("ptype", PType), f.Vital("quantity", Quantity);
  f("interval", Interval), f("last_ts", LastTs);
}

void ProbabilitiesModel::Json(platform::JsonFields& f) {
  f("probability", Probability), f("rewards", Rewards), f("cover", Cover), f("title", Title), f("pid", Pid);
  f("pos", Pos), f("display_probability", DisplayProbability);
}

void CategorizedRewardModel::Json(platform::JsonFields& f) {
  f.Vital("reward_id", RewardID), f("tag", Tag), f("reward", Reward), f("category", Category);
  f("animation", Animation);
}

void DrawnModel::Json(platform::JsonFields& f) {
  f("progresses", Progresses), f("probabilities", Probabilities), f("pid_wins", OwnedProbabilityInfos);
  f("pid_rewards", PidRewards), f("rotate_rewards", RotateRewards), f("need_refresh", NeedRefresh);
  f("display_probability_up", DisplayProbabilityUp), f("probability_up_style", ProbabilityUpStyle);
}

bool PoolRotateModel::HasObtainedAll() const {
  return std::ranges::all_of(AllRewards, [&](const CategorizedRewardModel& reward) {
    return std::ranges::find(Wins, reward.RewardID) != Wins.end();
  });
}
void PoolRotateModel::Json(platform::JsonFields& f) {
  f("rotate_id", RotateID), f("display_rewards", DisplayRewards), f("all_rewards", AllRewards), f("wins", Wins);
  f("expiration", Expiration);
}

bool LotteryModelV2::CheckWins(const ProbabilitiesModel& prize) const {
  if (Type == LotteryType::ThemedLottery) {
    const auto info = OwnedProbabilityInfos.find(prize.Pid);
    return info != OwnedProbabilityInfos.end() && info->second.HasAll();
  }
  return Type == LotteryType::SeasonLuckyLottery && std::ranges::find(OwnedProbabilityIDs, prize.Pid) != OwnedProbabilityIDs.end();
}

bool LotteryModelV2::IsExpired(int64_t now) const {
  if (Type < LotteryType::Default || Type > LotteryType::VSLegacyPremium) return false;
  return (Expiration && *Expiration < now) ||
         (Type == LotteryType::VSLegacyPremium && Rotate && Rotate->Expiration < now);
}

bool LotteryModelV2::IsFinished() const {
  return !Progresses.empty() && std::ranges::none_of(Progresses, [](int status) { return status == 0; }, &ProgressModel::Status);
}

void LotteryModelV2::Take(const DrawnModel& drawn) {
  if (drawn.Progresses) Progresses = *drawn.Progresses;
  if (drawn.Probabilities) Probabilities = *drawn.Probabilities;
  for (const DrawnModel::Single& one : drawn.PidRewards)
    if (!one.Pid.empty()) ++OwnedProbabilityInfos[one.Pid].Count;
  if (drawn.OwnedProbabilityInfos) OwnedProbabilityInfos = *drawn.OwnedProbabilityInfos;
  if (Type != LotteryType::VSLegacy && Type != LotteryType::VSLegacyPremium) return;
  DisplayProbabilityUp = drawn.DisplayProbabilityUp;
  ProbabilityUpStyle = drawn.ProbabilityUpStyle;
  if (!Rotate) return;
  for (const DrawnModel::Single& one : drawn.RotateRewards)
    if (one.Finished && std::ranges::find(Rotate->Wins, one.RewardID) == Rotate->Wins.end())
      Rotate->Wins.push_back(one.RewardID);
}

void LotteryModelV2::Json(platform::JsonFields& f) {
  f.Vital("id", ID), f.Vital("type", Type), f("pop_type", PopType), f("config", ColorConfig), f("cover", CoverImage);
  f("title", Title), f("desc", Description), f("progresses", Progresses), f("payments", Payments);
  f("ad_interval", AdInterval), f("probabilities", Probabilities), f("expiration", Expiration);
  f("can_use_bf_ticket", CanUseBFTicket), f("wins", OwnedProbabilityIDs), f("pid_wins", OwnedProbabilityInfos);
  f("resource_pack", ResourcePack), f("cover_res_pack", CoverPack), f("rotate", Rotate);
  f("display_probability_up", DisplayProbabilityUp), f("probability_up_style", ProbabilityUpStyle);
}

bool BattleActiveRewardsModel::HasExtra() const {
  return LotteryModels && !LotteryModels->empty() && std::ranges::all_of(*LotteryModels, &LotteryModelV2::CheckHasAll);
}

BattleActiveRewardsModel::LotteryPoolState BattleActiveRewardsModel::GetStateOfIndex(size_t index) const {
  const auto won = [&](size_t pool) { return (*LotteryModels)[pool].CheckHasAll(); };
  if (!LotteryModels || index >= LotteryModels->size()) return LotteryPoolState::Unavailable;
  if (won(index)) return LotteryPoolState::Finished;
  return index == 0 || won(index - 1) ? LotteryPoolState::Drawing : LotteryPoolState::Unavailable;
}

std::string BattleActiveRewardsModel::GetTitle(size_t index) const {
  if (!LotteryModels || index >= LotteryModels->size()) return platform::TextOfKey("Extrareward");
  const std::string& own = (*LotteryModels)[index].Title;
  if (own.find_first_not_of(" \t\n") != own.npos) return own;
  return platform::TextOfKey((index < 3 ? "vs_border_" : "Board ") + std::to_string(index + 1));
}

}  // namespace game
