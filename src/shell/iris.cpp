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
    const float far = place.Size().Length() / 2, edge = far * open;
    corners_.clear();
    AddRing(to_screen, edge, tint.WithAlpha(0), edge + kSoft, tint);
    AddRing(to_screen, edge + kSoft, tint, far + 2 * kSoft, tint);
    list.Triangles(corners_);
  }

 private:
  void AddRing(const Transform& to_screen, float inner, Color inside, float outer, Color outside) {
    constexpr int kSteps = 72;
    const auto at = [&](int step, float radius, Color color) {
      const float angle = 2 * std::numbers::pi_v<float> * float(step) / kSteps;
      return Vertex{to_screen * Vec2{radius * std::cos(angle), radius * std::sin(angle)}, {}, color};
    };
    for (int i = 0; i < kSteps; ++i)
      for (const Vertex& corner : {at(i, inner, inside), at(i, outer, outside), at(i + 1, outer, outside),
                                   at(i, inner, inside), at(i + 1, outer, outside), at(i + 1, inner, inside)})
        corners_.push_back(corner);
  }
  std::vector<Vertex> corners_;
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
