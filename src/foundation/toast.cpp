#include "foundation/toast.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kToastOrder = DialogManager::SORTING_ORDER_LIMIT + 5;

double ReadingTime(const std::string& text) {
  const auto letters = std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
  switch (LocalizationManager::Instance().CurrentLang) {
    case Lang::EN: return 0.06 * static_cast<double>(letters);
    case Lang::JA:
    case Lang::KO: return 0.1 * static_cast<double>(letters);
    default: return 0.2 * static_cast<double>(letters);
  }
}

Object MakePersistent(const char* layout, int order) {
  const Object canvas = MakeLayout(layout, {});
  canvas.MakeCanvas(order);
  canvas.KeepThroughScenes();
  return canvas;
}

}  // namespace

void BaseToastMessage::ShowWithTime(float height) {
  InitDataForChildren();
  object.SetHeight(0);
  SizeTo(object, {object.Size().x, height}, 0.3, Ease::OutCubic);
  ResetInvoke(true);
}

void BaseToastMessage::ResetInvoke(bool again) {
  CancelInvoke("Dismiss");
  if (again) Invoke("Dismiss", popupTime, [this] { Dismiss(); });
}

void BaseToastMessage::Dismiss() {
  if (!Alive() || std::exchange(dismissed_, true)) return;
  ResetInvoke(false);
  FadeTo(object, 0, 0.4, Ease::OutCubic).OnEnd([this] {
    const auto then = dismissAction;
    object.Destroy();
    if (then) then();
  });
}

ToastMessageManager::ToastMessageManager()
    : parent_(MakePersistent("ToastMessageParent", kToastOrder)), column_(parent_.FindBelow("toasts")) {}

void ToastMessageManager::ShowMessage(const std::string& text) {
  auto* toast = Create<SingleLineToastMessage>();
  toast->text = text;
  toast->ShowWithTime();
}

void ToastManager::Show(const std::string& text, std::optional<double> seconds) {
  const Object canvas = MakePersistent("ErrorTipWithCanvasDialog", kToastOrder + 1);
  game::Text(canvas.FindBelow("tipText")) = text;
  const Object panel = canvas.FindBelow("panel");
  panel.SetAlpha(0);
  Tween life = Sequence().Next(FadeTo(panel, 1, 0.2, Ease::OutCubic)).Link(canvas).Unscaled();
  const double stays = seconds.value_or(ReadingTime(text));
  if (stays > 0) life.Hold(stays).Next(FadeTo(panel, 0, 0.2)).OnEnd([=] { canvas.Destroy(); });
  Button(panel).OnClick([=] { canvas.Destroy(); });
}

}  // namespace game
