#include "battle/holiday_coins.h"

#include "content/remote_resource.h"
#include "foundation/app_state.h"
#include "models/season.h"
#include "net/app_dynamic_config_manager.h"

namespace game {
namespace {

Task<HolidayCoins> Take(RemoteBundleItemInfo coins) {
  const std::string directory = AssetPathCenter::PlayRoomConfigDirectory;
  const Bundle bundle = co_await AssetUtils::LoadBundleAsync(coins.Model, directory);
  KeepOneInDirectory(coins.Model, directory);
  HolidayCoins taken{.light = Template::Take(bundle, coins.Name + "_light"),
                     .dark = Template::Take(bundle, coins.Name + "_dark")};
  if (const auto sound = bundle.Take(coins.Name + ".mp3")) taken.sound = AudioClip(coins.Name, *sound);
  co_return taken;
}

}  // namespace

Task<std::optional<HolidayCoins>> HolidayCoins::Load() {
  if (!AppState::Season) co_return std::nullopt;
  const auto festival =
      AppDynamicConfigManager::TryGetHolidayActivityModel(AppState::Season->Told["activity"]["activity_id"].String());
  const auto coins = festival ? festival->PlayRoomConfig : std::nullopt;
  if (!coins || !coins->RemoteLocation() || coins->Name.empty()) co_return std::nullopt;
  co_return co_await DropError(Take(coins->ToInfo()));
}

}  // namespace game
