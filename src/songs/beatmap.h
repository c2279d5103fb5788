#pragma once
// The chart of a song: its notes and its stage events.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "models/stage.h"

namespace game {

// The four lanes, from left to right.
enum class GameDetailKeyType { First, Second, Third, Forth };
inline constexpr int kLaneCount = 4;

enum class InnerHitResult { None = 1, Miss, Good, Great, Perfect };  // None: not judged yet
inline bool IsValidScore(InnerHitResult result) { return result >= InnerHitResult::Good; }

enum class NoteActionFlag { Normal = 0, SwitchBF = 1, Fire = 2, Shield = 4 };

// Fire and shield notes are ordinary ones unless the running mode has them. The modes install their answers here.
struct NoteModes {
  std::function<bool()> WorldBossRpg = [] { return false; };
  std::function<bool()> ChallengeFireNotes = [] { return false; };
};
NoteModes& CurrentNoteModes();

// One note.
struct BeatmapActionModel {
  enum class ActionType { Hit = 0, Hold = 1 };

  int ts = 0;  // ms
  int at = 0;  // the "action_type" of the file
  int keyValue = 0;
  int hitType = 0;
  int duration = 0;  // ms
  NoteActionFlag actionFlag = NoteActionFlag::Normal;

  // Set by the Timeline of a play.
  int nodeID = 0;  // unique in a play
  float bpm = 96;
  bool isGenerateNode = false;  // made in mid-play; it scores nothing

  GameDetailKeyType GetKey() const { return GameDetailKeyType(keyValue >= 0 && keyValue <= 2 ? keyValue : 3); }
  ActionType GetActionType() const { return at == 2 ? ActionType::Hold : ActionType::Hit; }
  HitType GetHitType() const { return hitType == 1 || hitType == 2 ? HitType(hitType) : HitType::ALL; }
  bool IsFireNode() const;
  bool IsShieldNode() const;
  bool IsInvalidNode() const { return isGenerateNode || IsFireNode(); }
  void Json(platform::JsonFields& f);
};

// A change on the stage: characters, background, camera. An index of -1 changes nothing.
struct BeatmapAmbientModel {
  enum class BGMTimeLineType { NoAction = -1, Start = 0, End = 1 };
  enum class RoleAnimationType { NoAction = -1, Both, Left, Right, None, Middle, LeftMiddle, RightMiddle, All };

  int ts = 0;  // ms
  BGMTimeLineType CurrentBGMTimeLineType = BGMTimeLineType::NoAction;
  int BfIndex = -1, GfIndex = -1, BossIndex = -1, BackgroundIndex = -1;
  std::vector<int> OtherInts;                  // the extra characters
  std::optional<std::vector<int>> OtherTypes;  // and how they are animated
  int roleAnimationType = -1;
  int cameraTurnType = -1;
  int cameraMoveTime = 500;  // ms

  RoleAnimationType CurrentRoleAnimationType() const;
  void Json(platform::JsonFields& f);
};

struct BeatmapModel {
  std::vector<BeatmapActionModel> Actions;  // in the order of the file
  std::vector<BeatmapAmbientModel> Ambients;
  float Bpm = 0;
  float Speed = 0;    // units per ms; 0 when the chart gives none
  int TotalTime = 0;  // ms

  int BeatMs() const;  // of the count before a play; the same for all players of a room
  void Json(platform::JsonFields& f);
};

namespace StageJsonParser {
// An empty text gives an empty chart. Throws platform::JsonError for a malformed text, and for a chart that can't be
// played: without a tempo, or with a hold longer than the song.
BeatmapModel ParseFromJsonString(std::string_view text);
// The same for a chart inside another document.
BeatmapModel ParseFromJson(const platform::Json& chart);
}  // namespace StageJsonParser

}  // namespace game
