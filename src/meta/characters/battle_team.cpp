#include "meta/characters/battle_team.h"

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "meta/characters/role_editor.h"
#include "online/personal_buttons.h"
#include "roles/team_roles.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr RolePlace Place(const char* caption) {
  constexpr const char* kEvent = "v2_battle_mode_edit_team";
  return {AniTypes::BF, caption, TextKey("team_introduction"), nullptr, kEvent, "bf", kEvent, "tap_bf"};
}

const PlayerPrefNormalBool kExplain{"need.push.queue.description.dialog", true};  // the first time

class BattleTeamDialog : public BaseDialog {
 public:
  void Load(const std::string& room) {
    team().Edit();
    editor->Edit({.type = BFEditType::BattleBFTeamDialog,
                  .places = {Place(TextKey("team_first")), Place(TextKey("team_second")), Place(TextKey("team_third"))},
                  .candidates = [](int place) { return team().Candidates(place); },
                  .chosen = [](int place) { return team().Chosen(place); },
                  .choose = Choose,
                  .wear = Wear,
                  .in_room = !room.empty()});
    doneButton.SetClick([this] { DismissWithOKSE(); });
    OnDismissAction([room] { team().Save(room); });
  }
  void Show() override {
    BaseDialog::Show();
    if (kExplain) editor->Explain();
    kExplain = false;
  }

 private:
  static TeamRoles& team() { return TeamRoles::Instance(); }
  static Task<> Choose(int place, OwnRole role) {
    team().Choose(place, std::move(role));
    co_return;
  }
  static Task<> Wear(int place, OwnRole role, DecorLocation location, RoleDecorModel thing) {
    if (team().Chosen(place) != role->Role.Rid) team().Choose(place, std::move(role));
    Wardrobe::Instance().Wear(place, location, std::move(thing));
    co_return;
  }

  RoleEditor* editor = Open<RoleEditor>(ui("editor"));
  const Scope dressing = Wardrobe::Instance().Dressing();  // the server is told at the end
};

}  // namespace

Task<> EditBattleTeam(std::string room) {
  Tracker::Send("v2_battle_mode_edit_team", "enter", {}, PlaceInTraces());
  auto* dialog = DialogManager::GetDialog<BattleTeamDialog>();
  dialog->Load(room);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
}
const PersonalButton kButton(1, "TeamButton", EditBattleTeam);

}  // namespace game
