// Who stood on the stage, as the reports of finished plays tell it.

#include "foundation/hooks.h"
#include "playroom/play_report.h"
#include "roles/own_roles_manager.h"
#include "shell/user_profile_manager.h"
#include "songs/play.h"

namespace game {
namespace {

void AddRoles(Json& body) {
  body.Set("bf", OwnRolesManager::SelectedRoleRid.Get());
  if (const int level = OwnRolesManager::SelectedEXLevel.Get(); level >= 0) body.Set("exbf_level", level);
  body.Set("gf", OwnRolesManager::SelectedGfRid.Get());
  body.Set("revive", OwnRolesManager::SelectedDeathRid.Get());
  if (const auto& stage = Play::Latest->stage) {
    body.Set("actual_bf", OwnRolesHelper::GetTrackActualBF(stage));
    body.Set("actual_gf", OwnRolesHelper::GetTrackActualGF(stage));
  }
}

void AddDecors(Json& body) {
  const RoleModel::Decorations worn = UserProfileManager::Worn(UserProfileManager::kRole);
  if (const auto bf = OwnRolesManager::Instance().selectedRole->ConstructPreviewingBF())
    body.Set("decors", WriteJson(bf->ConvertBFToPostIntInfo(&worn)));
}

const Install kInstalled([] {
  PlayReport::AddRoles = AddRoles;
  PlayReport::AddDecors = AddDecors;
});

}  // namespace
}  // namespace game
