#pragma once

#include "foundation/app_state.h"
#include "platform/draw/screen.h"

namespace game {

// More than one finger counts in play rooms only, unless the configuration says otherwise.
struct InputHelper {
  static void OpenMultiTouch() { SetMultiTouch(true); }
  static void CloseMultiTouch() { SetMultiTouch(AppState::IgnoreTouchEnabled()); }
};

// The strips of a canvas above and below the safe area.
struct ScreenUtils {
  static float GetCanvasOutsideTop() { return (ScreenSize().y - SafeArea().Top()) / CanvasFactor(); }
  static float GetCanvasOutsideBottom() { return SafeArea().y / CanvasFactor(); }
};

}  // namespace game
