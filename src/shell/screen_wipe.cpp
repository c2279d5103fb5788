#include "shell/screen_wipe.h"

#include <algorithm>

#include "platform/draw/screen.h"

namespace game {
namespace {

constexpr int kOrder = 90;              // above the screens, below the dialogs
constexpr double kPatience = 3;         // s
constexpr float kCurtainDelay = 0.15f;  // of each curtain after the one before, as a share of the wipe

}  // namespace

void ScreenWipePresenter::Begin(bool fade_in, std::function<void()> finished) {
  finished_ = std::move(finished);
  finish_time_ = UnscaledRunningTime() + wipeDuration;
  isFadeIn = fade_in;
  object.SetActive(true);
}

void ScreenWipePresenter::Frame() {
  const double left = std::max(0.0, (finish_time_ - UnscaledRunningTime()) / wipeDuration);
  SetMaterialAmount(static_cast<float>(isFadeIn ? 1 - left : left));
  if (left > 0) return;
  if (const auto finished = std::exchange(finished_, nullptr)) finished();  // it may begin another wipe
}

void ScreenWipePresenter::SetMaterialAmount(float amount) {
  const float all = std::clamp(amount, 0.f, 1.f) * (1 + 3 * kCurtainDelay);
  for (int lane = 0; lane < 4; ++lane)
    curtains_[lane].SetAmount(Ease::InOutCubic(std::clamp(all - float(lane) * kCurtainDelay, 0.f, 1.f)));
}

void ScreenWipeManager::Created() {
  object.MakeCanvas(kOrder);
  screenWipePresenter = Open<ScreenWipePresenter>(object);
  loadingIndicator = screenWipePresenter->object.FindBelow("spinner");
  Show(false);
}

void ScreenWipeManager::Show(bool visible) {
  seq.Kill();
  loadingIndicator.SetActive(false);
  screenWipePresenter->isFadeIn = visible;
  screenWipePresenter->SetMaterialAmount(visible ? 1 : 0);
  screenWipePresenter->object.SetActive(visible);
}
void ScreenWipeManager::ReadyToIn() { Show(false); }
void ScreenWipeManager::ReadyToOut() { Show(true); }

void ScreenWipeManager::FadeIn(std::function<void()> finished) {
  screenWipePresenter->FadeIn([this, finished] {
    seq.Kill();
    seq = Sequence().Hold(kPatience).Call([this] { loadingIndicator.SetActive(true); }).Unscaled().Link(this);
    if (finished) finished();
  });
}

void ScreenWipeManager::FadeOut(std::function<void()> finished) {
  seq.Kill();
  loadingIndicator.SetActive(false);
  screenWipePresenter->FadeOut([this, finished] {
    screenWipePresenter->object.SetActive(false);
    if (finished) finished();
  });
}

void DragItem::Created() {
  FingerDown.Subscribe(this, [this](const Finger& finger) { touchFirst = finger.point; });
  FingerUp.Subscribe(this, [this](const Finger& finger) {
    const Vec2 way = (finger.point - touchFirst) * (1 / CanvasFactor());
    if (!object.ActiveInTree() || std::abs(way.x) <= std::max(std::abs(way.y), slidingDistance)) return;
    if (const auto& action = way.x > 0 ? ToRight : ToLeft) action();
  });
}

}  // namespace game
