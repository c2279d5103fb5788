// A season has begun: told once, wherever the player is in the main room. From here he can go straight to it.

#include "content/net_prefab.h"
#include "content/season_hotfix_manager.h"
#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "online/interruptions.h"
#include "platform/tree/template.h"
#include "shell/places.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class SeasonAnnouncement : public BaseDialog {
 public:
  void Fill(const VSSeasonModel& season, const SeasonGuideModel& guide, const SeasonHotfixPtr& hotfix) {
    const SeasonGuideDialogModel look = guide.Dialog.value_or(SeasonGuideDialogModel());
    const std::string number = look.TitleSeasonOverride;
    SetTitle(season.Title);
    titleLabel.SetColor(ParseColor(look.ColorSeason).value_or(Color()));
    count = I18N::TextWithArgs("vs_season_num", {number.empty() ? std::to_string(season.SeasonID) : number});
    count.SetActive(!look.UseNoTitle);
    const auto effect =
        hotfix ? Template::Take(hotfix->bundle, hotfix->overrides["attractEffectOverride"].String()) : nullptr;
    if (effect) effect->Make(picture->object);
    else if (!guide.Pages.empty() && guide.Pages[0].RemotePrefabOverride)
      picture->Load(guide.Pages[0].RemotePrefabOverride->Android, guide.Pages[0].RemotePrefabOverride->Name);
  }

 private:
  void Created() override {
    closeButton.SetClick([this] { Leave(); });
    battle.SetClick([this] {
      Tracker::Send("battle_mode_home", "season_notice_board_click_opening_video");
      Leave();
      Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToBattle});  // the tab goes on with the introduction
      Tracker::Send("v2_battle_mode_open_video", "window_open_new_season");
    });
  }
  Task<> Start() override {  // nobody taps it away unseen
    for (const Button& button : {battle, closeButton}) button.SetActive(false);
    co_await Delay(1000);
    for (const Button& button : {battle, closeButton}) button.SetActive(true);
  }
  void Leave() {
    HintTagHelper::CurrentModel.ShowedIntroduceDialog = AppState::SeasonID();
    DismissWithOKSE();
  }

  NetPrefab* picture = Object(ui("picture")).Add<NetPrefab>();
  Text count = ui("count");
  Button battle = ui("battle");
  const Scope alone = KeepOthersOut();
};

bool Due() {
  const VSSeasonModel* season = AppState::Season.get();
  if (!season || season->StartTs >= AppState::ServerTime() || AppConfigManager::Plain()) return false;
  return season->IsOpen() && HintTagHelper::CurrentModel.ShowedIntroduceDialog != season->SeasonID &&
         AppDynamicConfigManager::TryGetSeasonGuideModel(season->SeasonID).has_value();
}

Task<bool> Announce() {
  const auto season = AppState::Season;
  const auto hotfix = co_await SeasonHotfixManager::Instance().Attract.LoadAsync();
  const Scope released([] { SeasonHotfixManager::Instance().Attract.TryRelease(); });
  const auto guide = AppDynamicConfigManager::TryGetSeasonGuideModel(season->SeasonID);
  if (!guide) co_return true;
  co_await UntilNoDialog();
  auto* dialog = DialogManager::GetDialog<SeasonAnnouncement>();
  dialog->Fill(*season, *guide, hotfix);
  dialog->Show();
  co_await dialog->WaitForDismiss();
  co_return true;
}
const Popup kAtHome(Popup::Home, 0, {.due = Due, .show = Announce}),
    kOnTabs(Popup::Tab, -1, {.due = Due, .show = Announce});

}  // namespace
}  // namespace game
