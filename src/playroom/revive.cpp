#include "playroom/revive.h"

#include "net/app_config_manager.h"
#include "telemetry/ad_helper.h"

namespace game {
using namespace platform;

std::function<bool()> Revive::Offered = [] {
  const bool may_still_load = ADHelper::Service && !AppConfigManager::Plain();
  return may_still_load || ADHelper::IsReady(ADPlacement::manual);
};

std::function<Task<bool>()> Revive::WatchAd = [] { return ADHelper::Watch(ADPlacement::manual); };

}  // namespace game
