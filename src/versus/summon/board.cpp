// The gods, by what they have done for others: to be challenged, to be joined, and what one wins on the way.

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "meta/tasks/milestone_bar.h"
#include "net/polled.h"
#include "online/duel.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "platform/ui/list.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/leaders.h"
#include "telemetry/tracker.h"
#include "versus/summon/called.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

void Track(const char* label) { Tracker::Send("v2_battle_mode_god_rank", label); }
Params InSeason() { return {{"season_id", std::to_string(AppState::SeasonID())}}; }

struct God {
  struct Change {
    bool free = false;
    void Json(JsonFields& f) { f("can_be_challenged", free); }
  };
  LeaderModel leader;
  bool free = false;  // for a challenge
  std::string Key() const { return leader.PlayerID(); }
  void Apply(const Change& change) { free = change.free; }
  void Json(JsonFields& f) { f("leader", leader)("can_be_challenged", free); }
};

struct GodList : Listing<God, God::Change> {
  std::optional<LeaderModel> me;
  int64_t reset = 0;    // ms: when it was emptied last
  double timezone = 0;  // of that; hours east
  std::string description;
  int least = 0;  // that a place takes
  bool may_challenge = false;
  int challenges = 0, most = 0;  // that the player has left today
  std::optional<int64_t> refill;
  void Json(JsonFields& f) {
    Pause = 0;  // a board that names none stands still
    Listing::Json(f);
    f("me", me)("update_time", reset)("timezone", timezone)("description", description)("min_leader_score", least);
    f("can_challenge", may_challenge)("cur_challenge_power", challenges)("max_challenge_power", most);
    f("challenge_power_reset_time", refill)("refresh_interval", Pause);
  }
};

// --- what it brings to be one ---

struct GodTasks {  // GET /korvandel/battle/summon/tasks
  std::vector<TaskModel> season, round;
  int64_t round_end = 0;  // ms
  std::string description;
  void Json(JsonFields& f) {
    f("season_tasks", season)("round_tasks", round)("round_expiration", round_end)("description", description);
  }
};

constexpr auto kTasks = "/korvandel/battle/summon/tasks";

int Waiting(const std::vector<TaskModel>& tasks) {
  return int(std::ranges::count(tasks, TaskRewardStatus::CompleteNotReceived, &TaskModel::Status));
}
Task<> ShowDot() {
  if (!GodsCome()) co_return RedDots::Instance().Set("versus/gods", 0);
  try {
    const auto tasks = co_await NetworkHelper::TrySimpleGetRequestAsync<GodTasks>(kTasks, InSeason());
    RedDots::Instance().Set("versus/gods", Waiting(tasks.season) + Waiting(tasks.round));
  } catch (const std::exception&) {
    ReportError(std::current_exception());  // the next visit asks again
  }
}

Task<Rewards> Claim(std::string tid) {
  const auto got =
      co_await Purse::Instance().Post({.path = "/korvandel/battle/summon/reward", .body = Json::Object{{"tid", tid}}});
  co_return got ? got->rewards : Rewards();
}

Task<std::optional<GodTasks>> FetchTasks() {
  co_return ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([] {
    return ExceptionHelper::FilterHTTPServerException(
        NetworkHelper::SimpleGetRequestAsync<GodTasks>(kTasks, InSeason()));
  }));
}

class GodTasksDialog : public BaseDialog {
 public:
  void Fill(const GodTasks& tasks) {
    season->object.SetActive(!tasks.season.empty());
    week->object.SetActive(!tasks.round.empty());
    left.Until(tasks.round_end, TextKey("vs_season_in"), "", [this] { renewed_ = Renew(); });
    SetMessage(tasks.description);
    run_ = Run(tasks);
  }

 private:
  void Created() override {
    doneButton.SetClick([this] { DismissWithOKSE(); });
    OnDismissAction([] { ShowDot(); });
  }
  Task<> Renew() {  // the next week has begun
    co_await Delay(TimeLeft::kClockError);
    if (const auto tasks = co_await FetchTasks()) Fill(*tasks);
  }
  Task<> Run(GodTasks tasks) {
    HintTagModel& seen = HintTagHelper::CurrentModel;
    const int id = AppState::SeasonID();
    if (!tasks.season.empty())
      co_await RunMilestones(*season, Milestones(tasks.season), seen.godSeason.Of(id), Claim,
                             [=](int now) { HintTagHelper::CurrentModel.godSeason.Of(id) = now; });
    if (!tasks.round.empty())
      co_await RunMilestones(*week, Milestones(tasks.round), seen.godRound.Of(tasks.round_end), Claim,
                             [end = tasks.round_end](int now) { HintTagHelper::CurrentModel.godRound.Of(end) = now; });
  }
  MilestoneBar *season = Open<MilestoneBar>(ui("season")), *week = Open<MilestoneBar>(ui("week"));
  TimeLeft left = ui("left");
  Task<> run_, renewed_;
};

Task<> ShowTasks() {
  const auto tasks = co_await FetchTasks();
  if (!tasks) co_return;
  auto* dialog = DialogManager::GetDialog<GodTasksDialog>();
  dialog->Fill(*tasks);
  dialog->ShowWithOKSE();
}

// --- the board ---

void StartDuel(const LeaderModel& god) {
  Track("click_challenge");
  if (Rooms::Instance().Current()) Rooms::Instance().BackToTab();
  Challenge(god, god.place.score);
}

class GodRow : public View {
 public:
  void Show(int place, const God& god, bool own, bool may_challenge) {
    challenge.SetActive(may_challenge && god.free && !own);
    leader->object.Parent().SetEdges(0, 0, challenge.Active() ? 232 : 0, 0);
    leader->Show(god.leader.place.rank.value_or(place), &god.leader, own);
    challenge.SetClick([whom = god.leader] { StartDuel(whom); });
  }

 private:
  LeaderRow* leader = Open<LeaderRow>(ui("leader"));
  Button challenge = ui("challenge");
};

constexpr int kBeyond = -1;  // the board's places

class GodBoardDialog : public BaseDialog {
 public:
  Task<> Begin() {
    Track("enter");
    Show();
    watch_ = gods_.Watch();
    co_await gods_.Refresh();
  }

 private:
  void Created() override {
    list.Rows<GodRow>(
        kLeaderRowHeight, [this] { return gods_.Now->Full.size(); }, [this](GodRow& row, int i) { Fill(row, i); });
    gods_.Now.Subscribe(this, [this](const GodList& now) { Follow(now); });
    gods_.Refused.Subscribe(this, [this] { Dismiss(); });
    const bool god = OwnRank() >= Ranks::Vantarch;
    wait.SetActive(god);
    list.Parent().SetEdges(0, god ? 140 : 0, 0, 0);
    wait.SetTask([] {
      SoundManager::Instance().Play(SoundType::Play);
      Track("click_wait_for_summon");
      return WaitForCalls();
    });
    tasks.SetTask([] {
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      Track("click_detail");
      return ShowTasks();
    });
    rules.OnClick([this] {
      Track("click_instruction");
      DialogTool::CreateAlertDialog({.title = I18N::Text("gods"), .message = gods_.Now->description})->ShowWithOKSE();
    });
  }
  void Fill(GodRow& row, int i) {
    const God& god = gods_.Now->Full[size_t(i)];
    const bool own = god.Key() == UserProfileManager::Instance().GetCurrentPlayerID().value_or("");
    row.Show(i + 1, god, own, gods_.Now->may_challenge);
  }
  static std::string ShareOf(const GodList& now) {  // of all players; who has a place needs none
    if (!now.me || now.me->place.rank || !now.me->place.percent) return "";
    return I18N::TextWithArgs("top_display", {I18N::Number(*now.me->place.percent, 2)}) + "   ";
  }
  void Follow(const GodList& now) {
    list.Reload(1 - list.Position());
    self->object.SetActive(now.me.has_value());
    if (now.me) self->Show(now.me->place.rank.value_or(kBeyond), &*now.me, true);
    least = ShareOf(now) +
            (now.least > 0 ? I18N::TextWithArgs("vantarch_leaderboard_min_score", {std::to_string(now.least)}) : "");
    power.SetActive(now.most > 0);
    power = I18N::TextWithArgs("god_challenge_power", {std::to_string(now.challenges), std::to_string(now.most)});
    refill.SetActive(now.refill.has_value());
    if (now.refill) refill.Until(*now.refill, TextKey("next_god_power_in"));
    reset = LastReset(now.reset, now.timezone);
  }

  Polled<GodList> gods_{"/korvandel/battle/summon/leaderboard", InSeason};
  List list = ui("list");
  LeaderRow* self = Open<LeaderRow>(ui("self"));
  Text power = ui("power"), least = ui("least"), reset = ui("reset");
  TimeLeft refill = ui("refill");
  Button wait = ui("wait"), tasks = ui("tasks"), rules = ui("rules");
  Scope watch_;
};

const AddOn kButton(AddOn::Versus, 11, [](Object row) {
  const Button button(MakeLayout("GodsButton", row));
  button.OnClick([] {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    ShowGods();
  });
  const auto show = [=] {
    button.SetActive(GodsCome());
    ShowDot();
  };
  show();
  Seasons::Fetched.Subscribe(button.part(), show);
});
const platform::Step kStep("gods", [](const auto&) { ShowGods(); });

}  // namespace

void ShowGods() { DialogManager::GetDialog<GodBoardDialog>()->Begin(); }

}  // namespace game
