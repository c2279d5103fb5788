#pragma once
// What the server grants: one record for all kinds.

#include "models/emoticon.h"
#include "models/gamepad.h"
#include "models/role.h"
#include "models/user.h"

namespace game {

enum class RewardType {
  EMPTY = -9999,
  Unknown = -1,
  Diamond = 1,
  Role,
  Border,
  StarShield,
  Decor,
  ActivePoint,
  Emoticon,
  StarBooster,
  EventActivePoint,
  EntryEffect,
  Keepsake,
  BFDrawTicket,
  DailyActivePoint,
  WeeklyActivePoint,
  Relic,
  Divinity,
  GamePadBundle,
};
bool IsPureQuantity(RewardType type);  // a number of something, and nothing else

struct KeepsakeModel {
  std::string ID;
  void Json(platform::JsonFields& f);
};

struct RewardModel {
  RewardType Type{};
  std::optional<int> Quantity;
  std::optional<RoleModel> Role;
  std::optional<int> UnlockedEXLevel;
  std::optional<RoleStatePreviewModel> BFPreview;
  std::optional<RoleChallengePreviewModel> BFChallenge;
  std::shared_ptr<RewardModel> BFChallengeReward;
  std::optional<CoverModel> Cover;  // in place of the kind's own picture
  std::optional<BoxModel> Box;
  std::optional<DecorModel> Decor;
  std::optional<EmoticonInfoModel> Emoticon;
  std::optional<EntryEffectModel> EntryEffect;
  std::optional<KeepsakeModel> Keepsake;
  std::shared_ptr<RewardModel> ConvertRefer;
  std::optional<ArrowModel> Arrow;
  std::optional<ClickEffectModel> ClickEffect;

  static std::optional<RewardModel> CreateByQuantity(RewardType type, int quantity);  // none for other kinds
  static RewardModel CreateDiamond(int quantity) { return *CreateByQuantity(RewardType::Diamond, quantity); }

  RewardType GetRewardType() const;  // Unknown for a number without a meaning
  bool IsValid() const;              // it has what its kind promises
  bool IsEXUpgrade() const { return UnlockedEXLevel.value_or(0) > 1; }
  bool ShouldShowBFChallengeReward() const;
  bool ShouldShowChallengeUnlocked() const;
  bool ShouldShowBFChallengeUnlocked() const { return ShouldShowChallengeUnlocked() && Role; }
  bool IsSameForActualReward(const RewardModel& other) const;  // the player gets the same thing
  void Json(platform::JsonFields& f);
};

using Rewards = std::vector<RewardModel>;
bool PiecewiseSame(const Rewards& first, const Rewards& second);
Rewards OfValidRewardType(const Rewards& rewards, RewardType type);
const RewardModel* GetChallengeShownInSequence(const Rewards& rewards);  // the first that opens a challenge, or null
Rewards MergeByQuantityIgnoreRefer(const Rewards& rewards);              // one entry for each kind of quantity

struct RewardModelResponse {
  RewardModel Reward;
  void Json(platform::JsonFields& f);
};
struct RewardModelList {
  game::Rewards Rewards;
  void Json(platform::JsonFields& f);
};
struct RewardReceiveModel {
  std::string ReceiveID;
  RewardModel Reward;
  int Status = 0;
  void Json(platform::JsonFields& f);
};

// GET /korvandel/role/collection
struct CollectionModel {
  enum class CollectionType { None, UnlockFromElsewhere, CollectCharacters };
  RoleModel Role;
  std::string Desc, OpenUrl;
  CollectionType Type = CollectionType::None;
  int Count = 0;
  std::optional<RewardReceiveModel> Reward;
  void Json(platform::JsonFields& f);
};
struct CollectionRolesModel {
  std::vector<CollectionModel> collectionRoles;
  void Json(platform::JsonFields& f);
};

struct RewardAdjustmentModel {
  int Amount = 0;
  game::Rewards Rewards;
  void Json(platform::JsonFields& f);
};
struct PurchaseResponseModel {
  int cost = 0;  // the price paid
  game::Rewards Rewards;
  void Json(platform::JsonFields& f);
};

}  // namespace game
