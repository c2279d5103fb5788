// Paper that bursts from the middle and flutters down, once, when it is shown. In a layout:
//
//   object confetti size=1080x1500 +Confetti

#include <cmath>
#include <random>

#include "platform/draw/screen.h"
#include "platform/tree/layout.h"

namespace game {
namespace {
using namespace platform;

constexpr int kPieces = 90;
constexpr float kGravity = 1500, kSlow = 420;  // units per s², the fastest fall in units per s
constexpr double kLasts = 2.6;                 // s

class Confetti : public Graphic {
 public:
  Confetti() { catches = false; }
  void Draw(DrawList& list, const Transform& to_screen, const Rect&, Color tint) override {
    const auto t = float(UnscaledRunningTime() - since_);
    if (t > kLasts) return;
    for (const Piece& piece : pieces_) {
      const float air = 1 - std::exp(-3.2f * t);  // paper is soon slowed down
      const float fall = t < kSlow / kGravity ? kGravity * t * t / 2 : kSlow * t - kSlow * kSlow / kGravity / 2;
      const Vec2 at{piece.way.x * air + 26 * std::sin(piece.turn * t * 0.5f + piece.phase), piece.way.y * air - fall};
      const float flip = std::cos(piece.turn * t + piece.phase), angle = piece.phase + t * piece.turn * 0.3f;
      const Transform place =
          to_screen *
          Transform{std::cos(angle), std::sin(angle), -std::sin(angle) * flip, std::cos(angle) * flip, at.x, at.y};
      const float alpha = std::min(1.f, float(kLasts - t) / 0.6f);
      list.Quad(nullptr, place, {-piece.size, -piece.size * 0.6f, piece.size * 2, piece.size * 1.2f}, {0, 0, 1, 1},
                piece.color.WithAlpha(alpha * tint.a));
    }
  }

 private:
  struct Piece {
    Vec2 way;
    float size, turn, phase;
    Color color;
  };
  void Shown() override {
    since_ = UnscaledRunningTime();
    std::minstd_rand dice(7);
    const auto from = [&](float low, float high) { return std::uniform_real_distribution<float>(low, high)(dice); };
    static constexpr const char* kColors[] = {"lane0", "lane1", "lane2", "lane3", "ink"};
    pieces_.clear();
    for (int i = 0; i < kPieces; ++i) {
      const float angle = from(0.15f, 2.99f), far = from(350, 1150);
      pieces_.push_back({{far * std::cos(angle) * 0.75f, far * std::sin(angle)},
                         from(12, 24),
                         from(5, 12),
                         from(0, 6.28f),
                         StyleColor(kColors[i % 5])});
    }
  }
  std::vector<Piece> pieces_;
  double since_ = 0;
};
const LayoutComponent<Confetti> kConfetti("Confetti");

}  // namespace
}  // namespace game
