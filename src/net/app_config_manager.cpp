/*
 * Fetches the server's settings, keeps them in configs and answers typed lookups with defaults.
 * The constructor loads the last stored reply, so lookups work before TryFetch replaces it.
 * Lookups read configs anew each time, so a new reply counts at once.
 */
#include "net/app_config_manager.h"

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "net/app_init.h"
#include "net/config_fetch.h"
#include "net/device_info.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "platform/data/preferences.h"

namespace game {
namespace {

// Holds the whole reply body, envelope included; kOldConfigs holds bare settings.
constexpr const char* kLastReply = "Qz.ACM.ACNK";
constexpr const char* kOldConfigs = "com.vyl.AppConfigManager.app.config.key";
constexpr const char* kGroupSent = "DH.SH.ACM.ACHSSGCSK";

constexpr ConfigKey<bool> kIgnoreTouch{"ignore_touch_enabled", false, true};
// The hook asks again at each call, so a later fetch takes effect.
const Install kTouches([] { AppState::IgnoreTouchEnabled = [] { return kIgnoreTouch(); }; });

void ReportUnreadable(const std::string& name) {
  ReportError(std::make_exception_ptr(JsonError("the setting \"" + name + "\" cannot be read")));
}

// The reactions to a reply belong to the time when it came.
Json ReadLastConfigs() {
  try {
    if (const std::string reply = Prefs().GetText(kLastReply); !reply.empty()) {
      const auto response = DeserializeResponseData<Json>(reply);
      if (response.Status == 1 && response.Data && response.Data->IsObject()) return *response.Data;
    }
    const std::string old = Prefs().GetText(kOldConfigs);
    // Deleted before parsing, so a broken text is not met again at the next start.
    Prefs().Delete(kOldConfigs);
    return old.empty() ? Json() : Json::Parse(old);
  } catch (const std::exception&) {
    return {};
  }
}

}  // namespace

template <class T>
T ConfigKey<T>::operator()() const {
  const Json& value = AppConfigManager::TryGetValue(name);
  if (value.IsNull()) return absent;
  if constexpr (std::is_same_v<T, bool>) {
    // Bool returns its argument when it cannot convert, so equal answers to false and true prove a
    // real value. Numbers are refused.
    if (!value.IsNumber() && value.Bool(false) == value.Bool(true)) return value.Bool();
    ReportUnreadable(name);
    return unreadable;
  } else {
    const double number = AppConfigManager::TryGetNumValue(name).value_or(unreadable);
    // For miss_reduce_hp, 3.7 becomes 3, while -1 is reported and gives the fallback 3.
    if (number >= least && number <= most) return static_cast<T>(number);
    ReportUnreadable(name);
    return unreadable;
  }
}
// The operator is defined in this source only; a setting of another type needs its own line here.
template struct ConfigKey<bool>;
template struct ConfigKey<int>;
template struct ConfigKey<float>;

AppConfigManager::AppConfigManager() : configs(ReadLastConfigs()) {}

Task<> AppConfigManager::FetchAsync(int timeout, std::function<void()> finished) {
  return AtMostTwice([=, this] { return TryFetch(timeout, finished); });
}

Task<> AppConfigManager::TryFetch(int timeout, std::function<void()> finished) {
  HttpRequest request = NetworkHelper::GetRequest("/app_config", DeviceInfoUtils::GetDeviceInfoDict());
  request.timeout = timeout;
  const HttpResult reply = co_await NetworkHelper::Send(std::move(request));
  auto data = co_await NetworkHelper::DataInResponseAsync<Json>(reply.body);
  // An empty reply keeps the old settings, and finished is not called.
  if (!data || data->Members().empty()) co_return;
  // Must come first: the lookups below read configs. References from TryGetValue do not outlast
  // this.
  configs = std::move(*data);
  Prefs().SetText(kLastReply, reply.body);
  AppInitHelper::SetNeedAwaitGDPR(TryGetBooleanValue("await_gdpr", true));
  SHHelper::SH = TryGetBooleanValue("shms", true);
  if (Prefs().GetInt(kGroupSent) == 0) {
    // Plain() reads the flag set just above.
    Report::Event("sh_group", Plain() ? "true" : "false", {}, "");
    Prefs().SetInt(kGroupSent, 1);
  }
  if (finished) finished();
}

Json AppConfigManager::TryGetTree(const std::string& key) {
  const Json& value = TryGetValue(key);
  if (!value.IsString()) return value;
  try {
    return Json::Parse(value.String());
  } catch (const JsonError&) {
    ReportUnreadable(key);
    return {};
  }
}

std::optional<double> AppConfigManager::TryGetNumValue(const std::string& key) {
  const Json& value = TryGetValue(key);
  if (value.IsNull()) return std::nullopt;
  // An unreadable value yields the two defaults, 0 and 1, which differ.
  if (value.Double(0) == value.Double(1)) return value.Double();
  ReportUnreadable(key);
  return std::nullopt;
}

int64_t AppConfigManager::TryGetLongValue(const std::string& key, int64_t otherwise) {
  const auto number = TryGetNumValue(key);
  // The double only proves readability; Int reads the original, since doubles lose digits above
  // 2^53.
  return number ? TryGetValue(key).Int(otherwise) : otherwise;
}

AppWebSocketConfig AppConfigManager::GetWebSocketConfig() {
  const Json config = TryGetTree("websocket");
  try {
    if (!config.IsNull()) return FromJson<AppWebSocketConfig>(config);
  } catch (const JsonError&) {
    // One bad field discards the whole object in favour of the defaults.
    ReportError(std::current_exception());
  }
  return {};
}

bool AppConfigManager::Plain() { return SHHelper::SH; }

}  // namespace game
