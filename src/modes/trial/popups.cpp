// What a player is told of a trial on the versus tab: a god that the songs wait for him, all others that the gods do.

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/time_left.h"
#include "models/season.h"
#include "modes/trial/trial.h"
#include "shell/places.h"
#include "shell/widgets/items.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int64_t kDay = 86'400'000;  // ms
constexpr int kNewcomer = 5;          // songs

const PlayerPrefNormalString kLast{"Pref.Trial.last.popup.trial.id", ""};
const PlayerPrefNormalLong kShown{"Pref.Trial.last.popup.shown.timestamp", -1};

class TrialPopup : public BaseDialog {
 public:
  void Fill(const TrialEntry& now) {
    const bool god = now.phase == TrialEntry::Picking;
    SetTitle(I18N::Text(god ? TextKey("trial_gods") : TextKey("trial")));
    SetMessage(I18N::Text(god ? TextKey("trial_invites_god") : TextKey("trial_invites")));
    left.Until(now.end, TextKey("ends_in"));
    gifts.SetActive(!now.left.empty());
    ShowGifts(gifts, now.left);
    doneButton.SetCaption(I18N::Text("trial_go"));
    doneButton.SetClick([this] {
      Tracker::Send("v2_battle_mode_god_trial_window", "click_go");
      goes = true;
      DismissWithOKSE();
    });
  }
  bool goes = false;

 private:
  TimeLeft left = ui("left");
  Object gifts = ui("gifts");
};

bool HighEnough() {
  const VSSeasonModel& season = *AppState::Season;
  const int64_t least = season.Told.Path("battle_1v1_entry.summon_entry.min_rank").Int(int(Ranks::Vantarch));
  const bool stands = season.Record && season.Record->RankInfo;
  return (stands ? season.Record->RankInfo->Rank : int(Ranks::Bronze)) >= least;
}

bool MayPick() {
  const auto entry = TrialEntry::Now();
  if (!entry || entry->phase != TrialEntry::Picking) return false;
  if (entry->pick == TrialEntry::NotPicked) return AppState::ServerTime() <= entry->pick_end;
  return entry->pick == TrialEntry::NotSubmitted;
}
bool MayPlay() {
  const auto entry = TrialEntry::Now();
  return entry && entry->phase == TrialEntry::Playing && entry->finished < entry->levels && HighEnough() &&
         AppState::ServerTime() - kShown > kDay && (kLast.Get() != entry->id || !entry->left.empty());
}

Task<bool> Show() {
  const auto entry = TrialEntry::Now();
  if (!entry) co_return true;
  Tracker::Send("v2_battle_mode_god_trial_window", "show");
  auto* dialog = DialogManager::GetDialog<TrialPopup>();
  dialog->Fill(*entry);
  dialog->Show();
  if (entry->phase == TrialEntry::Playing) {
    kLast = entry->id;
    kShown = AppState::ServerTime();
  }
  const auto goes = std::make_shared<bool>(false);
  dialog->OnDismissAction([=] {
    *goes = dialog->goes;
    if (*goes) ShowTrial();
  });
  co_await dialog->WaitForDismiss();
  co_return !*goes;
}
const Popup kToPick(Popup::Versus, 4, {.due = MayPick, .show = Show, .once = true, .plays = kNewcomer}),
    kToPlay(Popup::Versus, 5, {.due = MayPlay, .show = Show, .plays = kNewcomer});

}  // namespace
}  // namespace game
