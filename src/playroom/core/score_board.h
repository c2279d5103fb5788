#pragma once

#include <optional>

#include "models/result.h"
#include "playroom/core/timeline.h"

namespace game {

struct ScoreView {
  virtual ~ScoreView() = default;
  // A combo of 0 shows as a miss, whatever the result.
  virtual void ScoreChanged(int /*score*/, int /*combo*/, InnerHitResult, GameDetailKeyType, EffectNodeType) {}
  virtual void BloodChanged(int /*hp*/, int /*maximum*/) {}
};

// How a role challenge counts: a share of a fixed total for each combo step, and some notes hurt more or not at all.
struct ChallengeRules {
  int difficulty = 1;
  int miss_reduce_hp = 3;
};

// Score, combo and HP of one play.
class ScoreBoard {
 public:
  ScoreBoard(const Timeline&, int hp, const std::optional<ChallengeRules>&, ScoreView&);

  // Counts what is new about a judged note: a tap once, a hold once for its head and once for each check point.
  // False when everything was counted before.
  bool DealRecord(Note&, double now);

  void Increase(int amount);  // gives HP back, up to the maximum
  void AddClickCount(int presses) { clicks_ += presses; }

  int Score() const { return score_; }
  int Blood() const { return blood_; }
  int CurrentMaxBlood() const { return max_blood_; }

  ResultSummary GetResultSummary(double percent) const;  // of the song that was played

 private:
  void DealMissNode(const Note&, int hp_loss, double now);
  bool AddChallengeScore(InnerHitResult);
  void NotifyScoreChanged(const Note&, InnerHitResult);

  const Timeline& timeline_;
  const std::optional<ChallengeRules> challenge_;
  ScoreView& view_;
  int score_ = 0, combo_ = 0, max_combo_ = 0, clicks_ = 0;
  int blood_, max_blood_;
  double died_at_ = 0;         // the latest death; 0 before the first
  float challenge_unit_ = 0;   // points of a perfect step
  float challenge_score_ = 0;  // not rounded
};

}  // namespace game
