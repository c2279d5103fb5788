// For who climbs: each floor's god, and what it takes to get past him.

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "modes/trial/opinions.h"
#include "modes/trial/tower.h"
#include "online/room.h"
#include "platform/tree/scene.h"
#include "shell/widgets/items.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

void Track(const char* action, const char* label) { Tracker::Send(std::string("v2_battle_mode_") + action, label); }

class TrialLevelDialog : public BaseDialog {
 public:
  void Fill(size_t index) {
    const TrialRun& run = TrialRun::Instance();
    const TrialLevel& level = run.lighthouse.levels[index];
    SetTitle(TrialOf(level.god.User));
    gods->Show(SingersOf(level.record, level.god));
    rank->Show(level.god.RankInfo);
    song->Show(level.stage);
    rating->Show(index);
    left.Until(run.lighthouse.end, TextKey("ends_in"));
    marks->Show(level.record.marks, level.best, SingersOf(level.record, level.god).front());
    best.SetActive(level.best > 0);
    best = I18N::TextWithArgs("trial_info_current_high_score", {std::to_string(level.best)});
    const Rewards rewards = level.Left();
    gifts.SetActive(!rewards.empty());
    ShowGifts(gifts, rewards);
    doneButton.SetCaption(I18N::Text("trial_sing"));
    doneButton.SetClick([index] {
      Track("god_trial_detail", "click_play");
      SoundManager::Instance().Play(SoundType::Play);
      TrialRun::Instance().Climb(index);
    });
  }

 private:
  LineUp* gods = Open<LineUp>(ui("gods"));
  RankImage* rank = Open<RankImage>(ui("rank"));
  TrialSong* song = Open<TrialSong>(ui("song"));
  TrialMarks* marks = Open<TrialMarks>(ui("marks"));
  TrialRating* rating = Object(ui("TrialRating")).Add<TrialRating>();
  Text best = ui("best");
  TimeLeft left = ui("left");
  Object gifts = ui("gifts");
};

class TrialPrepare : public View {
  const Lighthouse& house = TrialRun::Instance().lighthouse;
  const size_t levels = house.levels.size(), reached = house.Reached();
  TrialTower* tower = Open<TrialTower>(ui("tower"));
  TimeLeft left = ui("left");
  Button quit = ui("quit");

  Task<> Start() override {
    Track("god_trial_list", "enter");
    SoundManager::Instance().PlayBGM();
    left.Until(house.end, TextKey("ends_in"), TextKey("trial_is_over"));
    quit.OnClick([] { Rooms::Instance().BackToTab(); });
    tower->Fill = [this](TrialFloor& floor, size_t level) { Fill(floor, level); };

    for (const TrialLevel& level : house.levels) {
      const Rewards left_here = level.Left();
      tower->rest.insert(tower->rest.end(), left_here.begin(), left_here.end());
    }

    auto& seen = HintTagHelper::CurrentModel;
    const bool is_new = std::exchange(seen.lastTrialID, house.trial) != house.trial;
    const std::string last = std::exchange(seen.lastTrialLevelID, reached < levels ? house.levels[reached].id : "");
    const bool climbs = !is_new && reached > 0 && house.levels[reached - 1].id == last;
    tower->Show(levels, climbs ? reached : reached + 1);
    tower->GoTo(reached);
    if (is_new) co_await tower->RollDown(reached);
    if (!climbs) co_return;
    co_await tower->Open(reached);
    if (reached == levels) Prompt::Alert(I18N::Text("trial_list_finish_all_popup"));
  }

  void Fill(TrialFloor& floor, size_t index) const {
    const TrialLevel& level = house.levels[index];
    const RoleModel god = SingersOf(level.record, level.god).front();
    floor.Show(index, TrialOf(level.god.User), level.stage.Title, level.stage.CurrentDifficulty(), god);
    floor.ShowGod(level.god, level.Prizes(), level.Left().empty());
    floor.here.SetActive(index == reached);
    floor.lock.SetActive(index > reached);
    if (index > reached) floor.Say(I18N::TextWithArgs("trial_list_finish_to_unlock", {Roman(index)}));
    else
      floor.ShowStars(int(level.record.marks.size()), level.stars,
                      level.stage.ProgressIcon ? std::optional(god) : std::nullopt);
    Button(floor.object).SetClick([=, open = index <= reached] {
      if (!open) return;
      Track("god_trial_list", "click_trial");
      Track("god_trial_detail", "enter");
      auto* dialog = DialogManager::GetDialog<TrialLevelDialog>();
      dialog->Fill(index);
      dialog->ShowWithOKSE();
    });
  }
};
const SceneType<TrialPrepare> kTrialPrepare;

}  // namespace
}  // namespace game
