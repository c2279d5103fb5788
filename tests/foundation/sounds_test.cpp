#include "foundation/sounds.h"

#include <gtest/gtest.h>

#include <thread>

#include "foundation/preferences.h"
#include "platform/data/files.h"
#include "platform/data/preferences.h"

using namespace game;

namespace {

double machine = 0;

class Sounds : public testing::Test {
 protected:
  void SetUp() override {
    PlayerPrefsSaveManager::DeleteAll();
    SetMachineClock([] { return machine; });
    MakeDirectory(folder_);
    RecordSound(folder_ + "/SE_Tap.wav");
    machine += 1;
    RecordSound("");
  }
  void TearDown() override {
    SoundManager::DestroyImmediate();
    SEPlayer::DestroyImmediate();
    FreeTheDead();
    SetMachineClock(nullptr);
    DeleteDirectory(folder_);
  }
  // Frames until it holds; without a condition some, for what must not happen.
  static void Load(const std::function<bool()>& loaded = {}) {
    for (int i = 0; loaded ? !loaded() && i < 30000 : i < 100; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      AdvanceTime(0.016);
      RunPosted();
      RunWaits();
      FreeTheDead();
    }
    EXPECT_TRUE(!loaded || loaded());
  }
  const std::string folder_ = PersistentDirectory() + "/sounds_test";
};

TEST_F(Sounds, ASettingIsOnUntilItIsSwitchedOff) {
  EXPECT_TRUE(SoundManager::IsEnableForType(SettingItem::Effect));
  EXPECT_TRUE(SoundManager::IsEnableForType(SettingItem::Effect));  // the question has not answered itself
  for (const int value : {0, 1, 2}) {
    PlayerPrefsSaveManager::SetInt("effect", value);
    EXPECT_EQ(SoundManager::IsEnableForType(SettingItem::Effect), value == 1);
  }
  PlayerPrefsSaveManager::SetInt("voice", 1);
  SoundManager::SetMixerBySettings();
  EXPECT_EQ(MixerValue("BGM.Volume"), 0);
  EXPECT_EQ(MixerValue("SFX.Volume"), -80);
}

TEST_F(Sounds, TheMenuLoopsTheLastSong) {
  auto& sounds = SoundManager::Instance();
  MoveFile(folder_ + "/SE_Tap.wav", PersistentDirectory() + "/sounds_test_song");
  SoundManager::SaveLatestSong("file:///elsewhere/sounds_test_song", 120);
  SoundManager::SaveLatestSong("", 0);
  EXPECT_EQ(PlayerPrefsSaveManager::GetString("latest"), "sounds_test_song");
  PlayerPrefsSaveManager::SetInt("voice", 0);
  sounds.PlayBGM();
  Load();
  EXPECT_FALSE(sounds.audioBGM.Playing());

  PlayerPrefsSaveManager::SetInt("voice", 1);
  sounds.PlayBGM();
  sounds.StopBGM();  // while it loads
  Load();
  EXPECT_FALSE(sounds.audioBGM.Playing());
  sounds.PlayBGM();
  Load([&] { return sounds.audioBGM.Playing(); });
  machine += 2.5;
  EXPECT_TRUE(sounds.audioBGM.Playing());

  sounds.advBGMPath = PersistentDirectory() + "/sounds_test_song";
  sounds.PlayAdvBGM();
  sounds.PauseAdvBGM();  // while it loads
  Load();
  EXPECT_FALSE(sounds.advAudioBGM.Playing());
  sounds.PlayAdvBGM();
  Load([&] { return sounds.advAudioBGM.Playing(); });
  EXPECT_FALSE(sounds.audioBGM.Playing());
  sounds.PlayBGM();
  EXPECT_TRUE(sounds.audioBGM.Playing());
  EXPECT_FALSE(sounds.advAudioBGM.Playing());
  sounds.StopBGM();
  sounds.PlayBGM();
  sounds.PlayAdvBGM();  // while it loads
  Load();
  EXPECT_FALSE(sounds.audioBGM.Playing());

  Scope one = sounds.AcquireMuteSection(), two = sounds.AcquireMuteSection();
  one.Close();
  one.Close();
  EXPECT_EQ(sounds.audioBGM.Volume(), 0);
  SoundManager::DestroyImmediate();  // the scope outlives it
  DeleteFile(PersistentDirectory() + "/sounds_test_song");
}

TEST_F(Sounds, EffectsSoundByName) {
  auto& effects = SEPlayer::Instance();
  std::string played;
  SEPlayer::Replacement = [&](const std::string& name) {
    played += name + " ";
    return AudioClip();
  };
  effects.PlayOneShot("SE_Tap");  // not loaded yet
  const Task<> clips = effects.LoadClips(folder_);
  Load([&] { return clips.Ended(); });
  SoundManager::Instance().Play(SoundType::Next);
  effects.PlayOneShot("SE_Tap");  // too soon
  effects.PlayOneShot("SE_Tap", "", 1, true);
  machine += 0.1;
  effects.PlayOneShot("SE_", "Tap");
  effects.PlayOneShot("SE_Tap", "_2", 1, true);
  PlayerPrefsSaveManager::SetInt("effect", 0);
  effects.PlayOneShot("SE_Tap", "", 1, true);
  SEPlayer::Replacement = [](auto&) { return AudioClip(); };
  EXPECT_EQ(played, "SE_Tap SE_Tap SE_Tap ");
}

TEST_F(Sounds, VibrationsKeepApart) {
  AdvanceTime(1);
  EXPECT_TRUE(game::Vibrate());
  AdvanceTime(0.05);
  EXPECT_FALSE(game::Vibrate());
  AdvanceTime(0.1);
  EXPECT_TRUE(game::Vibrate());
}

}  // namespace
