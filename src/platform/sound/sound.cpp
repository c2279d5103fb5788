/*
 * Mixes the clips of the sources into one stereo stream and answers where each source stands. An
 * AudioSource keeps its settings and hands orders to the one Mixer, which writes each as a Voice
 * on the output's timeline. Fill on the device's thread, or PlayIntoNothing on the main thread,
 * has Mix copy the voices, advance next_ and add up the samples. Both threads share voices_ and
 * next_ under a spin lock; mixed_ tells the main thread how far the samples are done, so that it
 * can drop clips.
 */
#include "platform/sound/sound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <limits>
#include <map>
#include <span>
#include <thread>

#include "platform/data/files.h"
#include "platform/sound/audio_clip.h"
#include "platform/sound/sound_device.h"

namespace platform {
namespace {

constexpr int kVoices = 64;
constexpr int64_t kFade = kSampleRate / 200;  // what begins or ends in the middle of a clip would click without it
constexpr int64_t kNever = std::numeric_limits<int64_t>::max();

// A clip that sounds, will sound, or has sounded. What it does at any sample of the output follows from these numbers
// alone, so the main thread knows it without asking the mixer.
struct Voice {
  const AudioSource* source = nullptr;  // none: stopped, it only fades out
  bool once = false, loop = false;
  const int16_t* samples = nullptr;
  int64_t length = 0;        // of the clip
  int64_t start = 0;         // the output's sample at which the clip begins
  int64_t from = 0, to = 0;  // the output's samples in which it can be heard
  float volume = 1, gain = 0;

  int64_t End() const { return loop ? to : std::min(to, start + length); }
};

struct Cue {
  int64_t start = kNever;  // the output's sample at which the clip begins; never: at once,
  int64_t skip = 0;        // so many samples after the clip's own start
  bool once = false;
  float volume = 1;
};

// 16 bits, stereo. Its sizes are filled in at the end.
class WavFile {
 public:
  // Write's array has this size, so no call may pass more; PlayIntoNothing keeps to it with 512
  // stereo frames at a time.
  static constexpr size_t kPart = 1024;  // samples written at once
  WavFile(const std::string& path) : path_(path), file_(std::fopen(path.c_str(), "wb"), std::fclose) {
    if (!file_) throw FileError("can't write " + path);
    WriteHeader();
  }
  void Write(std::span<const float> samples) {
    std::array<int16_t, kPart> numbers;
    std::transform(samples.begin(), samples.end(), numbers.begin(),
                   [](float sample) { return static_cast<int16_t>(std::lround(sample * 32767)); });
    std::fwrite(numbers.data(), sizeof(int16_t), samples.size(), file_.get());
    size_ += static_cast<uint32_t>(samples.size_bytes() / 2);
  }
  // The constructor's header held size 0, so without this call the file would claim to have no
  // samples. The position is left behind the header, so nothing may be written afterwards.
  void Finish() {
    std::rewind(file_.get());
    WriteHeader();
    if (std::fflush(file_.get()) != 0 || std::ferror(file_.get())) throw FileError("can't write " + path_);
  }

 private:
  void WriteHeader() {
    const uint32_t riff = 0x46464952, wave = 0x45564157, format = 0x20746d66, data = 0x61746164;
    // The first size counts what follows it: the 44 bytes of the header less 8, plus the samples.
    const uint32_t head[] = {riff,        size_ + 36,      wave,       format, 16,   0x00020001,
                             kSampleRate, kSampleRate * 4, 0x00100004, data,   size_};
    std::fwrite(head, sizeof head, 1, file_.get());
  }
  std::string path_;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
  uint32_t size_ = 0;
};

}  // namespace

class Mixer {
 public:
  // While a file is recorded, asking the time also mixes up to it. So no caller may hold the Lock:
  // Mix takes the same one and would wait for ever.
  double Time() {
    const double time = clock_.Read(MachineTime());
    if (file_) PlayIntoNothing(time);
    return time;
  }
  int64_t Heard() { return std::llround(Time() * kSampleRate); }

  // The source's own clip, if it plays.
  Voice* Playing(const AudioSource& source) {
    // Compares with what is heard, not with what is mixed, so a clip counts as playing until its
    // last sample has sounded.
    const int64_t heard = Heard();
    for (Voice& voice : voices_)
      if (voice.source == &source && !voice.once && voice.End() > heard) return &voice;
    return nullptr;
  }

  void Play(const AudioSource& source, const AudioClip& clip, const Cue& cue) {
    if (!clip) return;
    CatchUp();
    // Slots in clips_ and voices_ go together. The clip is stored before the voice, so its samples
    // are held when the device's thread first sees the voice.
    const auto free = std::find(clips_.begin(), clips_.end(), AudioClip());
    if (free == clips_.end()) return;  // nobody misses one more among so many
    *free = clip;
    Voice voice{&source, cue.once, source.loop_ && !cue.once, clip.Samples()->samples.data(), clip.Samples()->Frames()};
    voice.volume = cue.volume;
    voice.gain = Gain(voice);
    voice.to = kNever;
    const Lock lock(*this);
    // With next_ at 1480, a start at 1000 gives from 1480: the clip enters at its sample 480 and
    // is faded in. No start but a skip of 480 leads to the same numbers.
    voice.start = cue.start == kNever ? next_ - cue.skip : cue.start;
    voice.from = std::max(voice.start, next_);
    voices_[free - clips_.begin()] = voice;
  }

  void Stop(const AudioSource& source, bool with_once) {
    CatchUp();
    for (Voice& voice : voices_) {
      if (voice.source != &source || (voice.once && !with_once)) continue;
      const Lock lock(*this);
      voice.source = nullptr;
      // A voice that no buffer has reached is dropped with an end at 0. One that sounds fades in
      // the 240 samples from next_ on, since those before are mixed or being mixed.
      voice.to = voice.from >= next_ ? 0 : std::min(voice.to, next_ + kFade);
    }
  }

  void SetLoop(const AudioSource& source) {
    CatchUp();
    Voice* const voice = Playing(source);
    if (!voice) return;
    const Lock lock(*this);
    // Start moves by whole rounds, which keeps the place in the clip. With start 0, length 100 and
    // next_ 250 it becomes 200, so End() is 300 and not long past.
    if (voice->loop && next_ > voice->start)  // the present round is the last
      voice->start += (next_ - voice->start) / voice->length * voice->length;
    voice->loop = source.loop_;
  }

  void UpdateGains() {
    for (Voice& voice : voices_) {
      // A stopped voice keeps its last gain: its source may be gone, and Gain would read it.
      if (!voice.source) continue;
      const float gain = Gain(voice);
      const Lock lock(*this);
      voice.gain = gain;
    }
  }

  void Set(const std::string& parameter, float decibels) {
    parameters_[parameter] = decibels;
    UpdateGains();
  }
  float Get(const std::string& parameter) const {
    const auto found = parameters_.find(parameter);
    return found == parameters_.end() ? 0 : found->second;
  }

  bool Connect() {
    if (file_) return false;
    CatchUp();
    clock_.Follow(MachineTime());
    device_ = true;
    device_began_ = false;
    return true;
  }
  void Disconnect() {
    device_ = false;
    clock_.Leave();
  }

  void Fill(float* out, int frames) {
    const double now = MachineTime();
    if (!device_began_) {
      const Lock lock(*this);
      // What is filled now sounds one buffer later. With 1000 heard and 512 frames, next_ becomes
      // 1512 and before_ 1000; max keeps it from going back over samples already used.
      next_ = std::max(next_, clock_.Sample(now) + frames);
      before_ = next_ - frames;
      device_began_ = true;
    }
    clock_.Heard(before_, now);  // the buffer before this one begins to sound when this one is asked for
    before_ = next_;
    Mix(out, frames);
  }

  void Record(const std::string& path) {
    CatchUp();
    if (const auto finished = std::move(file_)) finished->Finish();
    if (path.empty()) return;
    // The device has to be gone before file_ is set: the main thread mixes from then on, and no
    // lock guards sounding_ and gains_.
    CloseSoundDevice();
    file_ = std::make_unique<WavFile>(path);
  }
  ~Mixer() {
    CloseSoundDevice();
    if (file_) Guarded([this] { Record(""); });
  }

 private:
  // Held for a few assignments only, so the device's thread may wait for it.
  struct Lock {
    explicit Lock(Mixer& mixer) : busy(mixer.busy_) {
      while (busy.test_and_set(std::memory_order_acquire)) std::this_thread::yield();
    }
    ~Lock() { busy.clear(std::memory_order_release); }
    std::atomic_flag& busy;
  };

  float Gain(const Voice& voice) const {
    const AudioSource& source = *voice.source;
    if (source.mute_) return 0;
    float decibels = 0;
    // For "SFX.PlayRoom" this adds "SFX.Volume" and "SFX.PlayRoom.Volume": -6 and -14 make -20
    // decibels, a factor of 0.1. No group leaves 0 decibels, and one part at -80 silences the
    // whole.
    for (size_t end = 0; end < source.group_.size();) {
      end = std::min(source.group_.find('.', end + 1), source.group_.size());
      const float own = Get(source.group_.substr(0, end) + ".Volume");
      if (own <= -80) return 0;
      decibels += own;
    }
    return source.volume_ * voice.volume * std::pow(10.0f, decibels / 20);
  }

  // Before the voices change.
  void CatchUp() {
    if (!device_) PlayIntoNothing(Time());
    // Once a voice has ended in what is mixed, no one reads its clip any more.
    for (int i = 0; i < kVoices; ++i)
      if (clips_[i] && voices_[i].End() <= mixed_.load(std::memory_order_acquire)) clips_[i] = {};
  }

  void PlayIntoNothing(double time) {
    const int64_t until = std::llround(time * kSampleRate);
    std::array<float, WavFile::kPart> samples;
    while (file_ && next_ < until) {
      const int frames = static_cast<int>(std::min<int64_t>(samples.size() / 2, until - next_));
      Mix(samples.data(), frames);
      file_->Write(std::span(samples).first(frames * 2));
    }
    // Without a file the samples are skipped, not mixed. After a device next_ may be ahead of the
    // clock, and then it stays there.
    mixed_ = next_ = std::max(next_, until);
  }

  void Mix(float* out, int frames) {
    int64_t first;
    {
      // Copy and step are one action to the main thread: a change is either in this buffer's copy
      // or made with next_ already past the buffer.
      const Lock lock(*this);
      sounding_ = voices_;
      first = next_;
      next_ += frames;
    }
    std::fill(out, out + frames * 2, 0.0f);
    for (int i = 0; i < kVoices; ++i) {
      const Voice& voice = sounding_[i];
      if (voice.End() <= first || voice.from >= first + frames) continue;
      if (voice.from >= first) gains_[i] = voice.gain;
      MixVoice(voice, gains_[i], out, first, frames);
      gains_[i] = voice.gain;
    }
    for (int i = 0; i < frames * 2; ++i) out[i] = std::clamp(out[i], -1.0f, 1.0f);
    // Released after the last read of the samples, so CatchUp can drop a clip on the main thread
    // once it sees this number.
    mixed_.store(first + frames, std::memory_order_release);
  }

  // The gain moves from the last buffer's to the voice's own.
  static void MixVoice(const Voice& voice, float gain, float* out, int64_t first, int frames) {
    const int64_t from = std::max(first, voice.from), to = std::min(first + frames, voice.End());
    const float step = (voice.gain - gain) / static_cast<float>(frames);
    int64_t at = (from - voice.start) % voice.length;
    for (int64_t n = from; n < to; ++n) {
      gain += step;
      float now = gain / 32768;
      if (voice.from > voice.start && n - voice.from < kFade) now *= static_cast<float>(n - voice.from) / kFade;
      // Until Stop sets it, to is kNever, so a clip that ends by itself isn't faded. A stopped one
      // is at half its strength 120 samples before to.
      if (voice.to - n < kFade) now *= static_cast<float>(voice.to - n) / kFade;
      out[(n - first) * 2] += now * voice.samples[at * 2];
      out[(n - first) * 2 + 1] += now * voice.samples[at * 2 + 1];
      if (++at == voice.length) at = 0;
    }
  }

  std::map<std::string, float> parameters_;
  std::unique_ptr<WavFile> file_;
  std::array<AudioClip, kVoices> clips_;  // keeps what the voices play
  bool device_ = false;
  AudioClock clock_;

  std::atomic_flag busy_;  // guards the next two
  std::array<Voice, kVoices> voices_;
  int64_t next_ = 0;  // the first sample that is not mixed yet
  std::atomic<int64_t> mixed_ = 0;

  // Of the thread that mixes.
  std::array<Voice, kVoices> sounding_;
  std::array<float, kVoices> gains_{};
  bool device_began_ = false;
  int64_t before_ = 0;
};

namespace {
Mixer& TheMixer() {
  static Mixer mixer;
  return mixer;
}
}  // namespace

double AudioTime() { return TheMixer().Time(); }
void SetMixer(const std::string& parameter, float decibels) { TheMixer().Set(parameter, decibels); }
float MixerValue(const std::string& parameter) { return TheMixer().Get(parameter); }
void RecordSound(const std::string& wav) { TheMixer().Record(wav); }

bool ConnectDevice() { return TheMixer().Connect(); }
void FillDevice(float* samples, int frames) { TheMixer().Fill(samples, frames); }
void DisconnectDevice() { TheMixer().Disconnect(); }

AudioSource::AudioSource() { TheMixer(); }  // which so outlives it

void AudioSource::SetClip(AudioClip clip) {
  if (clip == clip_) return;
  TheMixer().Stop(*this, false);
  clip_ = std::move(clip);
  position_ = 0;
}
void AudioSource::SetVolume(float volume) {
  volume_ = std::clamp(volume, 0.0f, 1.0f);
  TheMixer().UpdateGains();
}
void AudioSource::SetLoop(bool loop) {
  loop_ = loop;
  TheMixer().SetLoop(*this);
}
void AudioSource::SetMute(bool mute) {
  mute_ = mute;
  TheMixer().UpdateGains();
}
void AudioSource::SetGroup(std::string group) {
  group_ = std::move(group);
  TheMixer().UpdateGains();
}

void AudioSource::Play() {
  TheMixer().Stop(*this, false);
  position_ = 0;
  TheMixer().Play(*this, clip_, {});
}
void AudioSource::PlayAt(double time) {
  TheMixer().Stop(*this, false);
  position_ = 0;
  TheMixer().Play(*this, clip_, {.start = std::llround(time * kSampleRate)});
}
void AudioSource::Pause() {
  // Read before Stop, after which Position() falls back on position_. A start still to come gives
  // 0.
  position_ = std::llround(Position() * kSampleRate);
  TheMixer().Stop(*this, false);
}
void AudioSource::GoOn() {
  // Paused at 2 seconds, position_ is 96000 and becomes the skip. It is set to 0 so that
  // Position() tells 0 once the clip has ended.
  if (!Playing()) TheMixer().Play(*this, clip_, {.skip = std::exchange(position_, 0)});
}
void AudioSource::Stop() {
  TheMixer().Stop(*this, true);
  position_ = 0;
}
bool AudioSource::Playing() const { return TheMixer().Playing(*this) != nullptr; }

double AudioSource::Position() const {
  int64_t position = position_;
  if (const Voice* const voice = TheMixer().Playing(*this))
    position = (std::max(TheMixer().Heard(), voice->from) - voice->start) % voice->length;
  return static_cast<double>(position) / kSampleRate;
}
void AudioSource::SetPosition(double seconds) {
  const bool playing = Playing();
  TheMixer().Stop(*this, false);
  position_ = std::clamp<int64_t>(std::llround(seconds * kSampleRate), 0, clip_ ? clip_.Samples()->Frames() : 0);
  if (playing) GoOn();
}
void AudioSource::PlayOnce(const AudioClip& clip, float volume) {
  // Being once keeps this voice out of Playing(), so the source's loop, pause and position don't
  // touch it, but its volume, mute and group do.
  TheMixer().Play(*this, clip, {.once = true, .volume = volume});
}

}  // namespace platform
