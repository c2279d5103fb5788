// The look of a festival. The player's profile names its bundle: layouts, colours, and sounds in place of the game's own.

#include "platform/tree/theme.h"

#include <map>

#include "content/remote_resource.h"
#include "foundation/sounds.h"
#include "shell/boot.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr double kPatience = 3000;  // ms; a theme that takes longer comes at the next start

std::optional<Bundle> theme;

AudioClip SoundOf(const std::string& name) {
  static std::map<std::string, AudioClip> clips;
  if (!theme || !theme->Has(name + ".mp3")) return {};
  AudioClip& clip = clips[name];
  if (!clip) clip = AudioClip(name, *theme->Take(name + ".mp3"));
  return clip;
}

void Use(std::optional<Bundle> bundle) {
  theme = std::move(bundle);
  platform::UseTheme(theme);
  SEPlayer::Replacement = SoundOf;
}

Task<> Load() {
  const auto& profile = UserProfileManager::Instance().Profile;
  const RemoteLocationModel file =
      profile && profile->UIConfig ? profile->UIConfig->ToInfo().Model : RemoteLocationModel();
  if (!file.Exists()) {
    Use(std::nullopt);
    co_return;
  }
  const Task<std::optional<Bundle>> loading =
      DropError(AssetUtils::LoadBundleAsync(file, AssetPathCenter::GameUIConfigDirectory));
  try {
    co_await UntilWithin(kPatience, [&] { return loading.Ended(); });
    Use(co_await loading);
    KeepOneInDirectory(file, AssetPathCenter::GameUIConfigDirectory);
  } catch (const TimeoutError&) {
    Use(std::nullopt);
  }
}
const BootStep kTheme(BootPhase::Player, Load);

}  // namespace
}  // namespace game
