#include "foundation/sounds.h"

#include "foundation/preferences.h"
#include "platform/data/files.h"
#include "platform/system/device.h"

namespace game {
namespace {

constexpr const char* kBgmKey = "latest";
const PlayerPrefNormalFloat kBgmBpm{"latest_bpm", 100};             // the first one is that of the home's own music
constexpr float kSofter = -6;                                       // dB, for songs, which are made to be played
constexpr double kEffectInterval = 0.05, kVibrationInterval = 0.1;  // seconds

constexpr const char* kEffects[] = {
    "SE_Tap",     "SE_Confirm", "SE_Loss_Sfx", "SE_Intro1",  "SE_Intro2",     "SE_Intro3",
    "SE_IntroGo", "SE_Tap",     "SE_Up_Level", "SE_Up_Star", "SE_Down_Level", "SE_Down_Star",
};

bool MusicOn() { return SoundManager::IsEnableForType(SettingItem::Voice); }
bool EffectsOn() { return SoundManager::IsEnableForType(SettingItem::Effect); }

std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// Music that can't be loaded stays silent. The source belongs to whoever keeps the task.
Task<> TryPlay(AudioSource* source, std::string path) {
  try {
    source->SetClip(co_await LoadAudio(path));
    source->Play();
  } catch (const std::exception&) {}
}

}  // namespace

const char* GroupName(MixerGroupType group) {
  switch (group) {
    case MixerGroupType::BGM: return "BGM";
    case MixerGroupType::SFX: return "SFX";
    case MixerGroupType::SFX_PlayRoom: return "SFX.PlayRoom";
    case MixerGroupType::SFX_PlayRoom_MidEffect: return "SFX.PlayRoom.MidEffect";
  }
  return "";
}

SoundManager::SoundManager() {
  for (AudioSource* source : {&audioBGM, &advAudioBGM, &instead_}) source->SetLoop(true);
  advAudioBGM.SetGroup(kBehindMenus);
  SetMixer(std::string(kBehindMenus) + ".Volume", kSofter);
  mute_.Watch().Subscribe(this, [this](bool mute) { audioBGM.SetVolume(mute ? 0 : 1); });
}

std::string SoundManager::SettingKeyStr(SettingItem item) {
  switch (item) {
    case SettingItem::Effect: return "effect";
    case SettingItem::Voice: return "voice";
    case SettingItem::Shake: return "shake";
    default: return "";
  }
}

bool SoundManager::IsEnableForType(SettingItem item) {
  const std::string key = SettingKeyStr(item);
  return !PlayerPrefsSaveManager::HasIntKey(key) || PlayerPrefsSaveManager::GetInt(key) == 1;
}

void SoundManager::SetMixerBySettings() {
  AudioManager::SetMuteFor(AudioManager::BGM_VOL, !MusicOn());
  AudioManager::SetMuteFor(AudioManager::SFX_VOL, !EffectsOn());
}

void SoundManager::Play(SoundType type) {
  const auto index = static_cast<size_t>(type);
  if (index < std::size(kEffects)) SEPlayer::Instance().PlayOneShot(kEffects[index]);
}

void SoundManager::SaveLatestSong(const std::string& path, float bpm) {
  if (path.empty()) return;
  PlayerPrefsSaveManager::SetString(kBgmKey, FileName(path));
  kBgmBpm = bpm;
}
float SoundManager::BGMBpm() { return kBgmBpm; }

void SoundManager::PlayBGM() {
  PauseAdvBGM();
  instead_.Stop();
  if (audioBGM.Playing()) return;
  loading_.Cancel();
  if (!MusicOn()) return;
  if (audioBGM.Clip()) return audioBGM.GoOn();
  const std::string latest = PlayerPrefsSaveManager::GetString(kBgmKey);
  audioBGM.SetGroup(latest.empty() ? GroupName(MixerGroupType::BGM) : kBehindMenus);
  loading_ = TryPlay(&audioBGM,
                     latest.empty() ? ContentDirectory() + "/music/home.mp3" : PersistentDirectory() + '/' + latest);
}

void SoundManager::StopBGM() {
  loading_.Cancel();  // or it would play into whatever comes next
  loading_adventure_.Cancel();
  audioBGM.SetClip({});  // next time it may be another song
  advAudioBGM.Stop();
  instead_.Stop();
}

void SoundManager::PlayInstead(const std::string& music, SettingItem counts_as) {
  StopBGM();
  if (!IsEnableForType(counts_as)) return;
  instead_.SetGroup(GroupName(counts_as == SettingItem::Effect ? MixerGroupType::SFX : MixerGroupType::BGM));
  const AudioClip of_theme = SEPlayer::Replacement(music);
  if (!of_theme) return void(loading_ = TryPlay(&instead_, ContentDirectory() + "/music/" + music + ".mp3"));
  instead_.SetClip(of_theme);
  instead_.Play();
}

void SoundManager::PlayAdvBGM() {
  if (!MusicOn()) return;
  loading_.Cancel();  // as in StopBGM
  audioBGM.Pause();
  if (advAudioBGM.Clip()) {
    advAudioBGM.GoOn();
  } else if (!advBGMPath.empty()) {
    loading_adventure_.Cancel();
    loading_adventure_ = TryPlay(&advAudioBGM, advBGMPath);
  }
}

void SoundManager::PauseAdvBGM() {
  loading_adventure_.Cancel();
  advAudioBGM.Pause();
}

SEPlayer::SEPlayer() {
  source_.SetGroup(GroupName(MixerGroupType::SFX));
  on_stage_.SetGroup(GroupName(MixerGroupType::SFX_PlayRoom_MidEffect));
}

Task<> SEPlayer::LoadClips(std::string directory) {
  clips_ = co_await OnWorker([directory] {
    std::map<std::string, AudioClip> clips;
    for (const std::string& file : ListFiles(directory)) {
      const std::string name = FileName(file);
      clips[name.substr(0, name.rfind('.'))] = ReadAudio(file);
    }
    return clips;
  });
}

void SEPlayer::PlayOneShot(const std::string& name, const std::string& variant, float volume, bool force) {
  PlayOnce(source_, name + variant, volume, force);
}
void SEPlayer::PlayOnStage(const std::string& name) { PlayOnce(on_stage_, name, 1, false); }

void SEPlayer::PlayOnce(AudioSource& source, const std::string& name, float volume, bool force) {
  const AudioClip own = GetAudioClip(name);
  const double now = AudioTime();
  if (!own || (!force && last_ >= 0 && now - last_ < kEffectInterval)) return;
  last_ = now;
  const AudioClip other = Replacement(name);
  source.PlayOnce(other ? other : own, volume);
}

void SEPlayer::PlaySpecifiedClip(const AudioClip& clip) {
  if (EffectsOn()) source_.PlayOnce(clip);
}

AudioClip SEPlayer::GetAudioClip(const std::string& name) const {
  const auto found = clips_.find(name);
  return EffectsOn() && found != clips_.end() ? found->second : AudioClip();
}

bool Vibrate(int ms) {
  static double last = -1;
  const double now = RunningTime();
  if (last >= 0 && now >= last && now - last < kVibrationInterval) return false;
  last = now;
  platform::Vibrate(ms);
  return true;
}

}  // namespace game
