// Relics and divinity as prizes, and as the server counts them.

#include "foundation/i18n.h"
#include "shell/purse.h"
#include "shell/result_reports.h"
#include "shell/season.h"

namespace game {
namespace {

const RewardKind kRelics(
    RewardType::Relic,
    [](const RewardModel& reward) {
      return ItemLook{.name = I18N::Text("relics"), .drawing = "DrawnRelic", .count = reward.Quantity};
    },
    [](const RewardModel& reward) { AppState::Relics = AppState::Relics + reward.Quantity.value_or(0); });
const RewardKind kDivinity(
    RewardType::Divinity,
    [](const RewardModel& reward) {
      return ItemLook{.name = I18N::Text("divinity"), .drawing = "DrawnDivinity", .count = reward.Quantity};
    },
    [](const RewardModel& reward) { AppState::Divinity = AppState::Divinity + reward.Quantity.value_or(0); });

const Scope kSeason = Seasons::Fetched.Subscribe([] {
  AppState::Relics = Seasons::Told<int>("relics").value_or(0);
  AppState::Divinity = Seasons::Told<int>("divinity").value_or(0);
});
const Scope kPlayed = ResultReports::Counted.Subscribe([](const ReportResultModel& result) {
  if (result.relics) AppState::Relics = *result.relics;
});

}  // namespace
}  // namespace game
