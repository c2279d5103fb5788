/*
 * Plays a song and derives the play time from the audio clock, as the seconds gathered up to the
 * last pause plus those run since.
 */
#include "songs/audio_player.h"

#include <algorithm>
#include <cmath>

#include "foundation/sounds.h"

namespace game {
namespace {
constexpr float kLeastFinishDuration = 60;
}

AudioPlayer::AudioPlayer(AudioClip music, float finish_duration)
    : finish_duration_(finish_duration > 0 ? finish_duration : kLeastFinishDuration) {
  source_.SetClip(std::move(music));
  source_.SetGroup(GroupName(MixerGroupType::BGM));
}

void AudioPlayer::Play() {
  if (playing_ || !source_.Clip()) return;
  resumed_ = AudioTime();
  playing_ = true;
  source_.SetVolume(SoundManager::IsEnableForType(SettingItem::Voice) ? 1 : 0);
  // The start of the clip is put where it belongs on the audio clock: at first played_ is -1, so
  // at clock 20 the music is due at 21.
  source_.PlayAt(resumed_ - played_);
}

void AudioPlayer::Pause() {
  // Read before playing_ falls, since Time() adds the running stretch only while it is set.
  played_ = Time();
  playing_ = false;
  source_.Stop();
}

void AudioPlayer::Stop() {
  Pause();
  source_.SetClip({});
  played_ = 0;
}

void AudioPlayer::Join(double ms) {
  Pause();
  played_ = ms / 1000;
  Play();
}

int64_t AudioPlayer::PlayingTimestamp() const { return std::max<int64_t>(0, std::llround(Time() * 1000)); }

float AudioPlayer::Progress() const {
  return std::min(1.0f, static_cast<float>(PlayingTimestamp()) / finish_duration_);
}

float PlayFinishDuration(int64_t stage, int64_t chart, const AudioClip& music) {
  if (stage > 0) return static_cast<float>(stage);
  if (chart > 0) return static_cast<float>(chart);
  return music ? static_cast<float>(music.Length() * 1000) : kLeastFinishDuration;
}

}  // namespace game
