#include "versus/ranked/booster.h"

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "foundation/toast.h"
#include "models/season.h"
#include "net/response.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "telemetry/tracker.h"
#include "versus/ranked/replay.h"

namespace game {
namespace {

constexpr int kUse = 1, kFirstSeason = 8;
bool declined = false;  // in this run; using one is a change of mind

VSStarBoosterModel Held() {
  return AppState::Season ? AppState::Season->StarBoost.value_or(VSStarBoosterModel()) : VSStarBoosterModel();
}
bool Runs() { return AppState::ServerTime() < Held().EndTs; }

ItemLook BoosterLook(const RewardModel& reward) {
  return {.name = I18N::Text("star_booster"), .drawing = "DrawnBooster", .count = reward.Quantity};
}
const RewardKind kBooster(RewardType::StarBooster, BoosterLook, [](const RewardModel& reward) {
  Seasons::Change([&](VSSeasonModel& season) {
    if (season.StarBoost) season.StarBoost->Count += reward.Quantity.value_or(0);
  });
});
const RewardKind kShield(
    RewardType::StarShield,
    [](const RewardModel& reward) {
      return ItemLook{.name = I18N::Text("star_shield"), .drawing = "DrawnShield", .count = reward.Quantity};
    },
    [](const RewardModel& reward) {
      ShownStanding::WonShields(reward.Quantity.value_or(0));
      Seasons::Change([&](VSSeasonModel& season) { season.StarShield += reward.Quantity.value_or(0); });
    });

void TellThatOneRuns() {  // but not at each tap
  static double quiet_until = 0;
  if (RunningTime() < quiet_until) return;
  quiet_until = RunningTime() + 5;
  ToastManager::Show(I18N::Text("star_booster_cantuse_repeat"));
}
bool Told(const ServerException& refusal) {
  if (refusal.ErrorCode == static_cast<int>(ResponseErrorCode::ACCEL_NOT_ENOUGH_BOOSTER))
    Prompt::Alert(I18N::Text("server_error_accelerator_not_enough"));
  else if (refusal.ErrorCode == static_cast<int>(ResponseErrorCode::ACCEL_HAS_ACTIVATED)) TellThatOneRuns();
  else return false;
  return true;
}

Task<bool> Spend(Json match) {
  const auto got =
      co_await Purse::Instance().Post({.path = "/korvandel/battle/item/operation",
                                       .body = Json::Object{{"season_id", AppState::SeasonID()},
                                                            {"action", kUse},
                                                            {"item_type", static_cast<int>(RewardType::StarBooster)},
                                                            {"match_id", std::move(match)}},
                                       .refused = Told});
  if (!got) co_return false;
  Seasons::Change([&](VSSeasonModel& season) {
    season.StarBoost = FromJson<VSStarBoosterModel>(got->data["star_boost"]);
    if (got->data["rank_diff"].IsObject()) season.RankDiff = FromJson<VSRankDiffModel>(got->data["rank_diff"]);
  });
  co_return true;
}

class StarBoosterDialog : public BaseDialog {};

Task<bool> Agreed(std::string question) {
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogManager::GetDialog<StarBoosterDialog>();
  dialog->SetMessage(question);
  dialog->cancelButton.SetClick([=] { dialog->DismissWithCancelSE(); });
  dialog->doneButton.SetClick([=] {
    *agreed = true;
    dialog->DismissWithOKSE();
  });
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return *agreed;
}

class BoosterButton : public View {
  Text count = ui("count");
  TimeLeft left = ui("left");
  Object running = ui("running");

  void Created() override {
    Button(object).OnClick([this] { Use(); });
    Seasons::Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  void Refresh() {
    const VSStarBoosterModel held = Held();
    object.SetActive(AppState::SeasonID() >= kFirstSeason && (held.Count > 0 || Runs()));
    count = "×" + std::to_string(held.Count);
    running.SetActive(Runs());
    left.Parent().SetActive(Runs());
    count.SetActive(!Runs());
    if (Runs()) left.Until(held.EndTs, TextKey("time_only"), "", [this] { Refresh(); });
  }
  Task<> Use() {
    if (Runs()) co_return TellThatOneRuns();
    Tracker::Send("battle_mode_home", "click_speed_up_card");
    if (!co_await Agreed(I18N::Text("star_booster_confirm"))) co_return;
    declined = false;
    if (co_await Spend({})) Tracker::Send("battle_mode_home", "activate_speed_up_card");
  }
};
const AddOn kButton(AddOn::Versus, 10, [](Object row) { Open<BoosterButton>(row); });

}  // namespace

bool StarBooster::Offered() {
  const VSSeasonModel* season = AppState::Season.get();
  return !declined && season && season->SeasonID >= kFirstSeason && !season->LastMatchID().empty() &&
         season->RankDiff && season->RankDiff->Star > 0 && !season->RankDiff->IsBoosted && Held().Count > 0 && !Runs();
}

Task<bool> StarBooster::Boost() {
  Tracker::Send("battle_mode_home", "window_speed_up_card_show");
  const std::string match = AppState::Season->LastMatchID();
  declined = !co_await Agreed(I18N::Text("star_booster_use_desc"));
  if (declined || AppState::Season->LastMatchID() != match) co_return false;  // its season may have ended meanwhile
  const bool boosted = co_await Spend(match);
  if (boosted) Tracker::Send("battle_mode_home", "window_speed_up_card_activate");
  co_return boosted;
}

}  // namespace game
