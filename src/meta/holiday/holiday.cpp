#include "meta/holiday/holiday.h"

#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "shell/boot.h"
#include "shell/season.h"

namespace game {
namespace {

struct Own : Singleton<Own> {
  Activity activity{{.points = RewardType::EventActivePoint,
                     .pays = PType::EventActivePoint,
                     .dots = "holiday",
                     .entry = "activity"}};
};
const BeginsWithPlayer<Own> kBegin;

Value<int>& Points() { return Holiday().Points; }
const RewardKind kPoints(
    RewardType::EventActivePoint,
    [](const RewardModel& reward) {
      return ItemLook{.name = I18N::Text("coins"), .drawing = "DrawnCoin", .count = reward.Quantity};
    },
    [](const RewardModel& reward) { Points() = Points() + reward.Quantity.value_or(0); });

void TellOfMore(int) {
  const auto look = HolidayTimes::Now().Look();
  const std::string own = look ? look->TokenNotEnoughMessage : "";
  Prompt::Alert(own.empty() ? I18N::Text("holiday_points_missing") : own);
}
const Currency kCurrency(PType::EventActivePoint, Points, TellOfMore, "DrawnCoin");

}  // namespace

Activity& Holiday() { return Own::Instance().activity; }

void HolidayTimes::Json(JsonFields& f) {
  f("activity_id", id)("open_ts", open_ts)("close_ts", close_ts)("introduce_close_ts", introduce_close_ts);
}
HolidayTimes HolidayTimes::Now() { return Seasons::Told<HolidayTimes>("activity").value_or(HolidayTimes()); }
HolidayTimes HolidayTimes::Next() { return Seasons::Told<HolidayTimes>("next_activity").value_or(HolidayTimes()); }
std::optional<HolidayActivityModel> HolidayTimes::Look() const {
  return AppDynamicConfigManager::TryGetHolidayActivityModel(id);
}

std::optional<HolidayBackgroundReplacementModel> HolidayTimes::Grounds() const {
  return AppConfigManager::Plain() ? std::nullopt
                                   : AppDynamicConfigManager::TryGetHolidayBackgroundReplacementModel(id);
}

}  // namespace game
