// To be the boss oneself: what it brings, and the way into a battle against three others.

#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "meta/tasks/milestone_bar.h"
#include "modes/bossfight/screens.h"
#include "platform/run/within.h"
#include "shell/purse.h"
#include "stage/line_up.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

void Track(const char* page, const char* label) { Tracker::Send(std::string("v2_battle_mode_") + page, label); }

// What the server has paid already stays paid, whoever asks once more.
Task<Rewards> Claim(std::string tid) {
  const auto got = co_await Purse::Instance().Post(
      {.path = "/korvandel/battle/bossfight/reward",
       .body = Json::Object{{"tid", tid}},
       .refused = [](const ServerException& refusal) { return refusal.ErrorCode == 29; }});
  co_return got ? got->rewards : Rewards();
}

class BossAssaultDialog : public BaseDialog {
 public:
  void Fill(Ref<Room> in) {
    room = in;
    fight = BossFight::In(*in);
    OnDismissAction([this] {
      if (fight) fight->Refresh();  // what was claimed waits no more
    });
  }

 private:
  Task<> Start() override {
    Track("boss_assault_page", "enter");
    closeButton.SetClick([this] { DismissWithOKSE(); });
    start.OnClick([this] { Begin(); });
    fight->round.Subscribe(this, [this](const BossRound& round) {  // the next week may begin meanwhile
      const int64_t end = round.assault ? round.assault->round_task_reset_ts : week_end;
      if (std::exchange(week_end, end) != end) shows = ShowTasks(round);
    });
    return {};
  }

  Task<> ShowTasks(BossRound round) {
    bosses->Show(round.bosses);
    const BossAssault now = *round.assault;
    rules.SetClick([text = now.description] { Prompt::Alert(text); });
    rules.SetActive(!now.description.empty());
    left.Until(now.round_task_reset_ts, TextKey("tasks_reset_in"));
    wins->object.SetActive(!now.win_tasks.empty());
    rounds->object.SetActive(!now.round_tasks.empty());
    AssaultProgress& seen = HintTagHelper::CurrentModel.assault;
    if (seen.season != AppState::SeasonID()) seen = {.season = AppState::SeasonID()};
    co_await RunMilestones(*wins, Milestones(now.win_tasks), seen.wins, Claim,
                           [](int progress) { HintTagHelper::CurrentModel.assault.wins = progress; });
    co_await RunMilestones(*rounds, Milestones(now.round_tasks), seen.rounds, Claim,
                           [](int progress) { HintTagHelper::CurrentModel.assault.rounds = progress; });
  }

  Task<> Begin() {
    Track("boss_assault_page", "click_invade");
    if (!room) co_return Dismiss();
    if (room->Rival()) co_return Prompt::Alert(I18N::Text("cannot_assault_with_other_players"));
    const Json chosen = room->info.begins;
    room->info.begins.Remove("relics");  // nobody helps him
    std::exception_ptr failure;
    try {
      const Scope mask = Prompt::LoadingMask();
      co_await Within(Room::kAnswers, room->Start(Json::Object{{"boss_assault", 1}}));
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (!failure) co_return;
    if (room) room->info.begins = chosen;
    DialogTool::CreateErrorDialog(failure)->Show();
  }

  Ref<Room> room;
  Ref<BossFight> fight;
  LineUp* bosses = Open<LineUp>(ui("bosses"));
  TimeLeft left = ui("left");
  MilestoneBar *wins = Open<MilestoneBar>(ui("wins")), *rounds = Open<MilestoneBar>(ui("rounds"));
  Button start = ui("start"), rules = ui("rules");
  int64_t week_end = -1;  // of the tasks that show
  Task<> shows;
};

}  // namespace

void ShowAssault(Ref<Room> room) {
  const BossFight* fight = room ? BossFight::In(*room) : nullptr;
  if (!fight || !fight->round->assault) return;
  if (room->Rival()) return Prompt::Alert(I18N::Text("cannot_assault_with_other_players"));
  auto* dialog = DialogManager::GetDialog<BossAssaultDialog>();
  dialog->Fill(room);
  dialog->ShowWithOKSE();
}

bool OfferAssault(Ref<Room> room) {
  if (!room || room->Rival()) return false;  // only who is alone can be the boss
  if (std::exchange(HintTagHelper::CurrentModel.ShowedAssaultUnlockDialog, true)) return false;
  Track("boss_fight_home", "boss_assault_window_show");
  DialogTool::CreateAlertDialog({.title = I18N::Text("boss_assault"),
                                 .message = I18N::Text("boss_assault_unlocked"),
                                 .doneText = I18N::Text("boss_assault_look"),
                                 .doneAction =
                                     [room] {
                                       Track("boss_fight_home", "boss_assault_window_jump");
                                       ShowAssault(room);
                                     },
                                 .showCancel = true,
                                 .cancelText = I18N::Text("not_now"),
                                 .cancelAction = [] { Track("boss_fight_home", "boss_assault_window_close"); }})
      ->Show();
  return true;
}

}  // namespace game
