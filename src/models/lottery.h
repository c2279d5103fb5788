#pragma once
// Lottery pools and goods, as the shop and the activities of the versus hub offer them. Times are server times in ms.

#include <map>

#include "models/files.h"
#include "models/price.h"
#include "models/reward.h"

namespace game {

enum class PurchaseStatus { Unavailable, LimitTimes, Repeatable };

struct CommonGoodsModel {
  std::string GID;
  game::PType PType{};
  int Quantity = 0;  // the price
  std::optional<RewardModel> Reward;
  game::PurchaseStatus PurchaseStatus{};
  int PurchaseLimit = 0, Purchased = 0;
  bool IsOnSale() const { return Purchased < PurchaseLimit && PurchaseStatus != game::PurchaseStatus::Unavailable; }
  void Json(platform::JsonFields& f);
};

struct PaymentModel {
  int Guess = 0;  // how many draws it buys
  game::PType PType{};
  int Quantity = 0;                         // the price
  std::optional<int64_t> Interval, LastTs;  // of a free draw, ms: 0 always, -1 never; when the last one was
  int64_t FreeIn(int64_t now) const { return Interval.value_or(-1) + LastTs.value_or(-1) - now; }
  bool IsFree(int64_t now) const { return Interval == 0 || (Interval != -1 && FreeIn(now) < 1); }
  void Json(platform::JsonFields& f);
};

// After so many draws the prize is certain.
struct ProgressModel {
  std::optional<CoverModel> Icon;
  int Guarantee = 1, Progress = 0;
  int Status = 0;  // 0 while it runs
  void Json(platform::JsonFields& f);
};

struct ProbabilitiesModel {  // a prize
  int Probability = 0;       // percent
  game::Rewards Rewards;
  std::optional<CoverModel> Cover;
  std::string Title, Pid;
  int Pos = 0;                     // on a roulette
  std::string DisplayProbability;  // in place of the percentage
  void Json(platform::JsonFields& f);
};

struct PidInfo {  // how often a prize was won
  int Count = 0;
  std::optional<int> MaxCount;
  bool IsUnlimited() const { return MaxCount.value_or(-1) < 0; }
  bool HasAll() const { return !IsUnlimited() && Count >= *MaxCount; }
  void Json(platform::JsonFields& f);
};

enum class LotteryRewardCategory { None, SeasonLimited, Activity, Season, Banner, VSPassPremium };
struct CategorizedRewardModel {
  enum class TagType { None, Limited };
  std::string RewardID;
  TagType Tag{};
  std::optional<RewardModel> Reward;
  LotteryRewardCategory Category{};
  std::optional<RemoteLocationModel> Animation;  // a bundle that shows it
  void Json(platform::JsonFields& f);
};

struct PoolRotateModel {  // some pools change what they hold
  std::string RotateID;
  std::vector<std::string> DisplayRewards, Wins;  // reward ids
  std::vector<CategorizedRewardModel> AllRewards;
  int64_t Expiration = 0;
  bool HasObtainedAll() const;
  void Json(platform::JsonFields& f);
};

struct DrawnModel {  // how a draw has changed its pool
  std::optional<std::vector<ProgressModel>> Progresses;
  std::optional<std::vector<ProbabilitiesModel>> Probabilities;
  std::optional<std::map<std::string, PidInfo>> OwnedProbabilityInfos;
  struct Single {
    std::string Pid, RewardID;
    bool Finished = false;  // the prize is won for this rotation
    void Json(platform::JsonFields& f);
  };
  std::vector<Single> PidRewards, RotateRewards;
  bool NeedRefresh = false;  // the whole shop has changed
  std::string DisplayProbabilityUp;
  int ProbabilityUpStyle = 0;
  void Json(platform::JsonFields& f);
};

struct LotteryModelV2 {
  enum class LotteryType { Default, Customize, SeasonLuckyLottery, ThemedLottery, VSLegacy, VSLegacyPremium };
  enum class PopUpType { None, SBF, ThemedLottery, VSLegacy, VSLegacyPremium };
  struct ColorsConfig {
    std::string BgColor, EdgeColor, TitleColor;
    void Json(platform::JsonFields& f);
  };

  std::string ID;
  LotteryType Type{};
  PopUpType PopType{};
  std::optional<ColorsConfig> ColorConfig;
  std::optional<CoverModel> CoverImage;
  std::string Title, Description;
  std::vector<ProgressModel> Progresses;
  std::vector<PaymentModel> Payments;
  int64_t AdInterval = 0;  // ms between two draws for an advertisement; below 0: none
  std::vector<ProbabilitiesModel> Probabilities;
  std::optional<int64_t> Expiration;
  bool CanUseBFTicket = false;
  std::vector<std::string> OwnedProbabilityIDs;  // the prizes already won
  std::map<std::string, PidInfo> OwnedProbabilityInfos;
  std::optional<RemoteLocationModel> ResourcePack, CoverPack;
  std::optional<PoolRotateModel> Rotate;
  std::string DisplayProbabilityUp;
  int ProbabilityUpStyle = 0;

  bool CheckWins(const ProbabilitiesModel& prize) const;
  bool CheckHasAll() const { return OwnedProbabilityIDs.size() == Probabilities.size(); }
  bool IsExpired(int64_t now) const;
  bool IsTimed() const { return Expiration || (Type == LotteryType::VSLegacyPremium && Rotate); }
  bool IsFinished() const;  // every certain prize was won. One that promises none never is
  void Take(const DrawnModel& drawn);
  void Json(platform::JsonFields& f);
};

// What an activity of the versus hub gives: pools that open one after the other, and goods for points.
struct BattleActiveRewardsModel {
  enum class LotteryPoolState { Drawing, Finished, Unavailable };
  std::optional<std::vector<LotteryModelV2>> LotteryModels;
  std::optional<std::vector<CommonGoodsModel>> ShopGoods, ExchangeGoods;

  bool LotteriesReady() const { return LotteryModels && ShopGoods; }
  bool ExchangeReady() const { return ExchangeGoods.has_value(); }
  bool HasExtra() const;  // all pools are won
  LotteryPoolState GetStateOfIndex(size_t index) const;
  std::string GetTitle(size_t index) const;
  void Json(platform::JsonFields& f);
};

}  // namespace game
