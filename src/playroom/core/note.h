#pragma once
// A note of a running play, and the times and places that decide about it. Times are ms of music time.

#include <cstdint>
#include <vector>

#include "songs/beatmap.h"

namespace game {

// Half-widths of the windows around a note's time; both edges belong to them.
inline constexpr double kPerfectWindow = 75, kGreatWindow = 100, kGoodWindow = 150;
inline constexpr double kCheckWindow = 60;  // around a check point of a hold, and the grace after its end
inline constexpr double kFrameTime = 16;

InnerHitResult JudgeOffset(double ms);  // of a tap; None outside every window
int HitScore(InnerHitResult result);

struct HitResult {
  InnerHitResult innerHitResult = InnerHitResult::None;
  double timestamp = 0;  // 0 for a result that no touch gave

  bool IsNone() const { return innerHitResult == InnerHitResult::None; }
  bool IsMiss() const { return innerHitResult == InnerHitResult::Miss; }
  bool IsValidScore() const { return game::IsValidScore(innerHitResult); }
};

// The CPU kinds are played by the rival or the computer.
enum class CellType { SingleHit, SingleHold, CPUSingleHit, CPUSingleHold };
CellType GenCellType(const BeatmapActionModel& action, PlayType side);
HitType NotesOf(PlayType side);  // those that are its own; ALL: every note is
PlayType Opposite(PlayType side);

enum class EffectNodeType { Normal, MidKill, Enlarge, HugeKill, DPS, ZuvDefense, VavizAttack, Cheese };

struct Note {
  Note(BeatmapActionModel& action, PlayType side);

  BeatmapActionModel* action;
  int id;
  int64_t ts, end;  // a tap ends at its time
  GameDetailKeyType lane;
  CellType kind;
  EffectNodeType effectType = EffectNodeType::Normal;
  bool DualPressure = false;  // another tap has the same time
  bool coin = false;          // it brings one, and looks like it
  BeatmapAmbientModel::RoleAnimationType RoleAnimationType = BeatmapAmbientModel::RoleAnimationType::None;
  const std::vector<int>* OtherTypes = nullptr;  // null for none

  // A tap has one judgement, and both hold it. A hold's result says whether it was kept to its end.
  HitResult head, result;

  float y = 0;          // where it is on its lane
  bool hidden = false;  // to the player

  // The check points of a hold, numbered from 1. Time only goes on, so they are judged in order, some left out.
  int check_count = 0, check_interval = 0;
  int checks_passed = 0, next_check = 1;
  bool third_last_passed = false;

  // The steps that were counted, see ScoreBoard.
  int counted_results = 0, counted_hits = 0;
  bool counted_drop = false;

  bool IsHold() const { return kind == CellType::SingleHold || kind == CellType::CPUSingleHold; }
  bool IsCPUCell() const { return kind >= CellType::CPUSingleHit; }
  bool AllCheckPointHasHitResult() const { return IsHold() ? checks_passed == check_count : !result.IsNone(); }

  int64_t CheckTime(int check) const;
  bool PassCheck(double now);  // passes the first open check point that is in reach
  bool KeptUntilEnd() const { return check_count < 3 || third_last_passed; }

  int CheckPointCount() const;  // combo steps that the note is worth
  int ResultCount() const;
  int ValidScoreResultTotalCount() const;
  int ValidScoreResultCount(InnerHitResult of) const;
};

// Places on a lane: x by lane, y grows upwards. A note appears at the top, and is at the keys at its time.
inline constexpr float kLaneX[kLaneCount] = {-302, -100, 100, 302};
inline constexpr float kStartY = 1050, kKeyY = -373, kEndY = -1100;
float NoteY(double ts, double now, float speed);

}  // namespace game
