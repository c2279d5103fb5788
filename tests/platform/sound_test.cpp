#include "platform/sound/sound.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <thread>

#include "platform/data/files.h"
#include "platform/sound/audio_clip.h"
#include "platform/sound/sound_device.h"
#include "tests/platform/simulated_device.h"
#include "tests/platform/test_clip.h"

using namespace platform;

namespace {

constexpr int kBuffer = 480;
std::atomic<double> machine = 0;

class Sound : public testing::Test {
 protected:
  void SetUp() override {
    machine += 1;  // what the test before has stopped has faded out
    SetMachineClock([] { return machine.load(); });
    SetMixer("SFX.Volume", 0);
  }
  void TearDown() override {
    DisconnectDevice();
    SetMachineClock(nullptr);
  }

  // The left side of what the device asks for next, as 16-bit numbers. It asks for a buffer when the one before begins.
  static std::vector<int> Hear(int buffers) {
    std::vector<int> left;
    for (int i = 0; i < buffers; ++i) {
      std::array<float, 2 * kBuffer> samples;
      FillDevice(samples.data(), kBuffer);
      machine += static_cast<double>(kBuffer) / kSampleRate;
      for (int n = 0; n < kBuffer; ++n) left.push_back(static_cast<int>(std::lround(samples[n * 2] * 32768)));
    }
    return left;
  }
  void Connect() {
    ConnectDevice();
    Hear(2);
  }
};

TEST_F(Sound, StartsAtTheExactSampleAndEndsWithTheClip) {
  Connect();  // from here on the next buffer asked for is one buffer ahead of what is heard
  AudioSource source;
  source.SetClip(Ramp(300));
  source.PlayAt(AudioTime() + 1000.0 / kSampleRate);
  auto mixed = Hear(2);
  const int start = 1000 - kBuffer;
  EXPECT_EQ(mixed[start - 1], 0);
  EXPECT_EQ(mixed[start], 1000);
  EXPECT_EQ(mixed[start + 299], 1299);
  EXPECT_EQ(mixed[start + 300], 0);
  EXPECT_TRUE(source.Playing());  // it is mixed, but not heard to its end
  Hear(1);
  EXPECT_FALSE(source.Playing());

  source.SetClip(Ramp(20000));
  source.PlayAt(AudioTime() - 10000.0 / kSampleRate);  // joins in the middle, in step
  EXPECT_EQ(Hear(1)[400], 1000 + 10000 + kBuffer + 400);

  source.PlayAt(AudioTime() + 0.1);
  source.Stop();
  Hear(1);
  EXPECT_EQ(Hear(20), std::vector<int>(20 * kBuffer));
  EXPECT_FALSE(source.Playing());
}

TEST_F(Sound, MixesVolumesAndGroups) {
  Connect();
  AudioSource source, other;
  source.SetClip(Ramp(20000, 8000));
  source.SetGroup("SFX.PlayRoom.MidEffect");
  source.SetLoop(true);
  source.Play();
  const auto level = [&] {  // what one sample of the clip is multiplied by, once volumes have settled
    Hear(1);
    const double position = source.Position() * kSampleRate;
    return Hear(1)[0] / (8000 + position + kBuffer);
  };
  const struct {
    float volume, inner, outer;
    bool mute;
    double level;
  } cases[] = {{1, 0, 0, false, 1},   {0.5, 0, 0, false, 0.5}, {1, -20, 0, false, 0.1}, {1, -20, -20, false, 0.01},
               {1, 0, -80, false, 0}, {1, 0, 0, true, 0},      {0, 0, 0, false, 0},     {1, 0, 0, false, 1}};
  for (const auto& c : cases) {
    source.SetVolume(c.volume);
    source.SetMute(c.mute);
    SetMixer("SFX.PlayRoom.MidEffect.Volume", c.inner);
    SetMixer("SFX.Volume", c.outer);
    EXPECT_NEAR(level(), c.level, 0.002) << c.volume << " " << c.inner << " " << c.outer;
  }

  source.Stop();
  Hear(1);
  const auto click = Ramp(kBuffer, 4000);
  source.PlayOnce(click);
  source.PlayOnce(click, 0.5);
  other.PlayOnce(click);
  EXPECT_EQ(Hear(1)[100], 4100 * 5 / 2);
  source.PlayOnce(click);
  source.Stop();
  EXPECT_EQ(Hear(1)[100], 0);
}

TEST_F(Sound, SourcesAndClipsMayEndWhileTheDeviceMixesThem) {
  Connect();
  std::jthread device([](std::stop_token stop) {
    while (!stop.stop_requested()) Hear(1);
  });
  for (int i = 0; i < 500; ++i) {
    AudioSource source;
    source.SetClip(Ramp(2000));
    source.SetLoop(i % 2);
    source.Play();
    source.PlayOnce(Ramp(500));
    std::this_thread::yield();
  }
}

TEST_F(Sound, PausesAndSeeksWithoutADevice) {
  AudioSource source;
  source.SetClip(Ramp(kSampleRate * 5 / 2));
  const struct {
    const char* what;
    double wait;
    std::function<void()> then;
    bool playing;
    double position;
  } steps[] = {
      {"starts in a second", 0, [&] { source.PlayAt(AudioTime() + 1); }, true, 0},
      {"still silent", 0.9, [] {}, true, 0},
      {"plays", 0.6, [] {}, true, 0.5},
      {"pauses", 0, [&] { source.Pause(); }, false, 0.5},
      {"stands still", 5, [&] { source.GoOn(); }, true, 0.5},
      {"goes on", 0.5, [&] { source.SetPosition(2); }, true, 2},
      {"ends", 0.6, [] {}, false, 0},
      {"loops", 0,
       [&] {
         source.SetLoop(true);
         source.Play();
       },
       true, 0},
      {"second round", 3, [&] { source.SetLoop(false); }, true, 0.5},
      {"ends again", 2.1, [&] { source.SetPosition(1); }, false, 1},
      {"goes on there", 0, [&] { source.GoOn(); }, true, 1},
      {"rewinds", 0.1, [&] { source.Stop(); }, false, 0},
  };
  for (const auto& step : steps) {
    machine += step.wait;
    step.then();
    EXPECT_EQ(source.Playing(), step.playing) << step.what;
    EXPECT_NEAR(source.Position(), step.position, 1e-4) << step.what;
  }
}

TEST_F(Sound, ReadsMp3WithoutTheEncodersSilence) {
  // A tone between two silences must keep its place and its length.
  const std::string file = TemporaryDirectory() + "/sound_test";
  MakeDirectory(TemporaryDirectory());
  for (const int rate : {48000, 44100}) {
    RecordSound(file + ".wav");
    AudioSource source;
    source.SetClip(Ramp(kSampleRate / 10, 10000));
    source.PlayAt(AudioTime() + 0.25);
    machine += 0.5;
    RecordSound("");
    EXPECT_EQ(ReadAudio(file + ".wav").Length(), 0.5);
    const std::string encode = "lame --quiet --resample " + std::to_string(rate) + " " + file + ".wav " + file + ".mp3";
    ASSERT_EQ(std::system(encode.c_str()), 0);
    const AudioClip clip = ReadAudio(file + ".mp3");
    EXPECT_NEAR(clip.Length(), 0.5, 1e-4);
    EXPECT_EQ(clip.Name(), "sound_test.mp3");
    const auto& samples = clip.Samples()->samples;
    const auto loud = [](int16_t sample) { return std::abs(sample) > 5000; };
    const auto first = std::find_if(samples.begin(), samples.end(), loud) - samples.begin();
    const auto last = samples.rend() - std::find_if(samples.rbegin(), samples.rend(), loud);
    EXPECT_NEAR(first / 2, kSampleRate * 0.25, 10) << rate;
    EXPECT_NEAR(last / 2, kSampleRate * 0.35, 10) << rate;
  }
  WriteFile(file + ".mp3", "no music at all");
  EXPECT_THROW(ReadAudio(file + ".mp3"), AudioError);
  EXPECT_THROW(AudioClip("cut", std::string("RIFF\0\0\0\0WAVEfmt ", 16)), AudioError);
  EXPECT_THROW(Ramp(1, 0, 192000), AudioError);  // less than one sample is left of it
  for (const char* ending : {".wav", ".mp3"}) DeleteFile(file + ending);
}

TEST(AudioClock, FollowsWhatIsHeardAndNeverFalls) {
  for (const SimulatedDevice& device : kSimulatedDevices) {
    const ClockErrors errors = Simulate(device, 60);
    EXPECT_EQ(errors.falls, 0) << device.name;
    EXPECT_LT(errors.worst_ms, 2) << device.name;
  }
}

TEST(AudioClock, ComesBackAfterTheDeviceStood) {
  SimulatedDevice device = kSimulatedDevices[1];
  device.stands_at = 10;
  const ClockErrors errors = Simulate(device, 20);
  EXPECT_EQ(errors.falls, 0);
  EXPECT_LT(errors.last_ms, 2);
}

}  // namespace
