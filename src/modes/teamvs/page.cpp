// Before a match of teams: for which side one sings, and what that has brought so far.

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "meta/tasks/milestone_bar.h"
#include "modes/teamvs/sides.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "shell/season.h"
#include "telemetry/tracker.h"
#include "versus/hub/season_modes.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

struct TeamVSInfo {  // GET /korvandel/battle/teamvs/info
  TeamVSEntry entry;
  std::vector<std::vector<TaskModel>> season, round;  // by side
  std::string description;
  void Json(JsonFields& f) {
    f("team_vs_entry", entry)("faction_tasks", season)("round_tasks", round)("description", description);
  }
};

void Track(const std::string& label) { Tracker::Send("v2_battle_mode_multiplayer_battle_home", label); }

std::string period;  // whose prizes are claimed
Task<Rewards> Claim(std::string tid) {
  const auto got = co_await Purse::Instance().Post(
      {.path = "/korvandel/battle/teamvs/reward",
       .body = Json::Object{{"period_id", period}, {"tid", tid}},
       .refused = [](const ServerException& refusal) { return refusal.ErrorCode == 29; }});
  co_return got ? got->rewards : Rewards();
}

class TeamSide : public View {  // one of the two, with its season's and this week's prizes
 public:
  void Show(int faction, const TeamVSInfo& info) {
    side_ = size_t(faction);
    info_ = info;
    name = SideName(faction);
    name.SetColor(SideColor(faction));
    season->object.SetActive(side_ < info.season.size());
    week->object.SetActive(side_ < info.round.size());
  }
  // From what the player has seen to what has come since.
  Task<> Run() {
    const auto seen_of_season = [this]() -> int& {
      return HintTagHelper::CurrentModel.teamVSSeason.Of(AppState::SeasonID(), side_);
    };
    const auto seen_of_round = [this]() -> int& { return HintTagHelper::CurrentModel.teamVSRound.Of(period, side_); };
    if (side_ < info_.season.size())
      co_await RunMilestones(*season, Milestones(info_.season[side_]), seen_of_season(), Claim,
                             [=](int now) { seen_of_season() = now; });
    if (side_ < info_.round.size())
      co_await RunMilestones(*week, Milestones(info_.round[side_]), seen_of_round(), Claim,
                             [=](int now) { seen_of_round() = now; });
  }

 private:
  Text name = ui("name");
  MilestoneBar *season = Open<MilestoneBar>(ui("season")), *week = Open<MilestoneBar>(ui("week"));
  size_t side_ = 0;
  TeamVSInfo info_;
};

class TeamVSDialog : public BaseDialog {
 public:
  void Fill(const TeamVSInfo& info) {
    period = info.entry.period;
    left.Until(info.entry.tasks_end, TextKey("team_vs_new_tasks_in"));
    about.OnClick([text = info.description] {
      Tracker::Send("v2_battle_mode_team_vs", "show_introduction");
      Prompt::Alert(text);
    });
    first->Show(0, info);
    second->Show(1, info);
    relics->Offer("team_vs_entry");
    forAny.SetWidth(relics->object.Active() ? 864 : 1000);
    run_ = Run();
  }

 private:
  void Created() override {
    Track("enter");
    const std::tuple<Button, int, const char*> sides[] = {
        {forFirst, 0, "side_1"}, {forSecond, 1, "side_2"}, {forAny, kAnySide, "random"}};
    for (const auto& [button, faction, label] : sides) {
      button.SetCaption(SideText(&TeamVSTermModel::FightFor, faction));
      if (faction != kAnySide) button.SetGraphicColor(SideColor(faction));
      button.OnClick([=, this] { Sing(faction, label); });
    }
  }
  void Sing(int faction, const char* label) {
    Track(std::string("click_match_") + label);
    if (!TeamVSEntry::Now()) return Prompt::Alert(I18N::Text("team_vs_closed"));
    Json begins = Json::Object{{"team_vs", Json::Object{{"period_id", period}, {"faction", faction}}}};
    if (relics->Relics() > 0) begins.Set("relics", relics->Relics());
    Rooms::Instance().Enter({.mode = AppLocation::TeamVS,
                             .by = GameStartInfo::Way::Match,
                             .asks = Json::Object{{"period_id", period}},
                             .begins = begins});
  }
  Task<> Run() {
    co_await first->Run();
    co_await second->Run();
  }

  TeamSide *first = Open<TeamSide>(ui("first")), *second = Open<TeamSide>(ui("second"));
  Button forFirst = ui("forFirst"), forSecond = ui("forSecond"), forAny = ui("forAny"), about = ui("about");
  RelicButton* relics = Open<RelicButton>(forAny.Parent());
  TimeLeft left = ui("left");
  Task<> run_;
};

Task<> ShowTeamVS() {
  const auto info = ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([] {
    return ExceptionHelper::FilterHTTPServerException(
        NetworkHelper::SimpleGetRequestAsync<TeamVSInfo>("/korvandel/battle/teamvs/info"));
  }));
  if (!info) co_return;
  auto* dialog = DialogManager::GetDialog<TeamVSDialog>();
  dialog->Fill(*info);
  dialog->ShowWithOKSE();
}

const SeasonMode kButton{"teamvs", "DrawnTeamVS", TextKey("friend_refer_3v3"),
                         [] { return PeriodOf(Seasons::Told<ClosePeriod>("team_vs_entry")); }, ShowTeamVS};
const platform::Step kStep("teams", 0, [](auto) { return ShowTeamVS(); });

}  // namespace
}  // namespace game
