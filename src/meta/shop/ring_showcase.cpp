// Prizes in a ring. A light runs over those that are left, ever slower, and stops at what was won; a tap lets it jump
// there, and ends a draw of several. In the middle stands what it rests on. In a layout:
//   object ring width=1080 height=1000 +RingShowcase

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/sounds.h"
#include "meta/shop/pool_view.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"
#include "shell/widgets/rewards.h"
#include "stage/figure.h"

namespace game {
namespace {

constexpr Vec2 kCell{196, 235}, kRadius{410, 372};  // of up to kMost; more are smaller
constexpr float kMost = 8;
constexpr double kStep = 0.15;  // s, of the light; half of it where several were drawn

bool IsTaken(const LotteryModelV2& pool, const ProbabilitiesModel& prize) {
  return pool.CheckWins(prize) || (pool.Rotate && std::ranges::count(pool.Rotate->Wins, prize.Pid) > 0);
}

// Who shows the prize on the small stage in the middle; none for what is no character and isn't worn by one.
std::optional<RoleModel> SingerOf(const RewardModel& prize) {
  if (prize.Role) return OwnRolesManager::Instance().ConstructRewardedRoleForDisplay(prize);
  if (!prize.Decor || prize.Decor->BelongingType != DecorBelongingType::BF) return std::nullopt;
  const std::string places = prize.Decor->GetDecorLocationInfo();
  const DecorLocation place = places.find('R') != places.npos   ? DecorLocation::RightBottom
                              : places.find('L') != places.npos ? DecorLocation::LeftBottom
                                                                : DecorLocation::CenterTop;
  return OwnRolesManager::DisplayBfModel().Wearing({{place, {.Type = RoleDecorType::Decor, .Decor = prize.Decor}}});
}

class RingShowcase : public Showcase {
 public:
  void Show(const LotteryModelV2& pool) override {
    if (!centre_) centre_ = Open<ItemSlot>(object.FindBelow("centre"));  // the pool's own widgets were found before
    prizes_ = pool.Probabilities;
    std::erase_if(prizes_, [](const ProbabilitiesModel& prize) { return prize.Rewards.empty(); });
    std::ranges::stable_sort(prizes_, {}, &ProbabilitiesModel::Pos);
    pool_ = pool;
    while (cells_.size() < prizes_.size()) AddCell();
    for (size_t i = 0; i < cells_.size(); ++i) {
      const Object place = cells_[i]->object.Parent();
      place.SetActive(i < prizes_.size());
      if (place.Active()) Place(i);
    }
    Mark(std::min(marked_, prizes_.size() - 1));
  }

  Task<> Reveal(std::vector<Won> won) override {
    const bool many = won.size() > 1;
    skipped_ = false;
    mask_.SetActive(true);
    const Scope done([mask = mask_] { mask.SetActive(false); });
    for (size_t i = 0; i < won.size(); ++i) {
      co_await RunTo(won[i].prize, many ? kStep / 2 : kStep);
      if (many && skipped_) break;
      if (!co_await OpenGift(won[i].reward, i + 1 < won.size())) break;
      Take(won[i].prize);
    }
    if (many) co_await ListGifts(RewardsOf(won));
    co_await ShowWhatFollows(RewardsOf(won));
  }

 private:
  void Created() override {  // only now all below it is there
    ring_ = object.FindBelow("prizes");
    halo_ = object.FindBelow("halo");
    stage_ = object.FindBelow("alive");
    singer_ = object.FindBelow("singer").Get<Figure>();
    name_ = Text(object.FindBelow("name"));
    mask_ = Button(object.FindBelow("mask"));
    mask_.OnClick([this] { skipped_ = true; });
    mask_.SetActive(false);
  }
  void AddCell() {
    const Object place = Object::Make("prize", ring_);
    cells_.push_back(Open<ItemSlot>(place));
    Button(place).OnClick([this, i = cells_.size() - 1] {
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      Mark(i);
    });
  }
  void Place(size_t i) {
    const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(prizes_.size());
    const Vec2 cell = kCell * std::min(1.f, kMost / static_cast<float>(prizes_.size()));
    const Object place = cells_[i]->object.Parent();
    place.SetSize(cell);
    place.SetPosition((kRadius + (kCell - cell) * 0.5f) * Vec2{std::sin(angle), std::cos(angle)});
    ItemLook look = LookOf(prizes_[i].Rewards.front());
    look.name = "";
    const auto wins = pool_.OwnedProbabilityInfos.find(prizes_[i].Pid);
    if (wins != pool_.OwnedProbabilityInfos.end() && wins->second.MaxCount.value_or(0) > 1)
      look.badge = std::to_string(wins->second.Count) + "/" + std::to_string(*wins->second.MaxCount);
    cells_[i]->Show(look);
    cells_[i]->ShowState(IsTaken(pool_, prizes_[i]) ? "received" : "");
  }
  void Take(const std::string& prize) {
    if (const auto wins = pool_.OwnedProbabilityInfos.find(prize); wins != pool_.OwnedProbabilityInfos.end())
      ++wins->second.Count;
    if (pool_.Rotate) pool_.Rotate->Wins.push_back(prize);
    for (size_t i = 0; i < prizes_.size(); ++i)
      if (prizes_[i].Pid == prize) Place(i);
  }

  void Mark(size_t i, bool runs = false) {  // only where the light rests, characters come on stage
    halo_.SetActive(i < prizes_.size());
    if (halo_.Active()) {
      const Object place = cells_[i]->object.Parent();
      halo_.SetPosition(place.Position());
      halo_.SetSize(place.Size() + Vec2{20, 20});
    }
    const RewardModel* prize = halo_.Active() ? &prizes_[marked_ = i].Rewards.front() : nullptr;
    const std::optional<RoleModel> singer = prize && !runs && singer_ ? SingerOf(*prize) : std::nullopt;
    centre_->object.SetActive(prize && !singer);
    stage_.SetActive(singer.has_value());
    if (centre_->object.Active()) centre_->Show(*prize);
    if (!singer) return;
    singer_->Show(singer);
    name_ = LookOf(*prize).name;
  }

  Task<> RunTo(std::string prize, double step) {
    const auto won = std::ranges::find(prizes_, prize, &ProbabilitiesModel::Pid);
    if (won == prizes_.end()) co_return;
    std::vector<size_t> left;  // in the order in which the light comes to them
    for (size_t k = 1; k <= prizes_.size(); ++k) {
      const size_t i = (marked_ + k) % prizes_.size();
      if (!IsTaken(pool_, prizes_[i])) left.push_back(i);
    }
    const auto end = std::ranges::find(left, prize, [this](size_t i) { return prizes_[i].Pid; });
    if (end == left.end()) co_return Mark(static_cast<size_t>(won - prizes_.begin()));  // another look of a singer
    const size_t last = prizes_.size() / left.size() * left.size() + static_cast<size_t>(end - left.begin());
    const double begun = RunningTime(), length = step * static_cast<double>(last + 1);
    for (size_t next = 0; next <= last && !skipped_; co_await NextFrame()) {
      const auto time = static_cast<float>(std::min((RunningTime() - begun) / length, 1.));
      const auto reached = static_cast<size_t>(Ease::InOutSine(time) * static_cast<float>(last + 1));
      if (reached <= next && time < 1) continue;
      next = std::max(reached, next + 1);
      Mark(left[std::min(next - 1, last) % left.size()], true);
      SEPlayer::Instance().PlayOneShot("SE_Click");
    }
    Mark(*end);
    if (!skipped_) co_await Delay(step * 2000);
  }

  LotteryModelV2 pool_;  // as the player has seen it
  std::vector<ProbabilitiesModel> prizes_;
  std::vector<ItemSlot*> cells_;
  size_t marked_ = 0;
  bool skipped_ = false;
  Object ring_, halo_;
  ItemSlot* centre_ = nullptr;
  Object stage_;
  Figure* singer_ = nullptr;
  Text name_;
  Button mask_;
};
const LayoutComponent<RingShowcase> kRing("RingShowcase");

}  // namespace
}  // namespace game
