// What stands between the player and the world boss: who it is, how long it stays, and how many songs still bring something.

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/preferences.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "foundation/utilities.h"
#include "modes/worldboss/periods.h"
#include "shell/places.h"
#include "shell/season.h"
#include "songs/pictures.h"
#include "stage/line_up.h"
#include "telemetry/tracker.h"
#include "versus/hub/season_modes.h"

namespace game {
namespace {

constexpr int kAnnounced = 11;  // the first season that does so
const PlayerPrefNormalString kLastShown{"WORLD_BOSS_LAST_SHOWN_PERIOD", ""};

void Track(const char* label) { Tracker::Send("v2_battle_mode_world_boss_window", label); }

const char* WhenLine(WorldBossPeriod::Relation now) {
  return now == WorldBossPeriod::During ? TextKey("board_ends") : TextKey("world_boss_comes_in");
}
int64_t Change(const WorldBossPeriod& period, int64_t now) {  // when it comes or goes
  return period.At(now) == WorldBossPeriod::Before ? period.start : period.close;
}

class WorldBossDialog : public BaseDialog {
  const std::vector<WorldBossPeriod> periods = WorldBossPeriods();
  WorldBossPeriod period;  // the one that is shown
  LineUp* boss = Open<LineUp>(ui("boss"));
  Object unknown = ui("unknown"), reward = ui("reward");
  Text classes = ui("classes"), keys = ui("keys"), most = ui("most");
  TimeLeft left = ui("left");
  Button about = ui("about"), boards = ui("boards"), play = ui("play");

  Task<> Start() override {
    Track("enter");
    about.OnClick([this] {
      Track("show_introduction");
      DialogTool::CreateAlertDialog({.title = period.figure ? period.figure->Title : "", .message = period.about})
          ->Show();
    });
    boards.OnClick([this] {
      Track("click_chart");
      ShowWorldBossBoards(LatestOnBoards(periods, AppState::ServerTime()), false);
    });
    play.SetTask([this] { return Play(); });
    closeButton.SetClick([this] { DismissWithCancelSE(); });
    Refresh();
    return {};
  }

  void Refresh() {
    const int64_t now = AppState::ServerTime();
    const WorldBossPeriod* next = NextToPlay(periods, now);
    if (!next) return GoToSeason();
    period = *next;
    const bool here = period.At(now) == WorldBossPeriod::During, known = period.season <= AppState::SeasonID();
    SeeWorldBoss(period);
    SetTitle(known && period.figure ? period.figure->Title : I18N::Text("friend_refer_world_boss"));
    boss->object.SetActive(known && period.figure);
    if (boss->object.Active()) boss->Show({*period.figure});
    unknown.SetActive(!boss->object.Active());
    classes = I18N::Text(period.classes ? "world_boss_classes" : "world_boss_points");
    left.Until(Change(period, now), WhenLine(period.At(now)), "", [this] { Refresh(); });
    keys = std::to_string(period.keys.left) + "/" + std::to_string(period.keys.most);
    most = I18N::TextWithArgs("world_boss_most", {std::to_string(period.diamonds)});
    play.SetClickable(here);
  }

  // Another one will come with the next season.
  void GoToSeason() {
    Dismiss();
    Eventbus::Instance().SendEvent(
        {.Code = BusEventCode::JumpToBattle, .RefreshTime = periods.empty() ? 0 : periods.back().close});
  }

  Task<> Play() {
    Track("click_play");
    const WorldBossPeriod chosen = period;
    if (chosen.keys.left < 1) {
      const auto refill = TimeHelper::GetRemainingTimeString(chosen.keys.next - AppState::ServerTime());
      const Task<bool> agreed =
          DialogTool::Ask({.message = I18N::TextWithArgs("world_boss_key_refreshtime", {refill.value_or("")}),
                           .doneText = I18N::Text("world_boss_sing")});
      DialogManager::GetDialog<SimpleAlertDialog>()->CloseWith(this);  // the boss may go meanwhile
      if (!co_await agreed) co_return Dismiss();
      Track("no_reward_click_play");
    }
    SoundManager::Instance().Play(SoundType::Play);
    Rooms::Instance().Enter(WorldBossMatch(chosen));  // takes all dialogs away
  }
};

// --- on the tab Versus ---

// Who may not sing yet sees nothing of it; a boss of the next season is announced only before it comes.
Period Now() {
  const auto periods = Seasons::Told<std::vector<WorldBossPeriod>>("world_boss_entry");
  if (!periods) return {};
  const int64_t now = AppState::ServerTime(), over = periods->empty() ? 0 : periods->back().close;
  const WorldBossPeriod* next = NextToPlay(*periods, now);
  if (!next) return {Period::Stale, over};
  const auto season = AppState::Season;
  const auto rank = season && season->Record ? season->Record->RankInfo : std::nullopt;
  const bool later = AppState::SeasonID() < next->season, here = next->At(now) == WorldBossPeriod::During;
  if (static_cast<int>(rank ? rank->GetRank() : Ranks::None) < next->rank || (later && here)) return {};
  if (here) return {Period::Open, next->close};
  return {later ? Period::NextSeason : Period::Later, next->start};
}
Task<> Show() {
  ShowWorldBoss();
  co_return;
}
const SeasonMode kButton{"worldboss", "DrawnWorldBoss", TextKey("friend_refer_world_boss"), Now, Show, true};

bool Due() {
  if (AppState::SeasonID() < kAnnounced || Now().state != Period::Open) return false;
  const auto periods = WorldBossPeriods();
  const WorldBossPeriod* now = NextToPlay(periods, AppState::ServerTime());
  return now && now->keys.left > 0 && std::string(kLastShown) != now->id;
}
Task<bool> Announce() {
  auto* dialog = DialogManager::GetDialog<WorldBossDialog>();
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return !Rooms::Instance().Entering();
}
const Popup kComes(Popup::Versus, 3, {.due = Due, .show = Announce});

}  // namespace

void SeeWorldBoss(const WorldBossPeriod& period) {
  if (period.Runs(AppState::ServerTime())) kLastShown = period.id;
}
void ShowWorldBoss() { DialogManager::GetDialog<WorldBossDialog>()->ShowWithOKSE(); }

}  // namespace game
