#include "models/reward.h"

#include <algorithm>

namespace game {

bool IsPureQuantity(RewardType type) {
  using enum RewardType;
  constexpr RewardType kTypes[] = {Diamond,      StarShield,       ActivePoint,       StarBooster, EventActivePoint,
                                   BFDrawTicket, DailyActivePoint, WeeklyActivePoint, Relic,       Divinity};
  return std::ranges::find(kTypes, type) != std::end(kTypes);
}

std::optional<RewardModel> RewardModel::CreateByQuantity(RewardType type, int quantity) {
  if (!IsPureQuantity(type)) return std::nullopt;
  RewardModel reward;
  reward.Type = type;
  reward.Quantity = quantity;
  return reward;
}

RewardType RewardModel::GetRewardType() const {
  using enum RewardType;
  switch (Type) {  // without a default: a new kind that is missing here doesn't compile
    case EMPTY:
    case Diamond:
    case RewardType::Role:
    case Border:
    case StarShield:
    case RewardType::Decor:
    case ActivePoint:
    case RewardType::Emoticon:
    case StarBooster:
    case EventActivePoint:
    case RewardType::EntryEffect:
    case RewardType::Keepsake:
    case BFDrawTicket:
    case DailyActivePoint:
    case WeeklyActivePoint:
    case Relic:
    case Divinity:
    case GamePadBundle: return Type;
    case Unknown: break;
  }
  return Unknown;
}

bool RewardModel::IsValid() const {
  switch (GetRewardType()) {
    case RewardType::EMPTY:
    case RewardType::Unknown:
    case RewardType::GamePadBundle: return false;
    case RewardType::Role: return Role.has_value();
    case RewardType::Border: return Box.has_value();
    case RewardType::Decor: return Decor.has_value();
    case RewardType::Emoticon: return Emoticon.has_value();
    case RewardType::EntryEffect: return EntryEffect.has_value();
    case RewardType::Keepsake: return Keepsake.has_value();
    default: return Quantity.has_value();
  }
}

bool RewardModel::ShouldShowBFChallengeReward() const {
  return BFChallenge && BFChallenge->State == RoleChallengeState::Complete;
}
bool RewardModel::ShouldShowChallengeUnlocked() const {
  return BFChallenge && BFChallenge->State == RoleChallengeState::Unlocked;
}

bool RewardModel::IsSameForActualReward(const RewardModel& other) const {
  if (Type != other.Type) return false;
  const auto same = [](const auto& mine, const auto& theirs, auto id) {
    return mine && theirs ? (*mine).*id == (*theirs).*id : mine.has_value() == theirs.has_value();
  };
  switch (GetRewardType()) {
    case RewardType::EMPTY:
    case RewardType::Unknown:
    case RewardType::GamePadBundle: return true;
    case RewardType::Role:
      return same(Role, other.Role, &RoleModel::Rid) &&
             UnlockedEXLevel.value_or(1) == other.UnlockedEXLevel.value_or(1);
    case RewardType::Border: return same(Box, other.Box, &BoxModel::boxId);
    case RewardType::Decor: return same(Decor, other.Decor, &DecorModel::Did);
    case RewardType::Emoticon: return same(Emoticon, other.Emoticon, &EmoticonInfoModel::EID);
    case RewardType::EntryEffect: return same(EntryEffect, other.EntryEffect, &EntryEffectModel::EFID);
    case RewardType::Keepsake: return same(Keepsake, other.Keepsake, &KeepsakeModel::ID) && Quantity == other.Quantity;
    default: return Quantity == other.Quantity;
  }
}

void RewardModel::Json(platform::JsonFields& f) {
  f.Vital("type", Type).Vital("quantity", Quantity)("role", Role)("unlocked_ex_level", UnlockedEXLevel);
  f("bf_preview", BFPreview)("bf_challenge", BFChallenge)("bf_challenge_reward", BFChallengeReward);
  f("cover", Cover)("name_box", Box)("decor", Decor)("emoticon", Emoticon)("entry_effect", EntryEffect);
  f("keepsake", Keepsake)("convert_refer", ConvertRefer)("arrow", Arrow)("click_effect", ClickEffect);
}

bool PiecewiseSame(const Rewards& first, const Rewards& second) {
  return std::ranges::equal(first, second, [](auto& mine, auto& theirs) { return mine.IsSameForActualReward(theirs); });
}

Rewards OfValidRewardType(const Rewards& rewards, RewardType type) {
  Rewards found;
  std::ranges::copy_if(rewards, std::back_inserter(found),
                       [=](const RewardModel& reward) { return reward.IsValid() && reward.GetRewardType() == type; });
  return found;
}

const RewardModel* GetChallengeShownInSequence(const Rewards& rewards) {
  const auto found = std::ranges::find_if(rewards, &RewardModel::ShouldShowBFChallengeUnlocked);
  return found == rewards.end() ? nullptr : &*found;
}

// Kinds come in the order of their first entry.
Rewards MergeByQuantityIgnoreRefer(const Rewards& rewards) {
  Rewards merged;
  std::vector<RewardType> done;
  for (const RewardModel& first : rewards) {
    const RewardType type = first.GetRewardType();
    if (std::ranges::find(done, type) != done.end()) continue;
    done.push_back(type);
    auto sum = RewardModel::CreateByQuantity(type, 0);
    for (const RewardModel& reward : rewards) {
      if (reward.GetRewardType() != type) continue;
      if (sum) *sum->Quantity += reward.Quantity.value_or(0);
      else merged.push_back(reward);
    }
    if (sum) merged.push_back(*sum);
  }
  return merged;
}

void KeepsakeModel::Json(platform::JsonFields& f) { f("id", ID); }
void RewardModelResponse::Json(platform::JsonFields& f) { f("reward", Reward); }
void RewardModelList::Json(platform::JsonFields& f) { f("rewards", Rewards); }
void RewardReceiveModel::Json(platform::JsonFields& f) {
  f("receive_id", ReceiveID)("reward", Reward)("status", Status);
}
void CollectionModel::Json(platform::JsonFields& f) {
  f("role", Role)("desc", Desc)("open_url", OpenUrl)("type", Type)("count", Count)("reward", Reward);
}
void CollectionRolesModel::Json(platform::JsonFields& f) { f("roles", collectionRoles); }
void RewardAdjustmentModel::Json(platform::JsonFields& f) { f("amount", Amount)("rewards", Rewards); }
void PurchaseResponseModel::Json(platform::JsonFields& f) { f("cost", cost)("rewards", Rewards); }

}  // namespace game
