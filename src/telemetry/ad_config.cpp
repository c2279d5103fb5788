#include "telemetry/ad_config.h"

#include "foundation/preferences.h"
#include "net/cacheable_download.h"

namespace game {
namespace {

constexpr const char* kKept = "GameADS.Config.Pref.Korvandel";       // the whole reply
constexpr const char* kKeptOnce = "GameADS.Config.Pref.Quenmarrow";  // by older versions: without its envelope
constexpr const char* kCacheKey = "qvwc_ad_config";

constexpr const char* kBuiltIn = R"({
  "manual_ad": {"disable": false, "count_down_interval": 30, "reward_video": {"max": {"id": "korvandel_manual"}},
                "mediation": [{"source": "max", "type": 1}]},
  "fast_ad": {"disable": false, "count_down_interval": 30, "reward_video": {"max": {"id": "korvandel_fast"}},
              "mediation": [{"source": "max", "type": 1}]},
  "passive_ad": {"disable": false, "count_down_interval": 30, "interstitial": {"max": {"id": "korvandel_passive"}},
                 "mediation": [{"source": "max", "type": 0}]},
  "open_ad": {"disable": false, "count_down_interval": 30, "open": {"max": {"id": "korvandel_open"}},
              "mediation": [{"source": "max", "type": 4}]}
})";

Json Parsed(const std::string& text) {
  try {
    return text.empty() ? Json() : Json::Parse(text);
  } catch (const JsonError&) {
    return {};
  }
}

}  // namespace

Json KeptAdConfig() {
  const Json kept = Parsed(PlayerPrefsSaveManager::GetStringWithoutStore(kKept));  // without reactions to its codes
  if (kept["status"].Int() == 1 && kept["data"].IsObject()) return kept["data"];
  const Json old = Parsed(PlayerPrefsSaveManager::GetStringWithoutStore(kKeptOnce));
  return old.IsObject() ? old : Json::Parse(kBuiltIn);
}

Task<> FetchAdConfig() {
  try {
    const std::string reply =
        co_await CacheableDownload::GetBody(NetworkHelper::GetRequest("/app_config/advertise"), kCacheKey);
    const auto config = co_await NetworkHelper::DataInResponseAsync<Json>(reply);
    if (!config) co_await CacheableDownload::TryCleanCache(kCacheKey);
    const bool useful = config && ((*config)["manual_ad"].IsObject() || (*config)["passive_ad"].IsObject());
    if (useful) PlayerPrefsSaveManager::SetStringWithoutStore(kKept, reply);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

}  // namespace game
