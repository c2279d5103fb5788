#pragma once
// The music of a play, and the time by which its notes fall.

#include "platform/sound/sound.h"

namespace game {

struct PlayRoomConstants {
  static constexpr float PLAYER_PREHEAT_TIME = 1.0f;  // seconds between the first Play() and the music
};

class AudioPlayer {
 public:
  AudioPlayer(AudioClip music, float finish_duration);  // ms until the play is over

  void Play();  // goes on where Pause() left it
  void Pause();
  void Stop();                       // for good: the play time reads 0 from here on
  void Join(double ms);              // plays on from this play time; below 0 the music comes later
  int64_t PlayingTimestamp() const;  // ms; 0 before the music, and on past its end
  float Progress() const;            // 0 to 1

 private:
  double Time() const { return played_ + (playing_ ? AudioTime() - resumed_ : 0); }

  AudioSource source_;
  float finish_duration_;
  bool playing_ = false;
  double played_ = -PlayRoomConstants::PLAYER_PREHEAT_TIME;  // seconds, up to the last pause
  double resumed_ = 0;                                       // when it last went on, on the audio clock
};

// When a play is over, in ms: the stage's own length, else the chart's, else the music's; 0 and less is none.
float PlayFinishDuration(int64_t stage, int64_t chart, const AudioClip& music);

}  // namespace game
