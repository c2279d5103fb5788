// Before a match of teams that a search brings together: for which side one sings, and what that has brought so far.

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "modes/teamvs/prizes.h"
#include "net/app_manager.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "roles/team_roles.h"
#include "shell/iris.h"
#include "shell/places.h"
#include "shell/season.h"
#include "stage/line_up.h"
#include "telemetry/tracker.h"
#include "versus/hub/season_modes.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

constexpr int kScares = 14;  // the season in which something jumps out at who loses

void Track(const std::string& label) { Tracker::Send("v2_battle_mode_multiplayer_battle_home", label); }

class TeamVSPrepare : public View {
 public:
  static inline TeamVSInfo info;  // as it was when the page was opened

 private:
  Task<> Start() override {
    Track("enter");
    SoundManager::Instance().PlayBGM();
    team->Show(OwnTeam());
    quit.OnClick([] { Rooms::Instance().BackToTab(); });
    about.OnClick([] {
      Tracker::Send("v2_battle_mode_team_vs", "show_introduction");
      DialogTool::ShowRules(info.about);
    });
    prizes.SetTask(ShowPrizes);
    left.Until(info.entry.tasks_end, TextKey("team_vs_new_tasks_in"), "", [this] { renewed_ = Renew(); });
    for (const auto& [button, faction, label] : {std::tuple(forFirst, 0, "side_1"), std::tuple(forSecond, 1, "side_2"),
                                                 std::tuple(forAny, kAnySide, "random")}) {
      button.SetCaption(SideText(&TeamVSTermModel::FightFor, faction));
      if (faction != kAnySide) button.SetGraphicColor(SideColor(faction));
      button.OnClick([=, this] { Sing(faction, label); });
    }
    first = SideName(0);
    second = SideName(1);
    relics->Offer("team_vs_entry");
    forAny.SetWidth(relics->object.Active() ? 864 : 1000);
    painted_ = PaintSides(TeamScreen::Prepare, background);
    co_await RunPrizes(info, bars);
    co_await WarnOfScares();
  }

  void Sing(int faction, const char* label) {
    Track(std::string("click_match_") + label);
    if (!info.entry.Open()) return Prompt::Alert(I18N::Text("team_vs_closed"));
    const std::string& period = info.entry.period;
    Json begins = Json::Object{{"team_vs", Json::Object{{"period_id", period}, {"faction", faction}}}};
    if (relics->object.Active() && relics->Relics() > 0) begins.Set("relics", relics->Relics());
    Rooms::Instance().Enter({.mode = AppLocation::TeamVS,
                             .by = GameStartInfo::Way::Match,
                             .asks = Json::Object{{"period_id", period}},
                             .begins = begins});
  }

  static Task<> Renew() {
    const auto next = co_await TeamVSInfo::FetchNext();
    if (!next) co_return;
    info = *next;
    GoThroughIris("TeamVSPrepare", true);
  }

  // Once a day.
  static Task<> WarnOfScares() {
    int64_t& warned = HintTagHelper::CurrentModel.warnedOfScares;
    constexpr int64_t kDay = 24 * 60 * 60 * 1000;
    if (AppState::SeasonID() != kScares || AppState::ServerTime() - warned <= kDay) co_return;
    warned = AppState::ServerTime();
    auto* warning = DialogTool::CreateAlertDialog({.message = I18N::Text("team_vs_scares")});
    warning->Show();
    co_await warning->WaitForDismiss();
  }

  NextMilestone* Bar(const char* name) { return Open<NextMilestone>(ui(name)); }
  Object background = ui("background");
  Text first = ui("first"), second = ui("second");
  LineUp* team = Open<LineUp>(ui("team"));
  const TeamBars bars{{{Bar("firstSeason"), Bar("secondSeason")}, {Bar("firstWeek"), Bar("secondWeek")}}};
  Button forFirst = ui("forFirst"), forSecond = ui("forSecond"), forAny = ui("forAny");
  Button quit = ui("quit"), about = ui("about"), prizes = ui("prizes");
  RelicButton* relics = Open<RelicButton>(forAny.Parent());
  TimeLeft left = ui("left");
  Task<> painted_, renewed_;
};
const SceneType<TeamVSPrepare> kPage;

const SeasonMode kButton{"teamvs", "DrawnTeamVS", TextKey("friend_refer_3v3"),
                         [] { return PeriodOf(Seasons::Told<ClosePeriod>("team_vs_entry")); }, ShowTeamVS};
const platform::Step kStep("teams", 0, [](auto) { return ShowTeamVS(); });

}  // namespace

Task<> ShowTeamVS() {
  const auto info = co_await TeamVSInfo::Fetch();
  if (!info && AtATab()) co_return;
  if (!info) co_return Rooms::Instance().BackToTab();
  TeamVSPrepare::info = *info;
  Rooms::Instance().Leave();
  AppManager::ChangeLocation(AppLocation::TeamVS, GameLocation::Prepare);
  GoThroughIris("TeamVSPrepare");
}

}  // namespace game
