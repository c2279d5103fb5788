#include "foundation/red_dot.h"

namespace game {
namespace {
const LayoutWord kDot("dot",
                      [](Object o, const LayoutValue& name) { o.GetOrAdd<RedDotComponent>()->Follow(name.text); });
}  // namespace

void RedDots::Set(const std::string& name, int waiting) {
  if (std::exchange(waiting_[name], waiting) != waiting) Changed();
}

int RedDots::Get(const std::string& name) const {
  int sum = 0;
  for (auto it = waiting_.lower_bound(name); it != waiting_.end() && it->first.starts_with(name); ++it)
    if (it->first.size() == name.size() || it->first[name.size()] == '/') sum += it->second;
  return sum;
}

void RedDotComponent::SetValue(int value) {
  object.SetActive(value > 0);
  valueText = value > Threshold ? std::to_string(Threshold) + "+" : std::to_string(value);
}

void RedDotComponent::Follow(std::string name) {
  const auto show = [=, this] { SetValue(RedDots::Instance().Get(name)); };
  RedDots::Instance().Changed.Subscribe(this, show);
  show();
}

}  // namespace game
