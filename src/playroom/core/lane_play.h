#pragma once

#include <array>
#include <vector>

#include "playroom/core/hit.h"
#include "playroom/core/timeline.h"

namespace game {

constexpr double kAfterSong = 1500;    // ms that a play goes on after its song
constexpr double kUnknownLength = 60;  // ms

// What a lane's key is doing.
enum class KeyState { New, Idle, TouchingInvalid, TouchingLineHit, TouchingSingleHit, TouchingValid };

enum class NoteStep { Tap, Head, Check, End };  // the last three are those of a hold

// Shows the notes. Called in the middle of a frame.
struct PlayView {
  virtual ~PlayView() = default;
  virtual void NoteShown(Note&) {}
  virtual void NoteJudged(const Note&, NoteStep) {}
  virtual void KeyEffect(GameDetailKeyType) {}  // the lane's click effect plays
};

// Counts the judgements. Told at once, since a miss can end the play in the middle of a frame.
struct Recorder {
  virtual ~Recorder() = default;
  virtual void Count(Note&, double now) = 0;  // whatever is new about it
  virtual void CountClicks(int presses) = 0;
};

// Judges the notes of a play against the lanes. Every play room owns one, and differs in what it does with a
// judgement. It reads no clock: time is handed in, in ms of music time, and only goes on.
class LanePlay {
 public:
  enum class Rival { Computer, Somebody };  // whoever plays the other side's notes: the second tells it by Play()
  LanePlay(Timeline&, Recorder&, PlayView&, float speed, Rival rival = Rival::Computer);  // units per ms, of the notes

  void Frame(double now);                                            // shows, moves, misses and hides notes
  void Judge(double now);                                            // judges the pressed lanes; after each frame
  void Lanes(const std::array<bool, kLaneCount>& down, double now);  // a touch report; judges at once
  void ReleaseAll(double now);   // the app was paused: forgets the pressed lanes until they are pressed again
  const Note* Play(const Hit&);  // a rival's hit, which only shows; null: its note is not on the lanes

  const std::vector<Note*>& Visible() const { return visible_; }  // in time order

 private:
  enum class TouchState { Over, Virgin, Holding, Spent };
  enum class Reaction { None, Holding, Judged, TooLate };

  // The latest touch of a lane. It judges one note and leaves all others alone.
  struct Touch {
    bool down = false;
    bool followed = false;  // from the press until the release has been judged
    TouchState state = TouchState::Over;
    double began = 0;
    Note* note = nullptr;
    KeyState key = KeyState::New;
  };

  void CatchUp(double now);
  void See(double now);
  void Spawn(double now);
  void Show(Note&);
  void Recycle(double now);
  bool HasLeft(const Note&, double now) const;
  void Leave(Note&, double now);
  void MissOrPlay(Note&, double now);
  void Await(Note&, double now);
  void Miss(Note&);

  void JudgeLane(GameDetailKeyType lane, double now);
  Reaction JudgeTap(Note&, Touch&, GameDetailKeyType lane, double now);
  Reaction JudgeHold(Note&, Touch&, GameDetailKeyType lane, double now);
  void SetHead(Note&, HitResult);
  void SetResult(Note&, HitResult);
  void EnterKey(GameDetailKeyType lane, KeyState);

  Timeline& timeline_;
  Recorder& recorder_;
  PlayView& view_;
  const float speed_;
  const Rival rival_;
  const double lead_time_;      // a note appears this long before its time
  const double recycle_delay_;  // and is hidden this long after its end
  double seen_ = 0;             // the latest time that notes were moved to
  size_t next_note_ = 0, next_added_ = 0;
  std::vector<Note*> visible_;
  std::array<Touch, kLaneCount> touches_;
};

}  // namespace game
