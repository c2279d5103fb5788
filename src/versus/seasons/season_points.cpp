#include "versus/seasons/season_points.h"

#include "foundation/i18n.h"
#include "shell/boot.h"

namespace game {
namespace {

struct Own : Singleton<Own> {
  Activity activity{{.points = RewardType::ActivePoint, .pays = PType::SeasonActivePoint, .dots = "versus/points"}};
};
const BeginsWithPlayer<Own> kBegin;

Value<int>& Points() { return SeasonPoints().Points; }
const RewardKind kPoints(
    RewardType::ActivePoint,
    [](const RewardModel& reward) {
      return ItemLook{.name = I18N::Text("season_points"), .drawing = "DrawnPoints", .count = reward.Quantity};
    },
    [](const RewardModel& reward) { Points() = Points() + reward.Quantity.value_or(0); });
const Currency kCurrency(
    PType::SeasonActivePoint, Points, [](int) { Prompt::Alert(I18N::Text("season_points_missing")); }, "DrawnPoints");

}  // namespace

Activity& SeasonPoints() { return Own::Instance().activity; }

}  // namespace game
