// Another name for the player.

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "platform/ui/controls.h"
#include "shell/purse.h"
#include "shell/settings/settings.h"
#include "shell/user_info_manager.h"
#include "shell/user_name_manager.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr int kLongest = 16;  // letters

class ChangeNameDialog : public BaseDialog {
  void Created() override;
  Task<> Start() override {
    name.Focus();
    return Renew();
  }
  Task<> Renew();
  Task<> Change();
  void MayChange() { doneButton.SetClickable(priced_ && !name.Get().empty()); }

  TextInput name = ui("nameField");
  Text problem = ui("problem");
  Object price = ui("price");
  bool priced_ = false;
  const Scope unsure_ = Purse::Doubt.On(0, [this] { Renew(); });
};

void ChangeNameDialog::Created() {
  SetTitle(I18N::Text("nickname_change"));
  messageLabel.SetActive(false);
  cancelButton.SetActive(false);
  name.SetLimit(kLongest);
  Text(name.Find("hint")) = UserNameManager::Instance().userName.Get();
  name.OnChange([this](const std::string&) {
    problem = "";
    MayChange();
  });
  doneButton.SetTask([this] { return Change(); });
  otherButton.SetActive(UserNameManager::Instance().canBox);
  otherButton.SetCaption(I18N::Text("name_border"));
  otherButton.SetClick([this] {
    DismissWithOKSE();
    ShowChangeBorder();
  });
  MayChange();
}

// What it costs may have changed.
Task<> ChangeNameDialog::Renew() {
  co_await UserNameManager::Instance().GetProfileModel(true, true);
  if (priced_ && name.Get() == UserNameManager::Instance().userName.Get()) co_return Dismiss();  // he has it after all
  const int diamonds = UserNameManager::Instance().ChangeNamePrice;
  price.SetActive(diamonds > 0);
  Text(price.Find("count")) = std::to_string(diamonds);
  doneButton.SetCaption(I18N::Text(diamonds > 0 ? "nickname_buy" : "nickname_free"));
  priced_ = true;
  MayChange();
}

Task<> ChangeNameDialog::Change() {
  const Price cost{PType::Diamond, UserNameManager::Instance().ChangeNamePrice};
  const auto got = co_await Purse::Instance().Post({.path = "/korvandel/user/profile",
                                                    .body = Json::Object{{"type", "name"}, {"name", name.Get()}},
                                                    .price = cost,
                                                    .must_tell = true});
  if (!got) co_return;
  const auto result =
      static_cast<UpdateProfileResult>(got->data["result"].Int(int64_t(UpdateProfileResult::Exception)));
  if (result != UpdateProfileResult::Success) {
    problem = I18N::Text(TextOf(result));
    UserInfoManager::Instance().LoadFetchAsync();  // a refused name costs nothing, whatever the reply says
    co_return;
  }
  ToastManager::Show(I18N::Text("nickname_changed"));
  UserNameManager::Instance().GetProfileModel(true);
  Dismiss();
}

}  // namespace

const char* TextOf(UpdateProfileResult result) {
  using enum UpdateProfileResult;
  switch (result) {
    case NameFormat: return TextKey("name_wrongformat");
    case NameRule: return TextKey("name_illegal");
    case NameUpdateLimit: return TextKey("name_change_nochance");
    case NameInterval: return TextKey("tip_operation_is_too_often");
    case LengthLimit: return TextKey("name_lengthlimits");
    case NotChange: return TextKey("name_not_change");
    default: return TextKey("loading_fail_retry_later");
  }
}

void ShowChangeName() { DialogManager::GetDialog<ChangeNameDialog>()->ShowWithOKSE(); }

}  // namespace game
