#include "roles/role_look.h"

#include <map>

#include "roles/own_roles_manager.h"

namespace game {
namespace {

// That he can still rise. Only the role with all its levels tells.
std::string MarkOf(const RoleModel& role) {
  const EXUnlockType unlocked = OwnRolesManager::Instance().GetUnlockType(role);
  return unlocked == EXUnlockType::Upgrade ? "▲" : unlocked == EXUnlockType::Max ? "MAX" : "";
}

ItemLook RoleLook(const RewardModel& reward) {
  ItemLook look = LookOf(OwnRolesManager::Instance().ConstructRewardedRoleForDisplay(reward).value_or(*reward.Role));
  look.badge = MarkOf(*reward.Role);
  return look;
}
const RewardKind kRole(RewardType::Role, RoleLook,
                       [](const RewardModel& reward) { OwnRolesManager::Instance().AddRewardRole(reward); });
const RewardKind kDecor(
    RewardType::Decor, [](const RewardModel& reward) { return LookOf(*reward.Decor); },
    [](const RewardModel& reward) { OwnRolesManager::Instance().AddRewardDecor(reward); });
const RewardKind kEntryEffect(RewardType::EntryEffect,
                              [](const RewardModel& reward) { return LookOf(*reward.EntryEffect); });

const Scope kAnew = Purse::Doubt.On(0, [] { OwnRolesManager::Instance().InitOwnRoles(); });

}  // namespace

ItemLook LookOf(const RoleModel& role) {
  return {.name = role.Title,
          .cover = role.Icon,
          .rarity = role.RarityV2().value_or(RarityV2Type::None),
          .badge = MarkOf(role)};
}

ItemLook LookOf(const DecorModel& decor) {
  std::string places;
  const std::map<char, const char*> signs{{'T', "▲"}, {'L', "◀"}, {'R', "▶"}};
  for (const char place : decor.GetDecorLocationInfo()) places += signs.at(place);
  return {.name = decor.Title, .cover = decor.Icon, .badge = places};
}

ItemLook LookOf(const EntryEffectModel& effect) {
  return {.name = effect.Title, .cover = effect.Cover, .rarity = effect.Rarity};
}

}  // namespace game
