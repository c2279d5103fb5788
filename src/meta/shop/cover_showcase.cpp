// What a pool's own bundle shows of it. In a layout, with what stands in until it is there:
//
//   object showcase fill +MovingCover
//     image cover fill aspect

#include <algorithm>

#include "content/remote_resource.h"
#include "meta/shop/pool_view.h"
#include "songs/pictures.h"

namespace game {
namespace {

class CoverShowcase : public Showcase {
 public:
  explicit CoverShowcase(std::string name) : name_(std::move(name)) {}

  void Show(const LotteryModelV2& pool) override {
    pool_ = pool;
    const RemoteLocationModel pack = pool.CoverPack.value_or(RemoteLocationModel());
    if (std::exchange(shown_, pack.URLStr) == pack.URLStr) return Dress(made_);
    made_.Destroy();
    for (const Object& stand_in : object.Children()) stand_in.SetActive(true);
    loading_ = pack.Exists() ? Load(pack) : Task<>();
  }

 protected:
  virtual void Dress(Object /*made*/) {}  // also none, while it loads
  LotteryModelV2 pool_;

 private:
  Task<> Load(RemoteLocationModel pack) {
    const auto look = co_await DropError(GetItem({pack, name_}, AssetPathCenter::ThemedLotteryDialogDirectory));
    if (!look) co_return shown_.clear();  // the next time, perhaps
    for (const Object& stand_in : object.Children()) stand_in.SetActive(false);
    made_ = (*look)->Make(object);
    made_.SetSorting(0);
    Dress(made_);
  }

  const std::string name_;
  std::string shown_;  // the bundle's address
  Object made_;
  Task<> loading_;
};

// A picture that moves.
struct MovingCover : CoverShowcase {
  MovingCover() : CoverShowcase("Image") {}
};
const LayoutComponent<MovingCover> kMovingCover("MovingCover");

// All who sing in it, dim until the player has them, and how many he has. The bundle's layout places them by their ids,
// below `cells`.
class RoleExhibition : public CoverShowcase {
 public:
  RoleExhibition() : CoverShowcase("RoleExhibition") {}

 private:
  void Dress(Object made) override {
    if (!made || !pool_.Rotate) return;
    int owned = 0, all = 0;
    for (const Object& cell : made.FindBelow("cells").Children()) {
      const auto reward = std::ranges::find_if(pool_.Rotate->AllRewards, [&](const CategorizedRewardModel& one) {
        return one.Reward && one.Reward->Role && one.Reward->Role->Rid == cell.Name();
      });
      cell.SetActive(reward != pool_.Rotate->AllRewards.end());
      if (!cell.Active()) continue;
      const bool has = IsOwned(*reward->Reward->Role);
      const Image figure(cell.FindBelow("figure"));
      Pictures::Load(figure, reward->Reward->Role->Icon);
      figure.SetColor(has ? Color() : Color::Hex(0x6C629A));
      cell.FindBelow("light").SetActive(has);
      owned += has;
      ++all;
    }
    Text(made.FindBelow("owned")) = std::to_string(owned) + "/" + std::to_string(all);
  }
};
const LayoutComponent<RoleExhibition> kExhibition("RoleExhibition");

}  // namespace
}  // namespace game
