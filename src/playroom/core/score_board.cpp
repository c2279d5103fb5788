#include "playroom/core/score_board.h"

#include <algorithm>
#include <utility>

#include "playroom/core/hit.h"

namespace game {
namespace {

constexpr int kMissReduce = 1;
constexpr double kDeathGrace = 3000;  // ms in which a further miss refills the HP

}  // namespace

ScoreBoard::ScoreBoard(const Timeline& timeline, int hp, const std::optional<ChallengeRules>& challenge,
                       ScoreView& view)
    : timeline_(timeline), challenge_(challenge), view_(view), blood_(std::max(hp, 1)), max_blood_(blood_) {
  if (!challenge_) return;
  const int64_t steps = timeline.Steps(timeline.side, true);
  if (steps > 0) challenge_unit_ = float(challenge_->difficulty * 1000) / float(steps);
}

bool ScoreBoard::DealRecord(Note& note, double now) {
  const int results = note.ResultCount();
  if (results == 0) return false;
  if (note.IsCPUCell()) return std::exchange(note.counted_results, 1) == 0;

  // Results only grow in number, so the last number counted stands for all. A hold that was begun and then dropped is
  // one more step.
  const bool dropped = note.IsHold() && note.head.IsValidScore() && note.result.IsMiss();
  if (dropped ? note.counted_drop : note.counted_results >= results) return false;
  if (dropped) note.counted_drop = true;
  else note.counted_results = results;

  const InnerHitResult judgement = (note.IsHold() ? note.head : note.result).innerHitResult;
  if (note.action->isGenerateNode) {
    NotifyScoreChanged(note, judgement);
    return true;
  }
  if (challenge_ && note.action->IsFireNode()) {
    if (note.result.IsValidScore()) DealMissNode(note, challenge_->miss_reduce_hp, now);
    return true;
  }
  if (note.result.IsMiss()) {
    int loss = kMissReduce;
    if (challenge_ && note.action->actionFlag == NoteActionFlag::Shield) loss = challenge_->miss_reduce_hp;
    if (challenge_ && note.effectType == EffectNodeType::DPS) loss = 0;
    DealMissNode(note, loss, now);
    return true;
  }
  if (const int hits = note.ValidScoreResultTotalCount(); hits > note.counted_hits) {
    note.counted_hits = hits;
    max_combo_ = std::max(max_combo_, ++combo_);
    if (!AddChallengeScore(judgement)) score_ += HitScore(judgement);
    NotifyScoreChanged(note, judgement);
  }
  return true;
}

void ScoreBoard::DealMissNode(const Note& note, int hp_loss, double now) {
  combo_ = 0;
  blood_ = std::max(0, blood_ - hp_loss);
  if (died_at_ > 0 && now - died_at_ < kDeathGrace) blood_ = max_blood_;
  if (blood_ <= 0) died_at_ = now;
  AddChallengeScore(InnerHitResult::Miss);
  NotifyScoreChanged(note, note.result.innerHitResult);
  view_.BloodChanged(blood_, max_blood_);
}

bool ScoreBoard::AddChallengeScore(InnerHitResult result) {
  if (!challenge_) return false;
  challenge_score_ = std::max(challenge_score_ + ScoreShare(result) * challenge_unit_, 0.0f);
  score_ = int(challenge_score_);
  return true;
}

void ScoreBoard::NotifyScoreChanged(const Note& note, InnerHitResult result) {
  view_.ScoreChanged(score_, combo_, result, note.lane, note.effectType);
}

void ScoreBoard::Increase(int amount) {
  blood_ = std::min(blood_ + amount, max_blood_);
  view_.BloodChanged(blood_, max_blood_);
}

ResultSummary ScoreBoard::GetResultSummary(double percent) const {
  ResultSummary summary;
  for (const Note& note : timeline_.notes) {
    const bool counted = !note.IsCPUCell() && (note.counted_results > 0 || note.counted_drop);
    if (!counted || note.result.IsNone()) continue;
    summary.perfect += note.ValidScoreResultCount(InnerHitResult::Perfect);
    summary.great += note.ValidScoreResultCount(InnerHitResult::Great);
    summary.good += note.ValidScoreResultCount(InnerHitResult::Good);
    summary.miss += note.ValidScoreResultCount(InnerHitResult::Miss);
  }
  summary.blood = blood_;
  summary.score = score_;
  summary.maxCombo = max_combo_;
  summary.allCombo = summary.miss == 0;
  summary.nodeCount = timeline_.NodeCount;
  summary.maxScore = timeline_.SelfNodeCount * HitScore(InnerHitResult::Perfect);
  summary.progress = int(std::clamp(percent, 0.0, 110.0));
  summary.clickCount = clicks_;
  return summary;
}

}  // namespace game
