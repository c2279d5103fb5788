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
    RoleModel singer = OwnRolesManager::Instance().ConstructRewardedRoleForDisplay(reward).value_or(*reward.Role);
    const RewardModel* other = shown.Animation ? nullptr : reward.BFChallengeReward.get();
    object.SetActive(true);
    limited.SetActive(shown.Tag == CategorizedRewardModel::TagType::Limited);
    faces_ = {reward};
    if (other && other->Role) faces_.push_back(*other);
    if (shown.Animation) {  // a look of his own for the shelf, kept apart from the usual one
      singer.AnimationAsset = *shown.Animation;
      singer.Rid += "@shelf";
    }
    singer_->Show(singer);
    friend_->Show(faces_.size() > 1 ? faces_[1].Role : std::nullopt);
    Face(std::min(face_, faces_.size() - 1));
  }

 private:
  void Created() override {
    Every(this, kTurn, [this] {
      if (faces_.size() > 1) Turn();
    });
  }
  void Turn() {
    ScaleTo(figures, {0, 1}, kHalfTurn, Ease::InQuad)
        .Call([this] { Face((face_ + 1) % faces_.size()); })
        .Next(ScaleTo(figures, 1, kHalfTurn));
  }
  void Face(size_t face) {
    face_ = face;
    singer_->object.SetActive(face == 0);
    friend_->object.SetActive(face == 1);
    const RoleModel& role = *faces_[face].Role;
    const ItemLook look = LookOf(faces_[face]);
    name = look.name;
    ShowTags(object, look);
    obtained.SetActive(IsOwned(role) && OwnRolesManager::Instance().GetUnlockType(role) != EXUnlockType::Upgrade);
  }

  Rewards faces_;  // himself, and whom he brings
  size_t face_ = 0;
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
