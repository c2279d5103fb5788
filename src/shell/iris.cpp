#include "shell/iris.h"

#include <vector>

#include "foundation/singleton_mono.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kOrder = 32'700;  // above all dialogs
constexpr double kSeconds = 0.45, kDark = 0.2;
constexpr float kSoft = 3;  // units of its edge

// All but a circle in the middle.
class Cover : public Graphic {
 public:
  float open = 1;

  void Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) override {
    constexpr int kSteps = 72;
    const float far = place.Size().Length() / 2, edge = far * open;
    const std::pair<float, Color> rings[] = {{edge, tint.WithAlpha(0)}, {edge + kSoft, tint}, {far + 2 * kSoft, tint}};
    vertices_.clear();
    corners_.clear();
    for (int step = 0; step < kSteps; ++step) {
      const float angle = 2 * std::numbers::pi_v<float> * float(step) / kSteps;
      for (const auto& [radius, color] : rings)
        vertices_.push_back({to_screen * (Vec2{std::cos(angle), std::sin(angle)} * radius), {}, color});
      const int here = 3 * step, next = 3 * ((step + 1) % kSteps);
      for (const int ring : {0, 1})
        for (const int corner : {here, here + 1, next + 1, here, next + 1, next})
          corners_.push_back(uint16_t(corner + ring));
    }
    list.Triangles(vertices_, corners_);
  }

 private:
  std::vector<Vertex> vertices_;
  std::vector<uint16_t> corners_;
};

class Iris : public SingletonMono<Iris> {
 public:
  void Go(const std::string& scene, bool anew) {
    scene_ = scene;
    anew_ = anew;
    if (moving_.Ended()) moving_ = Move();
  }

 private:
  void Created() override {
    object.MakeCanvas(kOrder);
    cover_ = Object::Make("iris", object).Add<Cover>();
    cover_->object.Fill();
    cover_->color = StyleColor("shade");
    object.SetActive(false);
  }
  Tween To(float open, Ease::Curve ease) {
    return TweenTo(
               this, [this] { return cover_->open; }, [this](float now) { cover_->open = now; }, open, kSeconds, ease)
        .Unscaled();
  }
  Task<> Move() {
    object.SetActive(true);
    while (std::exchange(anew_, false) || ActiveScene() != scene_) {
      const std::string scene = scene_;
      co_await To(0, Ease::OutCirc);
      co_await LoadScene(scene).Done();
      co_await UnscaledDelay(kDark * 1000);
    }
    co_await To(1, Ease::InCirc);
    object.SetActive(false);
    if (anew_ || ActiveScene() != scene_) moving_ = Move();
  }

  Cover* cover_ = nullptr;
  std::string scene_;
  bool anew_ = false;
  Task<> moving_;
};

}  // namespace

void GoThroughIris(const std::string& scene, bool anew) {
  if (anew || scene != ActiveScene() || Iris::Exists()) Iris::Instance().Go(scene, anew);
}

}  // namespace game
