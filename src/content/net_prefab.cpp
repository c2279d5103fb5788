#include "content/net_prefab.h"

#include "content/remote_resource.h"

namespace game {

Task<Object> NetPrefab::Load(std::optional<RemoteLocationModel> location, std::string name) {
  loading_.Cancel();
  loading_ = location ? Bring(*location, std::move(name)) : Task<Object>();
  if (!location) co_return Object();
  co_return co_await loading_;
}

Task<Object> NetPrefab::Bring(RemoteLocationModel location, std::string name) {
  co_await NextFrame();  // the load before this one ends, and hides the indicator
  auto* indicator = indicator_.Get<LoadingIndicator>();
  const Scope turning = indicator ? indicator->GetScope() : Scope();
  shown_.Destroy();
  try {
    const TemplatePtr found = co_await GetItem({location, name}, AssetPathCenter::DefaultDownloadAssetsDirectory);
    shown_ = found->Make(object);
    co_return shown_;
  } catch (const std::exception&) {
    ExceptionHelper::Handle(std::current_exception());
  }
  co_return Object();
}

}  // namespace game
