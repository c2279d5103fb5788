#pragma once

#include "platform/tree/tween.h"

namespace game {

constexpr double kVerdict = 1200;  // ms, to read it

// Comes in large, but never wider than its place.
inline void ShowVerdict(const Text& verdict) {
  const float wide = std::min(verdict.part()->OwnSize().x, verdict.Size().x);
  verdict.SetAlpha(1);
  verdict.SetScale(std::clamp(verdict.Parent().Size().x / std::max(wide, 1.f), 1.f, 1.5f));
  ScaleTo(verdict, 0.95f, 0.14, Ease::InQuad).Next(ScaleTo(verdict, 1, 0.12));
}

}  // namespace game
