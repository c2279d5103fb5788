#include "roles/team_roles.h"

#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "net/exception_helper.h"
#include "roles/wardrobe.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

RoleModel InBattle(const OwnRole& role) { return role->ConstructPreviewingBattleBF().value_or(role->Role); }

std::string EmptyPlace(int place) { return OwnRolesManager::BattleBFDefaultRids[size_t(place)]; }

}  // namespace

std::vector<RoleModel> TeamOf(const UserModel& player) {
  std::vector<RoleModel> team;
  for (const auto& role : player.BattleBFs)
    if (role) team.push_back(*role);
  if (team.empty()) team.push_back(player.BF.value_or(OwnRolesManager::Instance().DefaultBfModel()->Role));
  return team;
}
std::vector<RoleModel> OwnTeam() {
  const TeamRoles::Team team = TeamRoles::Instance().Now();
  return TeamOf({.BattleBFs = {team.begin(), team.end()}});
}

TeamRoles::TeamRoles() {
  NotificationCenter::RoleAdded.Subscribe(this, [this](int) { Changed(); });
}

// Until the player has chosen the first one, it is the singer of his home, as he stands there.
TeamRoles::Team TeamRoles::Now() const {
  const OwnRolesManager& own = OwnRolesManager::Instance();
  Team team;
  if (const UserModel* user = UserProfileManager::Instance().User())
    std::copy_n(user->BattleBFs.begin(), std::min(team.size(), user->BattleBFs.size()), team.begin());
  for (auto& member : team) {  // he may have reached a higher EX level
    const OwnRole owned = member ? own.GetCustomBFModel(member->Rid) : nullptr;
    if (!owned || !owned->Role.IsEX()) continue;
    const auto around = member->RoleLocationDecorInfoDict;
    member = InBattle(owned);
    member->RoleLocationDecorInfoDict = around;
  }
  if (!team[0])
    team[0] = own.selectedRole->ConstructPreviewingBF()
                  .value_or(own.selectedRole->Role)
                  .Wearing(Wardrobe::Instance().Worn(Wardrobe::kOwn));
  if (team[0]->Rid == OwnRolesManager::DEFAULT_BF_RID) team[0] = own.DefaultBfModel()->Role;
  return team;
}

Task<> TeamRoles::TellFirst() {
  const UserModel* user = UserProfileManager::Instance().User();
  if (user && user->BattleBFs.size() == kPlaces) co_return;
  Edit();
  co_await UserProfileManager::Instance().UpdateVSBattleBFsAsync({edited_.begin(), edited_.end()});
}

// --- the copy ---

void TeamRoles::Edit() {
  edited_ = Now();
  for (int place = 0; place < kPlaces; ++place) Wardrobe::Instance().Take(place, edited_[size_t(place)]);
}

std::vector<OwnRole> TeamRoles::Candidates(int place) const {
  std::vector<OwnRole> roles = OwnRolesManager::Instance().GetAniListByType(AniTypes::BF);
  if (place == 0) return roles;
  roles[0] = std::make_shared<CustomBfModel>();
  roles[0]->Role = {.Rid = EmptyPlace(place), .Title = I18N::Text("team_nobody")};
  return roles;
}

std::string TeamRoles::Chosen(int place) const {
  const auto& member = edited_[size_t(place)];
  return member ? member->Rid : EmptyPlace(place);
}

void TeamRoles::Choose(int place, OwnRole role) {
  auto& member = edited_[size_t(place)];
  const bool nobody = place > 0 && role->Role.Rid == EmptyPlace(place);
  member = nobody ? std::nullopt : std::optional(InBattle(role));
  Wardrobe::Instance().KeepFitting(place, member);
}

bool TeamRoles::Differs() const {
  const UserModel* user = UserProfileManager::Instance().User();
  if (!user || user->BattleBFs.size() != kPlaces) return true;
  const auto form = [](const std::optional<RoleModel>& role) { return role ? role->ConvertBFToPostInfo() : Json(); };
  for (int place = 0; place < kPlaces; ++place) {
    std::optional<RoleModel> member = edited_[size_t(place)], told = user->BattleBFs[size_t(place)];
    if (place == 0 && !told) told = Now()[0];
    if (member) member = member->Wearing(Wardrobe::Instance().Worn(place));
    if (form(member) != form(told)) return true;
  }
  return false;
}

Task<> TeamRoles::Save(std::string room) {
  bool saved = false;
  if (Differs()) {
    const Scope dressing = Wardrobe::Instance().Dressing();  // another attempt tells the same
    const std::vector<std::optional<RoleModel>> team(edited_.begin(), edited_.end());
    saved = co_await ExceptionHelper::ManualRetry(
        [=] { return UserProfileManager::Instance().UpdateVSBattleBFsAsync(team, room); });
  }
  Wardrobe::Instance().TakeFromProfile();  // also what has come meanwhile
  if (saved) Changed();
}

}  // namespace game
