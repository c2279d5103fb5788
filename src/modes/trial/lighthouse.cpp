// The lighthouse: a floor for each god, the lamp above them all.

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "modes/trial/trial.h"
#include "online/room.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "platform/ui/list.h"
#include "shell/widgets/difficulty.h"
#include "songs/pictures.h"
#include "stage/line_up.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kFloor = 430, kLamp = 560, kRock = 330;  // heights
constexpr Color kDark{0.42f, 0.4f, 0.6f, 1};             // of a floor that isn't open yet

void Track(const char* action, const char* label) { Tracker::Send(std::string("battle_mode_") + action, label); }

std::string Roman(size_t number) {
  std::string text;
  for (const auto& [sign, worth] : {std::pair("X", 10), {"IX", 9}, {"V", 5}, {"IV", 4}, {"I", 1}})
    for (; number >= size_t(worth); number -= size_t(worth)) text += sign;
  return text;
}

std::vector<RoleModel> SingersOf(const TrialRecord& record) {
  std::vector<RoleModel> singers;
  for (const auto& singer : record.singers)
    if (singer) singers.push_back(*singer);
  return singers;
}

// A god, his song, and what it takes.
class TrialLevelDialog : public BaseDialog {
 public:
  void Fill(size_t index) {
    const TrialRun& run = TrialRun::Instance();
    const TrialLevel& level = run.lighthouse.levels[index];
    SetTitle(TrialOf(level.god.User));
    gods->Show(SingersOf(level.record));
    song = level.stage.Title;
    artist = level.stage.Artist;
    difficulty->Refresh(level.stage.CurrentDifficulty());
    Pictures::Show(cover, level.stage.Cover);
    left.Until(run.lighthouse.end, TextKey("ends_in"));
    marks->Show(level.record.marks, level.best);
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
  Text song = ui("song"), artist = ui("artist"), best = ui("best");
  Image cover = ui("cover");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  TimeLeft left = ui("left");
  TrialMarks* marks = Open<TrialMarks>(ui("marks"));
  Object gifts = ui("gifts");
};

class TrialLamp : public View {
 public:
  void Show(bool lit) const { light.SetActive(lit); }

 private:
  Object light = ui("light");
};
class TrialRock : public View {};

class TrialFloor : public View {
 public:
  void Show(const TrialLevel& level, size_t index, size_t reached) {
    const bool open = index <= reached;
    number = Roman(index + 1);
    title = TrialOf(level.god.User);
    song = level.stage.Title;
    difficulty->Refresh(level.stage.CurrentDifficulty());
    const auto singers = SingersOf(level.record);
    god->Show(singers.empty() ? std::nullopt : std::optional(singers.front()));
    god->act = open ? Figure::Act::Idle : Figure::Act::Still;
    tower.SetTint(open ? Color() : kDark);
    band.SetActive(index % 2 == 0);
    light.SetActive(open);
    here.SetActive(index == reached);
    locked.SetActive(!open);
    if (!open) wait = I18N::TextWithArgs("trial_list_finish_to_unlock", {Roman(index)});
    stars.SetActive(open);
    for (int i = 0; i < stars.ChildCount(); ++i) {
      stars.Child(i).SetActive(i < int(level.record.marks.size()));
      stars.Child(i).FindBelow("lit").SetActive(i < level.stars);
    }
    Button(object).SetClick([index, open] {
      if (!open) return;
      Track("god_trial_list", "click_trial");
      Track("god_trial_detail", "enter");
      auto* dialog = DialogManager::GetDialog<TrialLevelDialog>();
      dialog->Fill(index);
      dialog->ShowWithOKSE();
    });
  }

 private:
  Object tower = ui("tower"), band = ui("band"), light = ui("light"), here = ui("here"), locked = ui("locked"),
         stars = ui("stars");
  Figure* god = Object(ui("god")).GetOrAdd<Figure>();
  Text number = ui("number"), title = ui("title"), song = ui("song"), wait = ui("wait");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
};

class TrialPrepare : public View {
  const Lighthouse& house = TrialRun::Instance().lighthouse;
  List floors = ui("floors");
  TimeLeft left = ui("left");
  Button quit = ui("quit");
  size_t reached = house.Reached();  // as it shows

  // Rows come from above: the lamp, the floors, the rock.
  int RowOf(size_t level) const { return int(house.levels.size() - level); }

  Task<> Start() override {
    Track("god_trial_list", "enter");
    SoundManager::Instance().PlayBGM();
    left.Until(house.end, TextKey("ends_in"), TextKey("trial_is_over"));
    quit.OnClick([] { Rooms::Instance().BackToTab(); });
    floors.SetSource({[this] { return int(house.levels.size()) + 2; },
                      [this](int row) { return row == 0              ? kLamp
                                               : row == RowOf(0) + 1 ? kRock
                                                                     : kFloor; },
                      [this](int row) { return Row(row); }});
    auto& seen = HintTagHelper::CurrentModel;
    const size_t now = reached, levels = house.levels.size();
    const bool is_new = std::exchange(seen.lastTrialID, house.trial) != house.trial;
    const std::string last = std::exchange(seen.lastTrialLevelID, now < levels ? house.levels[now].id : "");
    if (is_new) return RollDown();
    if (now > 0 && house.levels[now - 1].id == last) return Climb();
    floors.Reload();
    floors.JumpTo(RowOf(std::min(now, levels)), 0.5f, 0.5f);
    return {};
  }

  View* Row(int row) {
    if (row > RowOf(0)) return floors.Take<TrialRock>();
    if (row == 0) {
      auto* lamp = floors.Take<TrialLamp>();
      lamp->Show(reached >= house.levels.size());
      return lamp;
    }
    auto* floor = floors.Take<TrialFloor>();
    const size_t level = house.levels.size() - size_t(row);
    floor->Show(house.levels[level], level, reached);
    return floor;
  }

  // What the player came for stands below.
  Task<> RollDown() {
    const Scope still = HoldTouches();
    floors.Reload();
    co_await Delay(1000);
    ScrollPart* scroller = floors.part();
    co_await TweenTo(
        scroller, [=] { return scroller->Offset(); }, [=](float offset) { scroller->Move(offset); }, scroller->Room(),
        1, Ease::InOutCubic);
  }
  // One floor more is open.
  Task<> Climb() {
    const Scope still = HoldTouches();
    const size_t now = std::exchange(reached, reached - 1);
    floors.Reload();
    floors.JumpTo(RowOf(reached), 0.5f, 0.5f);
    co_await Delay(1000);
    floors.Glide(RowOf(now));
    co_await Delay(400);
    reached = now;
    floors.Refresh();
    SEPlayer::Instance().PlayOneShot("SE_Trial_Unlock");
    const Object row = floors.Row(RowOf(now));
    const Object light = row.FindBelow("light");
    light.SetAlpha(0);
    FadeTo(light, 1, 0.6);
    co_await Delay(1500);
    if (now >= house.levels.size()) Prompt::Alert(I18N::Text("trial_list_finish_all_popup"));
  }
  Scope HoldTouches() {
    object.SetTakesTouches(false);
    return Scope([object = object] { object.SetTakesTouches(true); });
  }
};
const SceneType<TrialPrepare> kTrialPrepare;

}  // namespace
}  // namespace game
