// What players see while they gather: for whom, until when, and what they may still win.

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "modes/bossfight/screens.h"
#include "modes/worldboss/periods.h"
#include "online/seats.h"
#include "shell/season.h"
#include "stage/figure.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr const char* kPage = "clan_world_boss";

void Track(const char* label) { Tracker::Send(std::string("v2_battle_mode_") + kPage, label); }

class WorldBossWaits : public View {
  const bool of_guild = Rooms::Instance().Current()->row.to_start;
  WorldBossPeriod period;
  Figure* figure = Object(ui("figure")).GetOrAdd<Figure>();
  Text name = ui("name"), keys = ui("keys"), most = ui("most");
  TimeLeft left = ui("left");
  Button about = ui("about"), boards = ui("boards");

  Task<> Start() override { co_await Seasons::Fetch(); }  // there may be new keys
  void Created() override {
    about.OnClick([this] {
      Track("click_introduction");
      DialogTool::ShowRules(of_guild ? period.about_guild : period.about);
    });
    boards.OnClick([this] {
      Track("click_leaderboard");
      ShowWorldBossBoards(&period, of_guild);
    });
    Seasons::Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  void Refresh() {
    const auto periods = WorldBossPeriods();
    const WorldBossPeriod* now = LatestOnBoards(periods, AppState::ServerTime());
    if (!now && of_guild) return Rooms::Instance().BackToTab();
    object.SetActive(now);  // whoever searches is told by the server
    if (!now) return;
    period = *now;
    SeeWorldBoss(period);
    if (period.figure) figure->Show(*period.figure);
    name = period.figure ? period.figure->Title : I18N::Text("friend_refer_world_boss");
    const WorldBossPeriod::Keys& own = of_guild ? period.guild_keys : period.keys;
    keys = std::to_string(own.left) + "/" + std::to_string(own.most);
    most = std::to_string(period.diamonds);
    left.Until(period.close, "board_ends", "board_over");
  }
};

void ShowWaiting(Object screen, Room&) { Open<WorldBossWaits>(screen.FindBelow("above")); }
const RoomPanel kPanel{AppLocation::VSWorldBoss, kPage, ShowWaiting, ShowChallenge, nullptr, ShowWaiting};

}  // namespace
}  // namespace game
