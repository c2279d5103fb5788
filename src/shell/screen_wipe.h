#pragma once
// Closes the screen before a scene change and opens it again in the new scene:
//
//   ScreenWipeManager::Instance().FadeIn([] { LoadScene("PlayRoom"); });
//   ScreenWipeManager::Instance().ReadyToOut();  // in the new scene
//   ScreenWipeManager::Instance().FadeOut();

#include <functional>

#include "foundation/singleton_mono.h"
#include "platform/tree/tween.h"

namespace game {

// The cover: four curtains, one for each lane.
class ScreenWipePresenter : public View {
 public:
  double wipeDuration = 0.8;  // s, whatever the time scale
  bool isFadeIn = false;

  void FadeIn(std::function<void()> finished) { Begin(true, std::move(finished)); }
  void FadeOut(std::function<void()> finished) { Begin(false, std::move(finished)); }
  void SetMaterialAmount(float amount);  // 0 open, 1 closed

 private:
  void Frame() override;
  void Begin(bool fade_in, std::function<void()> finished);

  Image curtains_[4] = {ui("curtain0"), ui("curtain1"), ui("curtain2"), ui("curtain3")};
  double finish_time_ = 0;
  std::function<void()> finished_;
};

class ScreenWipeManager : public SingletonMono<ScreenWipeManager> {
 public:
  void ReadyToIn();  // open
  void FadeIn(std::function<void()> finished = {});
  void ReadyToOut();  // closed
  void FadeOut(std::function<void()> finished = {});

 private:
  void Created() override;
  void Show(bool visible);  // and nothing turns

  ScreenWipePresenter* screenWipePresenter = nullptr;
  Object loadingIndicator;  // when a closed cover waits long
  Tween seq;
};

// Tells a swipe anywhere on the screen.
class DragItem : public Component {
 public:
  float slidingDistance = 80;  // canvas units across, at least
  std::function<void()> ToRight, ToLeft;

 private:
  void Created() override;
  Vec2 touchFirst;
};

}  // namespace game
