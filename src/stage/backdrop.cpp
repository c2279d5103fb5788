#include "stage/backdrop.h"

namespace game {
using namespace platform;

static constexpr int kLayer = -10;  // where a template does not say it

Backdrop::Backdrop(std::vector<TemplatePtr> choices) : choices_(std::move(choices)) {
  Replace(choices_.empty() ? nullptr : choices_[0]);
}

void Backdrop::Show(int index) {
  if (index < 0 || size_t(index) >= choices_.size() || index == current_) return;
  current_ = index;
  Replace(choices_[size_t(index)]);
}

void Backdrop::Replace(TemplatePtr shown) {
  shown_.Destroy();
  if (!shown) shown = Template::Find("BG_default");
  if (!shown) return;
  shown_ = shown->Make();
  if (!shown_.node()->sorted) shown_.SetSorting(kLayer);
}

}  // namespace game
