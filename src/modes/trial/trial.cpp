#include "modes/trial/trial.h"

#include <algorithm>
#include <cmath>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "modes/trial/god.h"
#include "net/app_manager.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "platform/tree/tween.h"
#include "shell/iris.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/widgets/items.h"
#include "shell/widgets/players.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"
#include "versus/hub/season_modes.h"

namespace game {
namespace {

Task<Lighthouse> Fetch(std::string trial) {
  auto house = co_await NetworkHelper::TrySimpleGetRequestAsync<Lighthouse>("/korvandel/battle/trial/list",
                                                                            {{"trial_id", trial}});
  if (house.levels.empty()) throw NoResponseException();
  co_return house;
}

platform::Json Told() {  // of its present phase
  return AppState::Season ? AppState::Season->Told.Path("battle_1v1_entry.summon_entry.trial") : platform::Json();
}

Period Now() {
  const auto now = TrialEntry::Now();
  if (!now) return Told().IsObject() ? Period{Period::Stale, Told()["end_ts"].Int()} : Period();
  return {now->phase == TrialEntry::Waiting ? Period::Later : Period::Open, now->end};
}
const SeasonMode kButton{"trial", "DrawnLighthouse", TextKey("trial_button"), Now, ShowTrial};

class TrialChip : public View {
  void Created() override {
    Button(object).SetTask([] {
      Tracker::Send("v2_battle_mode_relic_window", "go_god_trial");
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      return ShowTrial();
    });
    Seasons::Fetched.Subscribe(this, [this] { Show(TrialEntry::Now()); });
    Show(TrialEntry::Now());
  }
  void Show(const std::optional<TrialEntry>& now) const {
    object.SetActive(now.has_value());
    if (!now) return;
    const bool waits = now->phase == TrialEntry::Waiting, sings = now->phase == TrialEntry::Playing;
    Button(object).SetClickable(!waits);
    amount.SetActive(sings);
    amount = std::to_string(now->finished) + "/" + std::to_string(now->levels);
    left.Until(now->end, waits ? TextKey("mode_opens_in") : TextKey("ends_in"));
  }
  Text amount = ui("amount");
  TimeLeft left = ui("left");
};
const AddOn kAtGods(AddOn::Gods, 0, [](Object row) { Open<TrialChip>(row); });
const platform::Step kStep("trial", 0, [](auto) { return ShowTrial(); });

}  // namespace

// --- what the server tells ---

void TrialEntry::Json(JsonFields& f) {
  f("status", phase)("end_ts", end)("trial_id", id)("pick_status", pick)("pick_expiration", pick_end);
  f("target", levels)("finish", finished)("remaining_rewards", left);
}
std::optional<TrialEntry> TrialEntry::Now() {
  const platform::Json told = Told();
  if (!told.IsObject()) return std::nullopt;
  auto entry = FromJson<TrialEntry>(told);
  const Lighthouse& climbed = TrialRun::Instance().lighthouse;  // knows of songs after that reply
  if (climbed.trial == entry.id) entry.finished = std::max(entry.finished, static_cast<int>(climbed.Reached()));
  return entry.end > AppState::ServerTime() ? std::optional(std::move(entry)) : std::nullopt;
}
void TrialRecord::Json(JsonFields& f) {
  f("battle_bfs", singers)("arrow", arrow)("click_effect", click_effect)("scores", marks)("process_id", process);
  if (f.Reading()) std::ranges::sort(marks);
}
void TrialLevel::Json(JsonFields& f) {
  f.Vital("level_id", id).Vital("stage", stage);
  f("player", god)("record_info", record)("asset", asset)("skill_effects", skills)("upvote", likes)("downvote",
                                                                                                    dislikes);
  f("progress_rewards", star_rewards)("rewards", first_win)("high_score", best)("stars", stars);
}

// --- how high one stands ---

std::optional<int> TrialLevel::Rating() const {
  if (likes + dislikes < 1) return std::nullopt;
  return int(std::nearbyint(double(likes) / (likes + dislikes) * 100));
}
Rewards TrialLevel::Prizes(int from) const {
  Rewards prizes;
  for (size_t i = size_t(std::max(from, 0)); i < star_rewards.size(); ++i)
    prizes.insert(prizes.end(), star_rewards[i].begin(), star_rewards[i].end());
  if (from < 1) prizes.insert(prizes.end(), first_win.begin(), first_win.end());
  return MergeByQuantityIgnoreRefer(prizes);
}
std::optional<int> TrialLevel::NextMark(int score) const {
  const auto reached = size_t(std::ranges::upper_bound(record.marks, score) - record.marks.begin());
  const size_t next = std::max(reached, size_t(std::max(stars, 0)));
  return next < record.marks.size() ? std::optional(record.marks[next]) : std::nullopt;
}
void TrialLevel::Rise(int to_stars, int to_score) {
  stars = std::max(stars, to_stars);
  best = std::max(best, to_score);
}

size_t Lighthouse::Reached() const {
  const auto highest =
      std::ranges::find_if(levels.rbegin(), levels.rend(), [](auto& level) { return level.stars > 0; });
  return size_t(levels.rend() - highest);
}

float ShareOfMarks(const std::vector<int>& marks, int score) {
  if (marks.empty() || marks.front() == marks.back()) return !marks.empty() && score >= marks.back() ? 1.f : 0.f;
  return std::clamp(float(score - marks.front()) / float(marks.back() - marks.front()), 0.f, 1.f);
}

// --- the way in ---

Task<bool> TrialRun::Load() {
  const auto now = TrialEntry::Now();
  if (!now || now->phase != TrialEntry::Playing) co_return false;
  auto loaded = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([id = now->id] { return Fetch(id); });
  if (!loaded) co_return false;
  lighthouse = std::move(*loaded);
  lighthouse.trial = now->id;
  lighthouse.end = now->end;
  co_return true;
}

void GoToTower(const char* scene) {
  AppManager::ChangeLocation(AppLocation::Trial, GameLocation::Prepare);
  GoThroughIris(scene);
}

Task<> ShowTrial() {
  const auto now = TrialEntry::Now();
  const bool plays = now && now->phase == TrialEntry::Playing, picks = now && now->phase == TrialEntry::Picking;
  const bool loaded =
      (plays && co_await TrialRun::Instance().Load()) || (picks && co_await TrialGod::Instance().songs.Refresh());
  if (!loaded) co_return;
  Rooms::Instance().Leave();  // the dialog that calls gods leads here from there, too
  DialogManager::DismissAllDialog();
  GoToTower(plays ? "TrialPrepare" : "TrialPrepareGod");
}

// --- widgets ---

std::string TrialOf(const std::optional<UserModel>& god) { return I18N::TextWithArgs("trial_of_sb", {NameOf(god)}); }

void ShowMark(const Object& mark, bool reached, const RoleModel& god) {
  const Image head(mark.FindBelow("head"));
  mark.FindBelow("lit").SetActive(reached);
  head.SetAlpha(reached ? 1 : 0.3f);
  const bool dark = !reached && !god.HeadIconDark.URL().empty();
  Pictures::Show(head, dark ? god.HeadIconDark : god.HeadIcon, mark.FindBelow("star"));
}

void TrialMarks::Show(std::vector<int> marks, int score, const RoleModel& god) {
  marks_ = std::move(marks);
  god_ = god;
  heads.DestroyChildren();
  for (const int mark : marks_) {
    const Object head = MakeLayout("TrialMark", heads);
    const float at = marks_.size() > 1 ? ShareOfMarks(marks_, mark) : 1;
    head.SetAnchors({at, 0.5f}, {at, 0.5f});
    head.SetPosition({0, 0});
    Text(head.FindBelow("points")) = std::to_string(mark);
  }
  bar.SetAmount(ShareOfMarks(marks_, score));
  Light(size_t(std::ranges::upper_bound(marks_, score) - marks_.begin()));
}
void TrialMarks::Light(size_t reached) {
  lit_ = reached;
  for (size_t i = 0; i < marks_.size(); ++i) ShowMark(heads.Child(int(i)), i < lit_, god_);
}
Task<> TrialMarks::Rise(int score) {
  constexpr double kAll = 1.2;  // s, from the first mark to the last
  for (size_t i = 0; i < marks_.size() && score >= marks_[i]; ++i) {
    const float share = ShareOfMarks(marks_, marks_[i]);
    if (share > bar.Amount()) co_await FillTo(bar, share, kAll * (share - bar.Amount()), Ease::Linear);
    if (i < lit_) continue;
    SoundManager::Instance().Play(SoundType::UpStar);
    Light(i + 1);
    const Object head = heads.Child(int(i));
    head.SetScale(1.7f);
    ScaleTo(head, 1, 0.2, Ease::OutCubic);
    co_await Delay(250);
  }
  co_await FillTo(bar, ShareOfMarks(marks_, score), 0.3);
}

}  // namespace game
