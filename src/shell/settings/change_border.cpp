// Another frame around the player's name.

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "net/exception_helper.h"
#include "platform/ui/list.h"
#include "shell/purse.h"
#include "shell/settings/settings.h"
#include "shell/user_name_manager.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/players.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

std::string Worn() { return UserNameManager::Instance().userBoxModel->value_or(UserNameManager::DEFAULT_BOX).boxId; }

Task<> Wear(BoxModel box) {
  const auto result = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
      [=] { return UserProfileManager::Instance().UpdateNameBoxAsync(box); });
  if (!result) co_return Purse::Doubt();  // only the reply may be lost
  if (*result != UpdateProfileResult::Success) co_return Prompt::Alert(I18N::Text(TextOf(*result)));
  Tracker::Send("v2_character_name_board", "change_success");
  UserNameManager::Instance().userBoxModel = box;
  ToastManager::Show(I18N::Text("namebox_changed"));
}

class BorderRow : public View {
 public:
  void Show(const BoxModel& box, bool chosen, std::function<void()> choose) {
    const bool plain = box.boxId == UserNameManager::DEFAULT_BOX.boxId;
    name->Show({.User = UserModel{.ScreenName = plain ? I18N::Text("no_name_border") : box.boxTitle, .NameBox = box}});
    frame.SetActive(chosen);
    Button(object).SetClick(std::move(choose));
  }

 private:
  NameBox* name = Open<NameBox>(ui("name"));
  Object frame = ui("frame");
};

class ChangeBorderDialog : public BaseDialog {  // what is chosen when it closes is worn
  void Created() override {
    SetTitle(I18N::Text("name_border"));
    SetMessage("");
    cancelButton.SetActive(false);
    for (const Button& button : {doneButton, closeButton}) button.SetClick([this] { Close(); });
    rows.Rows<BorderRow>(
        150, [this] { return boxes.size(); },
        [this](BorderRow& row, int i) {
          const std::string id = boxes[size_t(i)].boxId;
          row.Show(boxes[size_t(i)], id == chosen, [=, this] {
            chosen = id;
            rows.Refresh();
          });
        });
    rows.Reload();
  }
  void Close() {
    const auto box = std::ranges::find(boxes, chosen, &BoxModel::boxId);
    if (chosen != Worn() && box != boxes.end()) Wear(*box);
    DismissWithOKSE();
  }
  static std::vector<BoxModel> All() {
    std::vector<BoxModel> all = UserNameManager::Instance().boxModels;
    all.insert(all.begin(), UserNameManager::DEFAULT_BOX);
    return all;
  }

  const std::vector<BoxModel> boxes = All();
  std::string chosen = Worn();
  List rows = ui("rows");
};

}  // namespace

void ShowChangeBorder() {
  Tracker::Send("v2_character_name_board", "enter");
  DialogManager::GetDialog<ChangeBorderDialog>()->ShowWithOKSE();
}

}  // namespace game
