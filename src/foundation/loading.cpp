#include "foundation/loading.h"

#include "foundation/dialog.h"
#include "foundation/scopes.h"

namespace game {
namespace {

const LayoutComponent<LoadingIndicator> kIndicator("LoadingIndicator");

// Takes the touches at once, but dims the screen only when the wait is worth it.
class LoadingDialog : public BaseDialog {
  void Appear() override {
    object.SetAlpha(0);
    FadeTo(object, 1, 0.2).After(0.15).Unscaled();
  }
};

constexpr int kMaskOrder = 32699;  // above every dialog
Ref<LoadingDialog> mask;
int holders = 0, questions = 0;

void Place() {
  if (mask) mask->object.SetActive(holders > 0 && questions == 0);
}

}  // namespace

Scope LoadingDialogDisplayScope() {
  if (!mask) {
    mask = DialogManager::GetIndependentDialog<LoadingDialog>();
    mask->object.MakeCanvas(kMaskOrder);
  }
  mask->Show();
  ++holders;
  Place();
  return Scope([] {
    if (--holders == 0 && mask) mask->Dismiss();
  });
}

Scope HoldBackLoadingMask() {
  ++questions;
  Place();
  return Scope([] {
    --questions;
    Place();
  });
}

}  // namespace game
