#include "playroom/first_song.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "platform/tree/tween.h"
#include "platform/ui/input.h"

namespace game {
using namespace platform;

namespace {

constexpr double kPatience = 30;    // ms after a note's time, then the song stands still
constexpr double kBreath = 200;     // ms between two turns
constexpr int kTrusted[] = {4, 2};  // taps and holds sung in time: it waits for no more of them

// What the rival says before the song, in each turn, and at the end.
constexpr const char* kWords[] = {
    TextKey("first_hello"), TextKey("first_listen"), TextKey("first_press"), TextKey("first_lamp"),
    TextKey("first_again"), TextKey("first_long"),   TextKey("first_hold"),  TextKey("first_mixed"),
    TextKey("first_again"), TextKey("first_both"),   TextKey("first_end"),
};

}  // namespace

FirstSong::FirstSong(AudioPlayer& music, const Timeline& song) : music_(music), song_(song) {
  HitType singer = HitType::ALL;
  for (const Note& note : song_.notes) {
    if (turns_.size() == 1 || note.action->GetHitType() != singer) turns_.push_back({.own = !note.IsCPUCell()});
    turns_.back().end = double(note.end);
    singer = note.action->GetHitType();
  }
}

void FirstSong::Created() {
  for (int lane = 0; lane < kLaneCount; ++lane) {
    const std::string name = LaneKeyName(lane);
    letters.Child(lane).SetActive(!name.empty());
    Text(letters.Child(lane).Find("letter")) = name;
  }
  words = I18N::Text(kWords[0]);
}

double FirstSong::Time() const {
  const auto heard = double(music_.PlayingTimestamp());
  return next_ ? std::min(heard, double(next_->ts) + kPatience) : heard;
}

void FirstSong::Follow() {
  while (turn_ < turns_.size() && Time() > turns_[turn_].end + kBreath) BeginTurn();
  if (next_ && next_->head.IsNone()) {
    if (double(music_.PlayingTimestamp()) > Time()) Wait(*next_);
    return;
  }
  if (next_) GoOn(*next_);
  const auto next = std::ranges::find_if(
      song_.notes, [](const Note& note) { return !note.IsCPUCell() && note.head.IsNone() && note.result.IsNone(); });
  const bool known = next == song_.notes.end() || in_time_[next->IsHold()] >= kTrusted[next->IsHold()];
  next_ = known ? nullptr : &*next;
}

void FirstSong::BeginTurn() {
  if (turns_[turn_++].own) {
    const Object light = Object(&SceneRoot()).FindBelow("lamps").Child(lamps_lit_++).FindBelow("light");
    light.SetActive(true);
    light.SetAlpha(0);
    FadeTo(light, 1, 0.5);
  }
  words = I18N::Text(kWords[std::min(turn_, std::size(kWords) - 1)]);
  bubble.SetScale(0.9f);
  ScaleTo(bubble, 1, 0.2, Ease::OutCubic);
}

void FirstSong::Wait(const Note& note) {
  music_.Pause();  // again, when the player has paused meanwhile
  if (std::exchange(waits_, true)) return;
  here.SetActive(true);
  here.SetPosition({kLaneX[size_t(note.lane)], kKeyY});
  KillTweens(here);
  here.SetScale(1);
  ScaleTo(here, 1.12f, 0.35, Ease::InOutSine).Next(ScaleTo(here, 1, 0.35, Ease::InOutSine)).Repeat();
}

// His voice begins with the touch.
void FirstSong::GoOn(const Note& sung) {
  if (!waits_) return void(++in_time_[sung.IsHold()]);
  waits_ = false;
  here.SetActive(false);
  music_.Join(double(sung.ts));
}

}  // namespace game
