#include "meta/skins/skins.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "platform/ui/list.h"
#include "playroom/gamepad_manager.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/links.h"
#include "shell/places.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using Infos = std::shared_ptr<GamePadAppearanceInfos>;
using Bundle = GamePadAppearanceInfos::Bundle;

Task<> Choose(Infos infos, Bundle bundle) {
  Tracker::Send("v2_character_arrow_list", "click_select");
  co_await GamePadAppearanceInfos::PostUpdateSelected(infos, bundle);
}

class SkinCard : public View {
 public:
  void Show(Infos infos, Bundle bundle, bool may_go);

 private:
  Image picture = ui("picture"), bar = ui("bar");
  Object lanes = ui("lanes"), got = ui("got"), progress = ui("progress"), isNew = ui("isNew"), inUse = ui("inUse");
  Text desc = ui("desc"), count = ui("count");
  Button use = ui("use"), go = ui("go");
  Scope selected_, new_;
};

void SkinCard::Show(Infos infos, Bundle bundle, bool may_go) {
  desc = bundle->Description();
  count = std::to_string(bundle->Current()) + "/" + std::to_string(bundle->Total());
  bar.SetAmount(float(bundle->Current()) / float(std::max(1, bundle->Total())));
  progress.SetActive(!bundle->IsUnlocked() && bundle->ShowProgress());
  got.SetActive(bundle->IsUnlocked());
  go.SetActive(may_go && bundle->CanGo());
  Pictures::Show(picture, bundle->model.Preview, lanes);

  use.SetTask([=] { return Choose(infos, bundle); });
  go.SetClick([=] {
    Tracker::Send("v2_character_arrow_list", "click_to_unlock_page");
    DialogManager::DismissAllDialog();
    FollowLink(bundle->model.OpenURL);
  });
  new_ = bundle->HasRedDot.Subscribe([this](bool is_new) { isNew.SetActive(is_new); });
  selected_ = infos->SelectedBundle.Subscribe([=, this](const Bundle& selected) {
    inUse.SetActive(selected == bundle && bundle->IsUnlocked());
    use.SetActive(selected != bundle && bundle->IsUnlocked());
  });
}

class SkinsDialog : public BaseDialog {
 public:
  void Fill(Infos infos, const std::string& task, bool may_go) {
    const auto& bundles = infos->Bundles;
    skins.Rows<SkinCard>(
        kCard, [=] { return infos->Bundles.size(); },
        [=](SkinCard& card, int row) { card.Show(infos, infos->Bundles[size_t(row)], may_go); });
    skins.Reload();
    const auto wanted = std::ranges::find(bundles, infos->Find(task));
    if (wanted != bundles.end()) skins.JumpTo(int(wanted - bundles.begin()));
    Tracker::Send("v2_character_arrow_list", "enter");
  }

 private:
  static constexpr float kCard = 248;
  List skins = ui("skins");
};

// One that has just been earned.
class SkinEarnedDialog : public BaseDialog {
 public:
  bool followed = false;

  void Fill(const Bundle& bundle) {
    Pictures::Show(picture, bundle->model.Preview, lanes);
    SetTitle(I18N::Text("skins_earned"));
    SetMessage(bundle->Description());
    doneButton.SetCaption(I18N::Text("skins_look"));
    doneButton.SetClick([this, task = bundle->TID()] {
      Tracker::Send("v2_character_arrow_window", "go");
      followed = true;
      DismissWithOKSE();
      ShowSkins(task);
    });
    closeButton.SetClick([this] {
      Tracker::Send("v2_character_arrow_window", "cancel");
      DismissWithCancelSE();
    });
    cancelButton.SetActive(false);
    Tracker::Send("v2_character_arrow_window", "show");
  }

 private:
  Image picture = ui("picture");
  Object lanes = ui("lanes");
};

Bundle earned;  // the next to be told
const Popup kEarned(Popup::Home, -3,
                    {.due =
                         [] {
                           if (!earned) earned = GamePadAppearanceManager::Instance().TryPopUnlocked();
                           return earned != nullptr;
                         },
                     .show = []() -> Task<bool> {
                       for (; earned && AtATab(); earned = GamePadAppearanceManager::Instance().TryPopUnlocked()) {
                         auto* dialog = DialogManager::GetDialog<SkinEarnedDialog>();
                         dialog->Fill(std::exchange(earned, nullptr));
                         dialog->Show();
                         const auto followed = std::make_shared<bool>(false);
                         dialog->OnDismissAction([=] { *followed = dialog->followed; });
                         co_await dialog->WaitForDismiss();
                         if (*followed) co_return false;
                       }
                       co_return true;
                     }});

const BootStep kHints(BootPhase::Player, [] {
  Home().Received.Subscribe(&GamePadAppearanceManager::Instance(), [](const Message& message) {
    if (message.type == WSMessageType::ServerPostAppHint)
      GamePadAppearanceManager::Instance().BundleUnlocked(message.payload["gamepad_bundle_tid"].String());
  });
  GamePadAppearanceManager::Instance().HasRedDot.Subscribe(&GamePadAppearanceManager::Instance(), [](bool is_new) {
    RedDots::Instance().Set("home/settings/skins", is_new);
  });
  return Task<>();
});

const AddOn kRow(AddOn::Settings, 0,
                 [](Object rows) { Button(MakeLayout("SkinsRow", rows)).SetTask([] { return ShowSkins(); }); });

}  // namespace

Task<> ShowSkins(std::string task, bool may_go) {
  const Infos infos = co_await GamePadAppearanceManager::Instance().GetInfoAsync();
  if (!infos) co_return;
  auto* dialog = DialogManager::GetDialog<SkinsDialog>();
  dialog->Fill(infos, task, may_go);
  dialog->Show();
}

}  // namespace game
