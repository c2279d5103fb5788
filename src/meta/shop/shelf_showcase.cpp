// Singers on a shelf, as they are on stage. Who brings somebody along gives way to him every few seconds. In a layout,
// with as many places as the shelf has:
//
//   object showcase fill +RoleShelf
//     object places fill
//       object left=0 width=340 height=500

#include <algorithm>

#include "meta/shop/pool_view.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"
#include "stage/figure.h"

namespace game {
namespace {

constexpr double kTurn = 4, kHalfTurn = 0.16;  // s

class RoleShowCase : public View {
 public:
  void Show(const CategorizedRewardModel& shown) {
    if (!shown.Reward || !shown.Reward->Role) return object.SetActive(false);
    const RewardModel& reward = *shown.Reward;
    OwnRolesManager& roles = OwnRolesManager::Instance();
    RoleModel singer = roles.ConstructRewardedRoleForDisplay(reward).value_or(*reward.Role);
    const RewardModel* other = shown.Animation ? nullptr : reward.BFChallengeReward.get();
    const EXUnlockType unlocked = roles.GetUnlockType(*reward.Role);
    object.SetActive(true);
    obtained.SetActive(IsOwned(singer) && unlocked != EXUnlockType::Upgrade);
    ShowTags(object, LookOf(reward));
    limited.SetActive(shown.Tag == CategorizedRewardModel::TagType::Limited);
    names_ = {singer.Title, other && other->Role ? other->Role->Title : ""};
    if (shown.Animation) {  // a look of his own for the shelf, kept apart from the usual one
      singer.AnimationAsset = *shown.Animation;
      singer.Rid += "@shelf";
    }
    singer_->Show(singer);
    friend_->Show(other ? other->Role : std::nullopt);
    Face(friend_->object.Active() && !names_[1].empty());
  }

 private:
  void Created() override {
    Face(false);
    Every(this, kTurn, [this] {
      if (!names_[1].empty()) Turn();
    });
  }
  void Turn() {
    ScaleTo(figures, {0, 1}, kHalfTurn, Ease::InQuad)
        .Call([this] { Face(!friend_->object.Active()); })
        .Next(ScaleTo(figures, 1, kHalfTurn));
  }
  void Face(bool other) {
    singer_->object.SetActive(!other);
    friend_->object.SetActive(other);
    name = names_[other];
  }

  std::array<std::string, 2> names_;  // the second is empty when he comes alone
  Object figures = ui("figures"), obtained = ui("obtained"), limited = ui("limited");
  Text name = ui("name");
  Figure *singer_ = object.FindBelow("singer").Get<Figure>(), *friend_ = object.FindBelow("friend").Get<Figure>();
};

class RoleShelf : public Showcase {
 public:
  void Show(const LotteryModelV2& pool) override {
    const PoolRotateModel rotation = pool.Rotate.value_or(PoolRotateModel());
    const Object places = object.FindBelow("places");
    for (int i = 0; i < places.ChildCount(); ++i) {
      const Object place = places.Child(i);
      auto* show_case = place.ChildCount() ? place.Child(0).Get<RoleShowCase>() : Open<RoleShowCase>(place);
      const std::string id = i < std::ssize(rotation.DisplayRewards) ? rotation.DisplayRewards[size_t(i)] : "";
      const auto shown = std::ranges::find(rotation.AllRewards, id, &CategorizedRewardModel::RewardID);
      show_case->Show(shown == rotation.AllRewards.end() ? CategorizedRewardModel() : *shown);
    }
  }
};
const LayoutComponent<RoleShelf> kShelf("RoleShelf");

}  // namespace
}  // namespace game
