#include "playroom/revive.h"

#include "net/app_config_manager.h"
#include "telemetry/ad_helper.h"

namespace game {
using namespace platform;

std::function<bool()> Revive::Offered = [] {
  return !AppConfigManager::SHMS() || ADHelper::IsReady(ADPlacement::manual);
};

std::function<Task<bool>()> Revive::WatchAd = []() -> Task<bool> {
  Completion<bool> closed;
  ADHelper::TryShow(ADPlacement::manual, [closed](bool seen) mutable { closed.Set(seen); });
  co_return co_await closed;
};

}  // namespace game
