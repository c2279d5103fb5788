#include "mechanics/prizes.h"

#include <algorithm>

#include "content/season_hotfix_manager.h"
#include "foundation/sounds.h"
#include "platform/tree/animator.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"

namespace game {
namespace {

constexpr float kSmall = 0.8f;                                 // a wheel between two singers
constexpr double kShut = 1200, kOpen = 1550, kGodsOpen = 500;  // ms, of a box

class PrizeWheel : public View {
 public:
  // The light first runs faster and faster, then a whole round and on, until there are eight prizes left.
  Task<> Draw(int prize) {
    constexpr int kLast = 8, kFaster = 9, kSlower = 5;
    const int count = int(prizes.ChildCount());
    const auto steps = [count](int from, int to) { return ((to - from) % count + count) % count; };
    won_ = std::clamp(prize, 0, count - 1);
    Light();
    co_await FadeTo(object, 1, 0.3);
    pause_ = 0.8;
    for (int i = 0; i < kFaster; ++i, pause_ -= kFast) co_await Delay(kFast * 1000);
    pause_ = kFast;
    co_await Delay(kFast * 1000 * (count + steps(at_, won_ - kLast)));
    for (int i = 0; i < kSlower; ++i, pause_ += 0.09) co_await Delay(100);
    co_await Until([this] { return at_ == won_; });
    pause_ = 0;
    co_await Delay(300);
    SEPlayer::Instance().PlayOneShot("SE_Up_Level");
    co_await FadeTo(object, 0, 0.5);
  }

 private:
  void Frame() override {
    if (pause_ <= 0 || (since_ += FrameTime()) < pause_) return;
    since_ = 0;
    at_ = (at_ + 1) % int(prizes.ChildCount());
    Light();
  }
  void Light() const { frame.SetPosition(prizes.Children()[size_t(at_)].Position()); }

  static constexpr double kFast = 0.08;  // s between two steps
  Object prizes = ui("Prizes"), frame = ui("frame");
  double pause_ = 0, since_ = 0;  // s between two steps, 0: it stands; since the last one
  int at_ = 0, won_ = 0;
};

void Show(Prize prize, Object place) {
  const std::vector<Object> all = MakeLayout(OfGods(prize) ? "GodsPrizes" : "Prizes", place).Children();
  for (const Object& one : all) one.SetActive(false);
  const Object& won = all[(size_t(prize) - 1) % all.size()];  // five of each
  won.SetActive(true);
  won.SetPosition({});
}

}  // namespace

Task<> OpenBox(Object stage, Prize prize, std::string keepsake) {
  const Object box = MakeLayout("PrizeBox", stage), inside = box.FindBelow("inside");
  if (prize == Prize::Keepsake) SeasonHotfixManager::Draw("keepsakeOverride", keepsake, inside);
  else if (prize > Prize::None && prize <= Prize::LastOfGods) Show(prize, inside);
  co_await Delay(kShut);
  SEPlayer::Instance().PlayOneShot("SE_Reward");
  Animator(box).Trigger("Open");
  ScaleTo(stage, 0, 0.2).After(kOpen / 1000 - 0.2);
  co_await Delay(OfGods(prize) ? kGodsOpen : kOpen);
}

Task<> TurnWheel(Object stage, Prize prize) {
  auto* wheel = Open<PrizeWheel>(stage);
  wheel->object.SetScale(kSmall);
  co_await wheel->Draw(int(prize) - 1);
}

}  // namespace game
