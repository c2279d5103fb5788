#include "models/lottery.h"

#include <algorithm>

#include "platform/tree/layout.h"

namespace game {

void CommonGoodsModel::Json(platform::JsonFields& f) {
  f.Vital("gid", GID).Vital("ptype", PType).Vital("quantity", Quantity);
  f("reward", Reward)("pstatus", PurchaseStatus)("limit", PurchaseLimit)("purchased", Purchased);
}

void PaymentModel::Json(platform::JsonFields& f) {
  f.Vital("guess", Guess).Vital("ptype", PType).Vital("quantity", Quantity);
  f("interval", Interval)("last_ts", LastTs);
}

void ProbabilitiesModel::Json(platform::JsonFields& f) {
  f("probability", Probability)("rewards", Rewards)("cover", Cover)("title", Title)("pid", Pid);
  f("pos", Pos)("display_probability", DisplayProbability);
}

void CategorizedRewardModel::Json(platform::JsonFields& f) {
  f.Vital("reward_id", RewardID)("tag", Tag)("reward", Reward)("category", Category);
  f("animation", Animation);
}

void DrawnModel::Json(platform::JsonFields& f) {
  f("progresses", Progresses)("probabilities", Probabilities)("pid_wins", OwnedProbabilityInfos);
  f("pid_rewards", PidRewards)("rotate_rewards", RotateRewards)("need_refresh", NeedRefresh);
  f("display_probability_up", DisplayProbabilityUp)("probability_up_style", ProbabilityUpStyle);
}

bool PoolRotateModel::HasObtainedAll() const {
  return std::ranges::all_of(AllRewards, [&](const CategorizedRewardModel& reward) {
    return std::ranges::find(Wins, reward.RewardID) != Wins.end();
  });
}
void PoolRotateModel::Json(platform::JsonFields& f) {
  f("rotate_id", RotateID)("display_rewards", DisplayRewards)("all_rewards", AllRewards)("wins", Wins);
  f("expiration", Expiration);
}

bool LotteryModelV2::CheckWins(const ProbabilitiesModel& prize) const {
  if (Type == LotteryType::ThemedLottery) {
    const auto info = OwnedProbabilityInfos.find(prize.Pid);
    return info != OwnedProbabilityInfos.end() && info->second.HasAll();
  }
  return Type == LotteryType::SeasonLuckyLottery &&
         std::ranges::find(OwnedProbabilityIDs, prize.Pid) != OwnedProbabilityIDs.end();
}

bool LotteryModelV2::IsExpired(int64_t now) const {
  if (Type < LotteryType::Default || Type > LotteryType::VSLegacyPremium) return false;
  return (Expiration && *Expiration < now) ||
         (Type == LotteryType::VSLegacyPremium && Rotate && Rotate->Expiration < now);
}

bool LotteryModelV2::IsFinished() const {
  return !Progresses.empty() &&
         std::ranges::none_of(Progresses, [](int status) { return status == 0; }, &ProgressModel::Status);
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
  f.Vital("id", ID).Vital("type", Type)("pop_type", PopType)("config", ColorConfig)("cover", CoverImage);
  f("title", Title)("desc", Description)("progresses", Progresses)("payments", Payments);
  f("ad_interval", AdInterval)("probabilities", Probabilities)("expiration", Expiration);
  f("can_use_bf_ticket", CanUseBFTicket)("wins", OwnedProbabilityIDs)("pid_wins", OwnedProbabilityInfos);
  f("resource_pack", ResourcePack)("cover_res_pack", CoverPack)("rotate", Rotate);
  f("display_probability_up", DisplayProbabilityUp)("probability_up_style", ProbabilityUpStyle);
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

void ProgressModel::Json(platform::JsonFields& f) {
  f("icon", Icon)("guarantee", Guarantee)("progress", Progress)("status", Status);
}
void PidInfo::Json(platform::JsonFields& f) { f("count", Count)("max", MaxCount); }
void DrawnModel::Single::Json(platform::JsonFields& f) { f("pid", Pid)("reward_id", RewardID)("finished", Finished); }
void LotteryModelV2::ColorsConfig::Json(platform::JsonFields& f) {
  f("bg_color", BgColor)("edge_color", EdgeColor)("title_color", TitleColor);
}
void BattleActiveRewardsModel::Json(platform::JsonFields& f) {
  f("lotteries", LotteryModels)("shop", ShopGoods)("exchange", ExchangeGoods);
}

}  // namespace game
