#include "playroom/core/note.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace game {

InnerHitResult JudgeOffset(double ms) {
  const double off = std::abs(ms);
  if (off <= kPerfectWindow) return InnerHitResult::Perfect;
  if (off <= kGreatWindow) return InnerHitResult::Great;
  if (off <= kGoodWindow) return InnerHitResult::Good;
  return InnerHitResult::None;
}

int HitScore(InnerHitResult result) { return IsValidScore(result) ? int(result) - int(InnerHitResult::Good) + 1 : 0; }

HitType NotesOf(PlayType side) {
  if (side == PlayType::Bf) return HitType::BF;
  return side == PlayType::Boss ? HitType::BOSS : HitType::ALL;
}

PlayType Opposite(PlayType side) { return side == PlayType::Boss ? PlayType::Bf : PlayType::Boss; }

CellType GenCellType(const BeatmapActionModel& action, PlayType side) {
  const HitType hit = action.GetHitType(), own = NotesOf(side);
  const bool rival = own != HitType::ALL && hit != HitType::ALL && hit != own;
  if (action.GetActionType() == BeatmapActionModel::ActionType::Hold)
    return rival ? CellType::CPUSingleHold : CellType::SingleHold;
  return rival ? CellType::CPUSingleHit : CellType::SingleHit;
}

Note::Note(BeatmapActionModel& action, PlayType side)
    : action(&action),
      id(action.nodeID),
      ts(action.ts),
      end(ts),
      lane(action.GetKey()),
      kind(GenCellType(action, side)) {
  if (!IsHold()) return;
  end += action.duration;
  // A quarter of a beat.
  const double interval = std::clamp(60000 / double(action.bpm) * 0.25, 1.0, double(std::numeric_limits<int>::max()));
  check_interval = int(interval);
  check_count = std::max(action.duration / check_interval, 1);
}

int64_t Note::CheckTime(int check) const {
  if (check_count == 1) return std::max(end - int64_t(kFrameTime), ts);
  return ts + int64_t(check_interval) * check;
}

bool Note::PassCheck(double now) {
  while (next_check <= check_count && CheckTime(next_check) + kCheckWindow < now) ++next_check;
  if (next_check > check_count || CheckTime(next_check) - kCheckWindow > now) return false;
  third_last_passed |= next_check == check_count - 2;
  ++next_check;
  ++checks_passed;
  return true;
}

int Note::CheckPointCount() const {
  if (IsHold()) return check_count + 1;
  return action->IsInvalidNode() ? 0 : 1;
}

int Note::ResultCount() const { return IsHold() ? !head.IsNone() + checks_passed : !result.IsNone(); }

int Note::ValidScoreResultTotalCount() const {
  return IsHold() ? head.IsValidScore() + checks_passed : result.IsValidScore();
}

int Note::ValidScoreResultCount(InnerHitResult of) const {
  if (IsHold() && of == InnerHitResult::Perfect) return ValidScoreResultTotalCount();
  if (IsHold() && of != InnerHitResult::Miss) return 0;
  return result.innerHitResult == of;
}

float NoteY(double ts, double now, float speed) { return std::min(kStartY, kKeyY - speed * float(now - ts)); }

}  // namespace game
