// What a guild sees while it gathers: for whom, until when, and what it may still win.

#include "foundation/exceptions.h"
#include "foundation/hooks.h"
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
  WorldBossPeriod period;
  Figure* figure = Object(ui("figure")).GetOrAdd<Figure>();
  Text name = ui("name"), keys = ui("keys"), most = ui("most");
  TimeLeft left = ui("left");
  Button about = ui("about"), boards = ui("boards");

  Task<> Start() override { co_await Seasons::Fetch(); }  // there may be new keys
  void Created() override {
    about.OnClick([this] {
      Track("click_introduction");
      Prompt::Alert(period.about_guild);
    });
    boards.OnClick([this] {
      Track("click_leaderboard");
      ShowWorldBossBoards(&period, true);
    });
    Seasons::Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  void Refresh() {
    const auto periods = WorldBossPeriods();
    const WorldBossPeriod* now = LatestOnBoards(periods, AppState::ServerTime());
    if (!now) return Rooms::Instance().BackToTab();
    period = *now;
    if (period.figure) figure->Show(*period.figure);
    name = period.figure ? period.figure->Title : I18N::Text("friend_refer_world_boss");
    keys = std::to_string(period.guild_keys.left) + "/" + std::to_string(period.guild_keys.most);
    most = std::to_string(period.diamonds);
    left.Until(period.close, "board_ends", "board_over", [this] { Refresh(); });
  }
};

void ShowGuildRoom(Object screen, Room&) { Open<WorldBossWaits>(screen.FindBelow("above")); }
const RoomPanel kPanel{AppLocation::VSWorldBoss, kPage, ShowGuildRoom, ShowChallenge};

}  // namespace
}  // namespace game
