#pragma once

#include "playroom/core/lane_play.h"
#include "playroom/core/play_states.h"
#include "playroom/core/score_board.h"

namespace game {

struct SoloSetup {
  PlayType side = PlayType::Normal;
  int hp = 0;         // of the stage; a play starts with at least 1
  double length = 0;  // ms; 0 when it isn't known
  std::optional<ChallengeRules> challenge;
};

// The room of a single-player play, as the play sees it.
struct SoloRoom : PlayView, ScoreView, RoomFlow {
  // A judgement was counted. The stage plays it, except for the miss of an invalid note.
  virtual void NoteRecorded(const Note&) {}
  virtual void SongOver() {}  // once; the room ends the play
};

// The rules of one single-player play. The room hands in time and lanes, and ends the play when its HP or its song do.
class SoloPlay : private Recorder {
 public:
  SoloPlay(BeatmapModel chart, const SoloSetup&, SoloRoom&);

  void Frame(double now);  // also while paused, with the time standing still
  void Lanes(const std::array<bool, kLaneCount>& down, double now);
  void ReleaseAll(double now) { lanes_.ReleaseAll(now); }

  // As the play stands now. The room keeps the one of its end: when the music has stopped, its time is 0 again.
  ResultSummary Summary(double now) const { return score.GetResultSummary(Percent(now)); }
  double Percent(double now) const;  // of the song; goes on past 100
  const std::vector<Note*>& Visible() const { return lanes_.Visible(); }

  const float speed;  // of the notes, in units per ms
  Timeline timeline;
  ScoreBoard score;
  PlayStates states;

 private:
  void Count(Note&, double now) override;
  void CountClicks(int presses) override { score.AddClickCount(presses); }

  SoloRoom& room_;
  const double length_;
  bool song_over_ = false;
  LanePlay lanes_;
};

}  // namespace game
