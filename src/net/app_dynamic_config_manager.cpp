/*
 * Fetches seasonal content into configs and looks up texts in it for rewards and layouts. Unlike
 * AppConfigManager, it does not load the stored reply at construction; that reply only tells
 * HaveCache that one came.
 */
#include "net/app_dynamic_config_manager.h"

#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "net/cacheable_download.h"
#include "net/config_fetch.h"
#include "net/device_info.h"
#include "platform/data/preferences.h"
#include "platform/tree/layout.h"
#include "platform/ui/widgets.h"

namespace game {
namespace {

constexpr const char *kCacheKey = "qvwc_app_dynamic_config", *kLastReply = "Qz.ADCM.ADCK";

// In a layout:  text banner config=shop.title
struct LocalizedDynamicConfigText : Component {
  std::string path;
  void Shown() override {
    // "class" is needed because a plain Text could name something else; the text is looked up at
    // each showing.
    const class Text text(object);
    text.SetText(AppDynamicConfigManager::TryGetLocalized(path));
  }
};
const LayoutWord kConfig("config", [](Object o, const LayoutValue& v) {
  o.GetOrAdd<LocalizedDynamicConfigText>()->path = v.text;
});

}  // namespace

Task<> AppDynamicConfigManager::FetchAsync(int timeout, std::function<void()> finished) {
  return AtMostTwice([=, this] { return TryFetch(timeout, finished); });
}

Task<> AppDynamicConfigManager::TryFetch(int timeout, std::function<void()> finished) {
  HttpRequest request = NetworkHelper::GetRequest("/app_config/dynamic", DeviceInfoUtils::GetDeviceInfoDict());
  request.timeout = timeout;
  const std::string reply = co_await CacheableDownload::GetBody(std::move(request), kCacheKey);
  auto data = co_await NetworkHelper::DataInResponseAsync<Json>(reply);
  // Without this, the second attempt could be given the same unreadable body from the cache.
  if (!data) co_await CacheableDownload::TryCleanCache(kCacheKey);
  if (!data || data->Members().empty()) co_return;
  configs = std::move(*data);
  Prefs().SetText(kLastReply, reply);
  if (finished) finished();
}

bool AppDynamicConfigManager::HaveCache() { return !Prefs().GetText(kLastReply).empty(); }

std::optional<std::string> AppDynamicConfigManager::RewardTexts::operator()(
    int type, const std::vector<std::string>& args) const {
  const Json& entry = Instance().configs[name][std::to_string(type)];
  const Json &plain = entry["desc_without_args"], &with_args = entry["desc_with_args"];
  // Arguments select desc_with_args if it exists. With none, desc_without_args wins, but
  // desc_with_args still serves when it is the only one: args {} and no plain text gives the
  // latter with its placeholders unfilled.
  const Json& chosen = with_args.IsNull() || (args.empty() && !plain.IsNull()) ? plain : with_args;
  if (chosen.IsNull()) return std::nullopt;
  return LocalizationManager::ReplacePlaceHolder(chosen.String(), args);
}

std::string AppDynamicConfigManager::TryGetLocalized(const std::string& path, const std::vector<std::string>& args) {
  // An empty path names no text, so it ends here before the lookup.
  if (path.empty()) return "";
  return LocalizationManager::ReplacePlaceHolder(Instance().configs["localized_string"].Path(path).String(), args);
}

}  // namespace game
