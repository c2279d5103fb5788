/*
 * Turns the JSON of a chart into its model and turns away charts that can't be played. The fields
 * are filled through the Json methods first, then the tempo and the holds are checked. What a
 * note's flag means is not settled while parsing: the installed modes are asked at the time of the
 * question.
 */
#include "songs/beatmap.h"

#include <algorithm>
#include <cmath>

namespace game {
using platform::JsonError;
using platform::JsonFields;

NoteModes& CurrentNoteModes() {
  // Built at the first call, so a mode may install its answers even during static initialisation.
  static NoteModes modes;
  return modes;
}

namespace {

bool FlagsMeanSomething() {
  const NoteModes& modes = CurrentNoteModes();
  return modes.WorldBossRpg() || modes.ChallengeFireNotes();
}

// The longest hold of a chart that doesn't say how long its song is.
constexpr int kLongestSong = 3'600'000;

void RefuseUnplayable(const BeatmapModel& chart) {
  // NaN is not <= 0, so the second test alone would let it through.
  if (!std::isfinite(chart.Bpm) || chart.Bpm <= 0) throw JsonError("the chart has no usable tempo");
  // A chart with a total time of 90000 refuses a hold of 90001 ms; one without it allows holds of
  // up to an hour.
  const int song = chart.TotalTime > 0 ? chart.TotalTime : kLongestSong;
  for (const BeatmapActionModel& note : chart.Actions) {
    if (note.GetActionType() != BeatmapActionModel::ActionType::Hold) continue;
    if (note.duration < 0 || note.duration > song) {
      throw JsonError("the hold at " + std::to_string(note.ts) + " ms lasts " + std::to_string(note.duration) + " ms");
    }
  }
}

}  // namespace

bool BeatmapActionModel::IsFireNode() const { return actionFlag == NoteActionFlag::Fire && FlagsMeanSomething(); }
bool BeatmapActionModel::IsShieldNode() const { return actionFlag == NoteActionFlag::Shield && FlagsMeanSomething(); }

void BeatmapActionModel::Json(JsonFields& f) {
  f.Vital("ts", ts);
  f.Vital("action_type", at);
  f.Vital("key", keyValue);
  f.Vital("hit_type", hitType);
  f.Vital("duration", duration);
  f.Vital("action_flag", actionFlag);
}

BeatmapAmbientModel::RoleAnimationType BeatmapAmbientModel::CurrentRoleAnimationType() const {
  // Checked before the cast, as the file may hold a number outside the enum: 7 is All, 8 becomes
  // NoAction.
  return roleAnimationType >= 0 && roleAnimationType <= 7 ? RoleAnimationType(roleAnimationType)
                                                          : RoleAnimationType::NoAction;
}

void BeatmapAmbientModel::Json(JsonFields& f) {
  f("ts", ts);
  f("bgm_time_line_type", CurrentBGMTimeLineType);
  f("bf_index", BfIndex);
  f("gf_index", GfIndex);
  f("boss_index", BossIndex);
  f("background_index", BackgroundIndex);
  f("other_ints", OtherInts);
  f("other_type", OtherTypes);
  f("role_animation_type", roleAnimationType);
  f("camera_turn_type", cameraTurnType);
  f("camera_move_time", cameraMoveTime);
}

int BeatmapModel::BeatMs() const {
  // At 120 bpm a beat is 500 ms. The cap of 60 s keeps a tiny tempo from overflowing the int.
  return Bpm > 0 ? static_cast<int>(std::min(60.0f / Bpm, 60.0f) * 1000.0f) : 0;  // in single precision, as all have it
}

void BeatmapModel::Json(JsonFields& f) {
  f.Vital("actions", Actions);
  f("ambients", Ambients);
  f.Vital("bpm", Bpm);
  f.Vital("speed", Speed);
  f.Vital("total_time", TotalTime);
}

namespace StageJsonParser {

BeatmapModel ParseFromJson(const platform::Json& text) {
  auto chart = platform::FromJson<BeatmapModel>(text);
  RefuseUnplayable(chart);
  return chart;
}

BeatmapModel ParseFromJsonString(std::string_view text) {
  // An empty text skips the check, which would refuse the empty chart for its tempo of 0.
  return text.empty() ? BeatmapModel() : ParseFromJson(platform::Json::Parse(text));
}

}  // namespace StageJsonParser
}  // namespace game
