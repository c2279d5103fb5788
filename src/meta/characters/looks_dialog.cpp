#include "meta/characters/looks_dialog.h"

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "meta/characters/cast_cell.h"
#include "platform/ui/list.h"
#include "roles/role_look.h"

namespace game {
namespace {

class LooksDialog : public BaseDialog {
 public:
  void Load(const CustomBfModel& role, int shown, std::function<void(int level)> choose) {
    SetTitle(role.Role.Title);
    SetMessage(I18N::Text("ex_choose"));
    doneButton.SetActive(false);
    cancelButton.SetActive(false);
    const int levels = role.Role.IsEX() ? role.Role.MaxEXLevelForFullModel() : 0;
    const int unlocked = role.Restriction ? role.Restriction->UnlockedEXLevel.value_or(0) : 0;
    looks.SetHeight(kCellHeight * static_cast<float>((levels + kColumns - 1) / kColumns));
    looks.Cells<CastCell>(
        kColumns, kCellHeight, [=] { return levels; },
        [=, this](CastCell& cell, int i) {
          const int level = i + 1;
          ItemLook look = LookOf(*role.Role.TryConstructRoleModelForEXLevel(level));
          look.badge = "";
          cell.Show(look, {.looked_at = level == shown, .locked = level > unlocked, .place = level == shown ? 0 : -1});
          const Button button(cell.object);
          button.SetClickable(level <= unlocked);
          button.SetClick([=, this] {
            choose(level);
            Dismiss();
          });
        });
    looks.Reload();
  }

 private:
  static constexpr int kColumns = 3;
  static constexpr float kCellHeight = 340;
  List looks = ui("looks");
};

}  // namespace

Task<int> ChooseLook(CustomBfModel role, int shown) {
  const auto chosen = std::make_shared<int>(0);
  auto* dialog = DialogManager::GetDialog<LooksDialog>();
  dialog->Load(role, shown, [=](int level) { *chosen = level; });
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return *chosen;
}

}  // namespace game
