/*
 * Moves the notes with the music time and judges them against the touched lanes. Frame() brings
 * notes in, takes them out and finds the missed ones; Lanes() takes up changes of touch and judges
 * them at once, and Judge() goes on with the touches that are still followed. All of them work on
 * `visible_`, which points into the timeline and stays in time order. A judgement is written into
 * its note first, then shown by the view, and the recorder is told last.
 */
#include "playroom/core/lane_play.h"

#include <algorithm>
#include <cmath>

namespace game {
namespace {

constexpr int kSpawnsPerFrame = 4;
constexpr double kTouchExpiry = 3000;
constexpr double kRivalPatience = 300;
constexpr double kLongestFrame = 2000;

// Judge() enters a state anew each time, so repeats are refused, or the lane's effect would start
// again with every frame.
bool Refuses(KeyState current, KeyState next) {
  if (current == KeyState::TouchingLineHit && next == KeyState::TouchingValid) return true;
  return current == next && current != KeyState::Idle;
}

}  // namespace

LanePlay::LanePlay(Timeline& timeline, Recorder& recorder, PlayView& view, float speed, Rival rival)
    : timeline_(timeline),
      recorder_(recorder),
      view_(view),
      speed_(speed),
      rival_(rival),
      lead_time_((kStartY - kKeyY) / speed_),
      // However fast the notes are, they stay until they are missed.
      recycle_delay_(std::max<double>(std::trunc((kKeyY - kEndY) / speed_), kGoodWindow + kFrameTime)) {
  visible_.reserve(timeline.notes.size());
}

// A frame that took long is judged as short ones would be: a hold passes all its check points, and a missed note makes way
// for the next. After a longer gap the player comes back from elsewhere.
void LanePlay::CatchUp(double now) {
  // A gap of two and a half check windows makes two steps here and leaves the last half to the
  // caller.
  if (now - seen_ > kLongestFrame) return;
  while (now - seen_ > kCheckWindow) {
    See(seen_ + kCheckWindow);
    Judge(seen_);
  }
}

void LanePlay::Frame(double now) {
  CatchUp(now);
  See(now);
}

void LanePlay::See(double now) {
  seen_ = now;
  Spawn(now);
  Recycle(now);
  // All notes are moved before the first is judged, so whoever is told of a miss finds them in
  // place. Neither the view nor the recorder may call Frame() from there, since that would change
  // the list being walked.
  for (Note* note : visible_) note->y = NoteY(note->ts, now, speed_);
  for (Note* note : visible_) MissOrPlay(*note, now);
}

void LanePlay::Spawn(double now) {
  for (; next_added_ < timeline_.added.size(); ++next_added_) Show(timeline_.added[next_added_]);
  // Relies on the notes being sorted by time, as it returns at the first that isn't due. Above the
  // limit, notes wait for the next call; those that are skipped don't count towards it.
  for (int taken = 0; taken < kSpawnsPerFrame && next_note_ < timeline_.notes.size();) {
    Note& note = timeline_.notes[next_note_];
    if (double(note.ts) > now + lead_time_) return;
    ++next_note_;
    if (HasLeft(note, now)) {  // no frames ran while it was due
      // The view can thus hear of a judgement for a note that it was never shown.
      Leave(note, now);
      continue;
    }
    Show(note);
    ++taken;
  }
}

void LanePlay::Show(Note& note) {
  // Among notes of the same time, the one shown first stays first.
  visible_.insert(std::ranges::upper_bound(visible_, note.ts, {}, &Note::ts), &note);
  view_.NoteShown(note);
}

void LanePlay::Recycle(double now) {
  // The whole list is looked through, not just its front, because a long hold can outlast notes
  // that began after it. After an erase, `i` already stands at the next one.
  for (size_t i = 0; i < visible_.size();) {
    Note& note = *visible_[i];
    if (!HasLeft(note, now)) {
      ++i;
      continue;
    }
    visible_.erase(visible_.begin() + i);
    Leave(note, now);
  }
}

bool LanePlay::HasLeft(const Note& note, double now) const {
  return now > double(note.end) + recycle_delay_ + (note.IsHold() ? 0 : kFrameTime);
}

void LanePlay::Leave(Note& note, double now) {
  if (note.IsHold() ? note.head.IsNone() : note.result.IsNone()) Miss(note);
  // What somebody else misses isn't counted here, only what the player or the computer does.
  const bool counts = !note.IsCPUCell() || rival_ == Rival::Computer;
  if (counts && note.head.IsMiss()) recorder_.Count(note, now);
}

void LanePlay::MissOrPlay(Note& note, double now) {
  if (note.IsCPUCell() && rival_ == Rival::Somebody) return Await(note, now);
  if (!note.head.IsNone() || !note.result.IsNone()) return;
  if (note.IsCPUCell()) {
    if (now <= note.ts) return;
    // The head of a rival's tap stays open.
    if (note.IsHold()) SetHead(note, {InnerHitResult::Perfect});
    else SetResult(note, {InnerHitResult::Perfect});
  } else {
    if (now <= note.ts + kGoodWindow) return;
    Miss(note);
  }
  recorder_.Count(note, now);
}

// A rival's hit can be late, or lost on its way. Then the note looks missed, and a hold let go.
void LanePlay::Await(Note& note, double now) {
  if (!note.result.IsNone()) return;
  const bool begun = !note.head.IsNone();
  if (begun && note.next_check > note.check_count) return;  // kept to its end
  // Waits for the head, or else for the next check point: a note at 5000 looks missed after 5300.
  // This is only shown, and the recorder hears nothing of it.
  if (now <= double(begun ? note.CheckTime(note.next_check) : note.ts) + kRivalPatience) return;
  if (begun) SetResult(note, {InnerHitResult::Miss});
  else Miss(note);
}

const Note* LanePlay::Play(const Hit& hit) {
  const auto found = std::ranges::find_if(
      visible_, [&](const Note* note) { return note->IsCPUCell() && note->ts == hit.ts && note->lane == hit.lane; });
  if (hit.kind == Hit::Touch || found == visible_.end()) return nullptr;
  Note& note = **found;
  const HitResult result{hit.result, double(hit.at)};
  if (!note.IsHold()) {
    note.head = result;
    SetResult(note, result);
  } else if (result.IsMiss()) {
    if (note.head.IsNone()) SetHead(note, result);
    SetResult(note, result);
  } else {
    note.result = {};  // it may have looked let go
    // Taken from the hit and not counted up, so a lost one in between does no harm: after check
    // point 2, Await() waits for the third.
    note.next_check = hit.check + 1;
    if (hit.check == 0) SetHead(note, result);
    else view_.NoteJudged(note, NoteStep::Check);
  }
  return &note;
}

// The view hears of both ends of a hold, but of a tap just once. Either way the head is marked as
// missed, which is what Leave() looks at.
void LanePlay::Miss(Note& note) {
  if (note.IsHold()) SetHead(note, {InnerHitResult::Miss});
  else note.head = {InnerHitResult::Miss};
  SetResult(note, {InnerHitResult::Miss});
}

void LanePlay::Lanes(const std::array<bool, kLaneCount>& down, double now) {
  // The time before this report is judged with the lanes as they were then.
  CatchUp(now);
  int presses = 0;
  for (int lane = 0; lane < kLaneCount; ++lane) {
    Touch& touch = touches_[lane];
    if (touch.down == down[lane]) continue;
    touch.down = down[lane];
    touch.followed = true;
    if (touch.down) {
      touch.state = TouchState::Virgin;
      touch.began = now;
      touch.note = nullptr;
      ++presses;
    } else {
      // Must come before `followed` is cleared, because Judge() passes over lanes that aren't
      // followed and the hold would never learn of the release.
      Judge(now);  // ends the hold that the lane was keeping
      touch.followed = false;
    }
  }
  recorder_.CountClicks(presses);
  Judge(now);
}

void LanePlay::ReleaseAll(double now) {
  // `down` stays as it is, so a finger that never left the lane isn't taken for a new press by the
  // next report.
  for (Touch& touch : touches_) touch.followed = false;
  Judge(now);
}

void LanePlay::Judge(double now) {
  for (int lane = 0; lane < kLaneCount; ++lane)
    if (!touches_[lane].followed) EnterKey(GameDetailKeyType(lane), KeyState::Idle);
  for (int lane = 0; lane < kLaneCount; ++lane)
    if (touches_[lane].followed) JudgeLane(GameDetailKeyType(lane), now);
}

void LanePlay::JudgeLane(GameDetailKeyType lane, double now) {
  if (now <= 0) return;
  Touch& touch = touches_[int(lane)];
  if (touch.state == TouchState::Virgin && now - touch.began >= kTouchExpiry) touch.state = TouchState::Spent;

  bool hit_tap = false;
  for (Note* note : visible_) {
    // Once a touch has its note, it passes over all others, so a finger left lying after a tap
    // doesn't hit the next one.
    if (note->IsCPUCell() || !note->result.IsNone() || (touch.note && touch.note != note)) continue;
    const Reaction reaction = note->IsHold() ? JudgeHold(*note, touch, lane, now) : JudgeTap(*note, touch, lane, now);
    if (reaction == Reaction::None) continue;
    if (reaction == Reaction::TooLate) {
      touch.state = TouchState::Spent;
      // The list is in time order, so an earlier note that is too late, but not yet missed, holds
      // back the ones behind it.
      break;
    }
    hit_tap = !note->IsHold();
    touch.state = reaction == Reaction::Holding ? TouchState::Holding : TouchState::Over;
    // The tap's key state lasts for this one judgement; the next one finds the touch spent and
    // enters TouchingInvalid.
    if (hit_tap) touch.state = TouchState::Spent;
    recorder_.Count(*note, now);
    break;
  }

  if (hit_tap) EnterKey(lane, KeyState::TouchingSingleHit);
  else if (touch.state == TouchState::Virgin) EnterKey(lane, KeyState::TouchingValid);
  else if (touch.state == TouchState::Holding) EnterKey(lane, KeyState::TouchingLineHit);
  else if (touch.state == TouchState::Spent) EnterKey(lane, KeyState::TouchingInvalid);
}

LanePlay::Reaction LanePlay::JudgeTap(Note& note, Touch& touch, GameDetailKeyType lane, double now) {
  if (note.lane != lane) return Reaction::None;
  const InnerHitResult result = JudgeOffset(now - note.ts);
  // Too early lets the search go on to other notes; too late ends it.
  if (result == InnerHitResult::None) return now > note.ts ? Reaction::TooLate : Reaction::None;
  touch.note = &note;
  note.head = {result, now};
  SetResult(note, note.head);
  return Reaction::Judged;
}

// A hold that ran out ends at the touch of any lane.
LanePlay::Reaction LanePlay::JudgeHold(Note& note, Touch& touch, GameDetailKeyType lane, double now) {
  const bool own = note.lane == lane;
  if (own && note.head.IsNone()) {
    if (JudgeOffset(now - note.ts) != InnerHitResult::None) {
      touch.note = &note;
      // A head has no grades: whatever lies within the window is perfect.
      SetHead(note, {InnerHitResult::Perfect, now});
      return Reaction::Holding;
    }
    if (now > note.ts) return Reaction::TooLate;
  }

  const bool held = own && !note.head.IsNone();
  if (held && note.PassCheck(now)) {
    touch.note = &note;
    view_.NoteJudged(note, NoteStep::Check);
    // While the finger stays and check points are left, the hold remains open. Otherwise this
    // check decides its result.
    if (touch.down && !note.AllCheckPointHasHitResult()) return Reaction::Holding;
    SetResult(note, {note.KeptUntilEnd() ? InnerHitResult::Perfect : InnerHitResult::Miss, now});
    return Reaction::Judged;
  }

  // Either the end is over by a check window, or the head was never hit within its own window.
  const bool ran_out = now >= note.end + kCheckWindow || (note.head.IsNone() && now >= note.ts + kGoodWindow);
  if (!ran_out && !(held && !touch.down)) return Reaction::None;
  SetResult(note, {note.head.IsNone() ? InnerHitResult::Miss : InnerHitResult::Perfect, now});
  return Reaction::Judged;
}

void LanePlay::SetHead(Note& note, HitResult result) {
  note.head = result;
  view_.NoteJudged(note, NoteStep::Head);
}

void LanePlay::SetResult(Note& note, HitResult result) {
  note.result = result;
  view_.NoteJudged(note, note.IsHold() ? NoteStep::End : NoteStep::Tap);
}

void LanePlay::EnterKey(GameDetailKeyType lane, KeyState next) {
  KeyState& key = touches_[int(lane)].key;
  // A refused change also skips the effect, so a press that goes on waiting for a note plays it
  // once.
  if (Refuses(key, next)) return;
  key = next;
  if (next == KeyState::TouchingValid || next == KeyState::TouchingSingleHit) view_.KeyEffect(lane);
}

}  // namespace game
