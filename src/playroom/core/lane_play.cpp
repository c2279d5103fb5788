#include "playroom/core/lane_play.h"

#include <algorithm>
#include <cmath>

namespace game {
namespace {

constexpr int kSpawnsPerFrame = 4;
constexpr double kTouchExpiry = 3000;

bool Refuses(KeyState current, KeyState next) {
  if (current == KeyState::TouchingLineHit && next == KeyState::TouchingValid) return true;
  return current == next && current != KeyState::Idle;
}

}  // namespace

LanePlay::LanePlay(Timeline& timeline, Recorder& recorder, PlayView& view, float speed)
    : timeline_(timeline),
      recorder_(recorder),
      view_(view),
      speed_(speed),
      lead_time_((kStartY - kKeyY) / speed_),
      // However fast the notes are, they stay until they are missed.
      recycle_delay_(std::max<double>(std::trunc((kKeyY - kEndY) / speed_), kGoodWindow + kFrameTime)) {
  visible_.reserve(timeline.notes.size());
}

void LanePlay::Frame(double now) {
  Spawn(now);
  Recycle(now);
  for (Note* note : visible_) note->y = NoteY(note->ts, now, speed_);
  for (Note* note : visible_) MissOrPlay(*note, now);
}

void LanePlay::Spawn(double now) {
  for (int taken = 0; taken < kSpawnsPerFrame && next_note_ < timeline_.notes.size(); ++taken) {
    Note& note = timeline_.notes[next_note_];
    if (note.ts > now + lead_time_) return;
    ++next_note_;
    visible_.push_back(&note);
    view_.NoteShown(note);
  }
}

void LanePlay::Recycle(double now) {
  for (size_t i = 0; i < visible_.size();) {
    Note& note = *visible_[i];
    if (now <= note.end + recycle_delay_ + (note.IsHold() ? 0 : kFrameTime)) {
      ++i;
      continue;
    }
    if (note.IsHold() ? note.head.IsNone() : note.result.IsNone()) Miss(note);
    visible_.erase(visible_.begin() + i);
    view_.NoteHidden(note);
    if (note.head.IsMiss()) recorder_.ViewModelNeedRecord(note, now);
  }
}

void LanePlay::MissOrPlay(Note& note, double now) {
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
  recorder_.ViewModelNeedRecord(note, now);
}

void LanePlay::Miss(Note& note) {
  if (note.IsHold()) SetHead(note, {InnerHitResult::Miss});
  else note.head = {InnerHitResult::Miss};
  SetResult(note, {InnerHitResult::Miss});
}

void LanePlay::Lanes(const std::array<bool, kLaneCount>& down, double now) {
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
      Judge(now);  // ends the hold that the lane was keeping
      touch.followed = false;
    }
  }
  recorder_.AddClickCount(presses);
  Judge(now);
}

void LanePlay::ReleaseAll(double now) {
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
    if (note->IsCPUCell() || !note->result.IsNone() || (touch.note && touch.note != note)) continue;
    const Reaction reaction = note->IsHold() ? JudgeHold(*note, touch, lane, now) : JudgeTap(*note, touch, lane, now);
    if (reaction == Reaction::None) continue;
    if (reaction == Reaction::TooLate) {
      touch.state = TouchState::Spent;
      break;
    }
    hit_tap = !note->IsHold();
    touch.state = hit_tap ? TouchState::Spent : reaction == Reaction::Holding ? TouchState::Holding : TouchState::Over;
    recorder_.ViewModelNeedRecord(*note, now);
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
      SetHead(note, {InnerHitResult::Perfect, now});
      return Reaction::Holding;
    }
    if (now > note.ts) return Reaction::TooLate;
  }

  const bool held = own && !note.head.IsNone();
  if (held && note.PassCheck(now)) {
    touch.note = &note;
    view_.NoteJudged(note, NoteStep::Check);
    if (touch.down && !note.AllCheckPointHasHitResult()) return Reaction::Holding;
    SetResult(note, {note.KeptUntilEnd() ? InnerHitResult::Perfect : InnerHitResult::Miss, now});
    return Reaction::Judged;
  }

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
  if (Refuses(key, next)) return;
  key = next;
  if (next == KeyState::TouchingValid || next == KeyState::TouchingSingleHit) view_.KeyEffect(lane);
}

}  // namespace game
