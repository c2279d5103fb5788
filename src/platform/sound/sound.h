#pragma once
// Sound: clips, the sources that play them, the mixer and the audio clock. Main thread only, but for the reading of clips.
//
//   AudioSource music;
//   music.SetClip(co_await LoadAudio("file:///songs/night.mp3"));
//   music.SetGroup("BGM");
//   music.PlayAt(AudioTime() + 1);

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "platform/run/task.h"

namespace platform {

// Seconds that advance with what is heard. Never falls, smooth between the device's buffers, cheap to read.
double AudioTime();

struct AudioError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A sound in memory, decoded whole. Copies share it.
class AudioClip {
 public:
  AudioClip() = default;                                      // none
  AudioClip(std::string name, std::string_view bytes);        // an MP3 or WAV file; throws AudioError
  AudioClip(std::string name, std::vector<int16_t> samples);  // left and right by turns, at the output's rate
  explicit operator bool() const { return data_ != nullptr; }
  bool operator==(const AudioClip&) const = default;
  const std::string& Name() const;
  double Length() const;  // seconds, without the silence that MP3 encoders add

  struct Data;
  const Data* Samples() const { return data_.get(); }

 private:
  std::shared_ptr<const Data> data_;
};

AudioClip ReadAudio(const std::string& path);  // from any thread; throws AudioError or FileError
Task<AudioClip> LoadAudio(std::string path);   // on a worker thread; takes "file://" addresses too

// Plays one clip, and others once over it. Its sound ends with it.
class AudioSource {
 public:
  AudioSource();
  AudioSource(const AudioSource&) = delete;
  ~AudioSource() { Stop(); }

  void SetClip(AudioClip clip);  // stops the one before
  const AudioClip& Clip() const { return clip_; }
  void SetVolume(float volume);  // 0 to 1
  float Volume() const { return volume_; }
  void SetLoop(bool loop);
  bool Loop() const { return loop_; }
  void SetMute(bool mute);
  void SetGroup(std::string group);  // of the mixer; none: straight to the output

  void Play();               // from the start
  void PlayAt(double time);  // the clip's start is heard at this audio time; when that has passed, joins in the middle
  void Pause();
  void GoOn();              // from Position(), if it doesn't play
  void Stop();              // rewinds; ends a start to come and the clips played once
  bool Playing() const;     // up to the clip's end; also before a start to come
  double Position() const;  // seconds, as heard
  void SetPosition(double seconds);
  void PlayOnce(const AudioClip& clip, float volume = 1);

 private:
  friend class Mixer;
  AudioClip clip_;
  std::string group_;
  float volume_ = 1;
  bool loop_ = false, mute_ = false;
  int64_t position_ = 0;  // in samples, while it doesn't play
};

// The mixer's groups lie inside each other as their names tell: "SFX.PlayRoom" is part of "SFX". Each has a parameter
// in decibels, "SFX.PlayRoom.Volume": 0 changes nothing, -80 is silence.
void SetMixer(const std::string& parameter, float decibels);
float MixerValue(const std::string& parameter);

// Without a device all of this works as well: nothing is heard, and the audio clock runs on the machine's.
bool OpenSoundDevice();  // false: there is none, or sound is recorded
void CloseSoundDevice();
void SetSoundBuffer(int frames);           // more where sound crackles; less sounds sooner
void RecordSound(const std::string& wav);  // what would be heard goes into this file instead; "" ends it

}  // namespace platform
