#pragma once
// The player's sound settings, the music of the menus, the effects of the interface, and vibration.

#include <functional>
#include <map>

#include "foundation/shared_switch.h"
#include "foundation/singleton.h"
#include "platform/sound/sound.h"

namespace game {

struct AudioManager {  // the mixer, in decibels
  static constexpr float MUTE = -80, COMMON = 0, TEAMVS_LOWVOL = -10;
  static constexpr const char* BGM_VOL = "BGM.Volume";
  static constexpr const char* SFX_VOL = "SFX.Volume";
  static constexpr const char* SFX_MIDEFFECT_VOL = "SFX.PlayRoom.MidEffect.Volume";

  static void SetFloat(const std::string& parameter, float decibels) { SetMixer(parameter, decibels); }
  static void SetMuteFor(const std::string& parameter, bool mute) { SetMixer(parameter, mute ? MUTE : COMMON); }
};

enum class MixerGroupType { BGM = 0, SFX = 10000, SFX_PlayRoom = 15000, SFX_PlayRoom_MidEffect = 17500 };
const char* GroupName(MixerGroupType group);             // for AudioSource::SetGroup
constexpr const char* kBehindMenus = "BGM.BehindMenus";  // the group of songs that nobody sings now: they are softer

enum class SettingItem { Effect = 0, Voice = 1, Shake = 2, Notification = 3 };  // voice is the music

enum class SoundType {
  Back,
  Play,
  Loss,
  CountDown1,
  CountDown2,
  CountDown3,
  CountGo,
  Next,
  UpLevel,
  UpStar,
  DownLevel,
  DownStar,
};

class SoundManager : public Singleton<SoundManager> {
 public:
  SoundManager();
  void Dispose() { StopBGM(); }

  static std::string SettingKeyStr(SettingItem item);  // of the preference: 1 is on, 0 off
  static bool IsEnableForType(SettingItem item);       // never set is on; read these settings only here
  static void SetMixerBySettings();
  static bool needVibrate() { return IsEnableForType(SettingItem::Shake); }

  void Play(SoundType type);

  // The last played song, looped; before the first one, a music of its own.
  static void SaveLatestSong(const std::string& path, float bpm);
  static float BGMBpm();
  void PlayBGM();                                                                          // unless it plays already
  void StopBGM();                                                                          // the others, too
  void PlayInstead(const std::string& music, SettingItem counts_as = SettingItem::Voice);  // one of assets/music
  void PlayAdvBGM();                                                                       // in its place
  void PauseAdvBGM();
  [[nodiscard]] Scope AcquireMuteSection() { return mute_.Hold(); }  // the menu music is silent then

  AudioSource audioBGM, advAudioBGM;
  std::string advBGMPath;

 private:
  AudioSource instead_;
  SharedSwitch mute_{false};
  Task<> loading_, loading_adventure_;
};

// Effects by name: "SE_Tap". Silent while the "effect" setting is off.
class SEPlayer : public Singleton<SEPlayer> {
 public:
  SEPlayer();
  void Dispose() { StopPlay(); }
  Task<> LoadClips(std::string directory);  // every file in it, under its name without the ending

  // Unless forced, nothing so soon after another effect that both would sound as one.
  void PlayOneShot(const std::string& name, const std::string& variant = "", float volume = 1, bool force = false);
  void PlayOnStage(const std::string& name);  // softer where many act at once
  void PlaySpecifiedClip(const AudioClip& clip);
  AudioClip GetAudioClip(const std::string& name) const;
  void StopPlay() { source_.Stop(), on_stage_.Stop(); }

  static inline std::function<AudioClip(const std::string& name)> Replacement = [](auto&) { return AudioClip(); };

 private:
  void PlayOnce(AudioSource& source, const std::string& name, float volume, bool force);
  std::map<std::string, AudioClip> clips_;
  AudioSource source_, on_stage_;
  double last_ = -1;  // when an effect began
};

bool Vibrate(int ms = 20);  // not within 100 ms of the last one

}  // namespace game
