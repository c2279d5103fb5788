#include "foundation/dialog.h"

#include <algorithm>
#include <map>

#include "foundation/sounds.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kFirstOrder = 100;
constexpr double kQuick = 400;  // ms
int next_order = kFirstOrder;
std::map<std::pair<const char*, std::string>, Ref<BaseDialog>> dialogs;

// Whatever a server has to say, its buttons can be reached.
class FitsScreen : public Component {
  void Late() override {
    const float share = object.Parent().Size().y / std::max(object.Size().y, 1.f);
    if (share < 1) object.SetScale(share);
  }
};

Task<> WaitUntilGone(Ref<BaseDialog> dialog, std::stop_token stop) {
  co_await Until([=] { return !dialog || !dialog->IsShowing(); }, std::move(stop));
}

void RunAll(std::vector<std::function<void()>> actions) {
  for (const auto& action : actions) Guarded(action);
}

}  // namespace

BaseDialog::BaseDialog() {
  if (content_.ChildCount() == 0) content_.SetActive(false);
  if (panel_) panel_.Add<FitsScreen>();
  for (const Button& button : {closeButton, cancelButton}) {
    button.OnClick([this] { DismissWithCancelSE(); });
    button.SetBack(true);
  }
}

void BaseDialog::Show() {
  if (!Alive()) return;
  const bool appears = !showing_;
  showing_ = true;
  dismissed_ = false;
  object.SetActive(true);
  if (!appears) return;
  KeepOffQuickFingers();
  Appear();
}

// Their second tap was meant for what lay there before.
Task<> BaseDialog::KeepOffQuickFingers() {
  const Object shield = Object::Make("shield", object);
  shield.Fill();
  shield.Add<ImagePart>()->color.a = 0;
  co_await NextFrame();  // making a dialog can take longer than that, and nobody has seen it yet
  co_await UnscaledDelay(kQuick);
  shield.Destroy();
}

void BaseDialog::Release(const Finger& finger, bool inside) {
  if (!inside || finger.touched != object) return;
  const auto* ground = object.Get<ImagePart>();
  if (ground && ground->color.a < 1) closeButton.Press();  // a page of its own has nothing beside it
}

void BaseDialog::Appear() {
  object.SetAlpha(0);
  FadeTo(object, 1, 0.2, Ease::OutCubic).Unscaled();
  panel_.SetScale(0.92f);
  ScaleTo(panel_, 1, 0.2, Ease::OutCubic).Unscaled();
}

void BaseDialog::Dismiss() {
  if (!Alive() || std::exchange(dismissed_, true)) return;
  showing_ = false;
  object.SetActive(false);
  RunAll(on_dismiss_);
  const auto on_release = on_release_;
  DialogManager::ReleaseDialog(this);
  RunAll(on_release);
}

void BaseDialog::ShowWithOKSE() {
  SEPlayer::Instance().PlayOneShot("SE_Tap");
  Show();
}
void BaseDialog::DismissWithOKSE() {
  SoundManager::Instance().Play(SoundType::Next);
  Dismiss();
}
void BaseDialog::DismissWithCancelSE() {
  SoundManager::Instance().Play(SoundType::Back);
  Dismiss();
}

Task<> BaseDialog::WaitForDismiss(std::stop_token stop) { return WaitUntilGone(this, std::move(stop)); }

void BaseDialog::CloseWith(BaseDialog* parent) {
  parent->OnDismissAction([self = Ref<BaseDialog>(this)] {
    if (self) self->Dismiss();
  });
}

void BaseDialog::SetTitle(std::string_view text) { titleLabel = text; }
void BaseDialog::SetMessage(std::string_view text) {
  messageLabel = text;
  messageLabel.SetActive(!text.empty());
}
Object BaseDialog::Content() {
  content_.SetActive(true);
  return content_;
}

Object DialogManager::DialogParent() {
  static Object parent;
  if (!parent) {
    parent = Object::Make("DialogParent");
    parent.MakeCanvas(0);
    parent.KeepThroughScenes();
  }
  return parent;
}

BaseDialog* DialogManager::Find(const Key& key) {
  const auto found = dialogs.find(key);
  return found == dialogs.end() ? nullptr : found->second.Get();
}

Object DialogManager::MakeRoot(const std::string& name, std::shared_ptr<const Layout> layout) {
  if (!layout) layout = Layout::Find("DialogFrame");
  const Object root = layout->Make(DialogParent());
  root.SetName(name);
  root.MakeCanvas(NextOrder());
  root.SetActive(false);
  return root;
}

void DialogManager::Register(const Key& key, BaseDialog* dialog) { dialogs[key] = dialog; }

int DialogManager::NextOrder() {
  const int order = next_order;
  AddBaseSort(1);
  return order;
}

void DialogManager::Raise(BaseDialog* dialog) {
  if (dialog->object.Order() < next_order - 1) dialog->object.MakeCanvas(NextOrder());
}

void DialogManager::AddBaseSort(int orders) {
  next_order += orders;
  if (next_order > SORTING_ORDER_LIMIT) next_order = kFirstOrder;
}

void DialogManager::ReleaseDialog(BaseDialog* dialog) {
  const auto known = std::ranges::find_if(dialogs, [&](const auto& entry) { return entry.second.Get() == dialog; });
  if (!dialog || known == dialogs.end()) return;
  dialogs.erase(known);
  dialog->object.Destroy();
}

void DialogManager::DismissAllDialog(BaseDialog* but) {
  for (const auto& [key, dialog] : std::map(dialogs))
    if (dialog && dialog.Get() != but && !dialog->DoNotDismissWhenLoading && dialog->IsShowing())
      Guarded([&] { dialog->Dismiss(); });
}

}  // namespace game
