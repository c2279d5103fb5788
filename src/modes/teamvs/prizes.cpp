#include "modes/teamvs/prizes.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/time_left.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/purse.h"
#include "shell/season.h"

namespace game {
namespace {

constexpr double kLook = 700;  // ms, until the screen has opened
constexpr int kNothingDue = 29;

std::string period;  // whose prizes are claimed
Task<Rewards> Claim(std::string tid) {
  const auto got = co_await Purse::Instance().Post(
      {.path = "/korvandel/battle/teamvs/reward",
       .body = Json::Object{{"period_id", period}, {"tid", tid}},
       .refused = [](const ServerException& refusal) { return refusal.ErrorCode == kNothingDue; }});
  co_return got ? got->rewards : Rewards();
}

class TeamVSPrizesDialog : public BaseDialog {
 public:
  void Fill(const TeamVSInfo& info) {
    left.Until(info.entry.tasks_end, TextKey("team_vs_new_tasks_in"), "", [this] { renewed_ = Renew(); });
    for (const int side : {0, 1}) {
      names[side] = SideName(side);
      names[side].SetColor(SideColor(side));
    }
    run_ = Run(info);
  }

 private:
  Task<> Run(TeamVSInfo info) { co_await RunPrizes(std::move(info), bars); }  // ends with the dialog
  Task<> Renew() {
    if (const auto next = co_await TeamVSInfo::FetchNext()) Fill(*next);
  }
  Text names[2] = {ui("first"), ui("second")};
  MilestoneBar* Bar(const char* name) { return Open<MilestoneBar>(ui(name)); }
  const TeamBars bars{{{Bar("firstSeason"), Bar("secondSeason")}, {Bar("firstWeek"), Bar("secondWeek")}}};
  TimeLeft left = ui("left");
  Task<> run_, renewed_;
};

}  // namespace

void TeamVSInfo::Json(JsonFields& f) {
  f("team_vs_entry", entry)("faction_tasks", season)("round_tasks", week)("description", about);
  f("description_guild", about_guild)("world_faction_rank", standing);
}

bool TeamVSInfo::Waits() const {
  const auto waits = [](const std::vector<TaskModel>& chain) {
    return std::ranges::find(chain, TaskRewardStatus::CompleteNotReceived, &TaskModel::Status) != chain.end();
  };
  return std::ranges::any_of(season, waits) || std::ranges::any_of(week, waits);
}

std::optional<TaskModel> TeamVSInfo::Nearest(int side) const {
  std::optional<TaskModel> nearest;
  const auto share = [](const TaskModel& task) { return float(task.Finish) / float(std::max(task.Target, 1)); };
  for (const auto* chains : {&season, &week}) {
    if (size_t(side) >= chains->size()) continue;
    const Milestones chain((*chains)[size_t(side)]);
    const TaskModel* next = chain.Next();
    if (!next || chain.progress >= next->Target) continue;
    const TaskModel part = chain.Part(size_t(next - chain.tasks.data()));
    if (!nearest || share(part) > share(*nearest)) nearest = part;
  }
  return nearest;
}

Task<std::optional<TeamVSInfo>> TeamVSInfo::Fetch() {
  auto info = ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([] {
    return ExceptionHelper::FilterHTTPServerException(
        NetworkHelper::SimpleGetRequestAsync<TeamVSInfo>("/korvandel/battle/teamvs/info"));
  }));
  if (info && info->standing.IsObject())
    Seasons::Change([&](VSSeasonModel& season) { season.Told.Set("world_faction_rank", info->standing); });
  co_return info;
}

// It may belong to another season, which has other sides.
Task<std::optional<TeamVSInfo>> TeamVSInfo::FetchNext() {
  co_await Delay(TimeLeft::kClockError);
  try {
    co_await Seasons::Fetch();
  } catch (const std::exception&) {}
  co_return co_await Fetch();
}

// How far the player saw this bar go.
static int& Seen(bool weekly, int side) {
  HintTagModel& hints = HintTagHelper::CurrentModel;
  return weekly ? hints.teamVSRound.Of(period, size_t(side))
                : hints.teamVSSeason.Of(AppState::SeasonID(), size_t(side));
}

Task<> RunPrizes(TeamVSInfo info, TeamBars bars) {
  period = info.entry.period;
  struct Run {
    MilestoneView* bar;
    Milestones now;
    bool weekly;
    int side;
  };
  std::vector<Run> runs;
  for (const bool weekly : {false, true})
    for (const int side : {0, 1}) {
      const auto& chains = weekly ? info.week : info.season;
      MilestoneView* bar = bars[weekly][size_t(side)];
      bar->object.SetActive(size_t(side) < chains.size());
      if (bar->object.Active()) runs.push_back({bar, Milestones(chains[size_t(side)]), weekly, side});
    }
  for (Run run : runs) {  // all stand where he left them before the first one moves
    const int seen = Seen(run.weekly, run.side);
    run.now.progress = seen <= run.now.progress ? seen : 0;
    run.bar->Show(run.now);
  }
  co_await Delay(kLook);
  for (const Run& run : runs)
    co_await RunMilestones(*run.bar, run.now, Seen(run.weekly, run.side), Claim,
                           [=](int now) { Seen(run.weekly, run.side) = now; });
}

Task<> ShowPrizes() {
  const auto info = co_await TeamVSInfo::Fetch();
  if (!info) co_return;
  auto* dialog = DialogManager::GetDialog<TeamVSPrizesDialog>();
  dialog->Fill(*info);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
}

}  // namespace game
