#include "telemetry/tracker.h"

#include "foundation/hooks.h"
#include "foundation/preferences.h"
#include "net/app_config_manager.h"
#include "net/platform_services.h"
#include "net/udid_manager.h"

namespace game {
namespace {

constexpr ConfigKey<bool> kTraces{"tc_1", false};

const Install kReports([] {
  Report::Event = [](const std::string& event, const std::string& label, const Json& extra) {
    Tracker::V2_AppLog(event, label, extra.IsObject() ? Tracker::Extra(extra.Members()) : std::nullopt);
  };
  Report::UploadLog = ServerLogManager::Report;
  Report::AttributionId = Tracker::AttributionId;
});

// With a key it is sent once only; what the service did not take does not count.
Task<> SendToAnalytics(std::string event, Services::Values values, std::string once_key) {
  co_await PlatformServicesHelper::WaitInitFinish();
  if (!PlatformServicesHelper::IsAvailable() || event.empty()) co_return;
  if (!once_key.empty() && PlayerPrefsSaveManager::GetInt(once_key) != 0) co_return;
  OutsideServices().SendEvent(event, values);
  if (!once_key.empty()) PlayerPrefsSaveManager::SetInt(once_key, 1);
  Tracker::SendTrackServerLog("firebase_tracker", event);
}

}  // namespace

void Tracker::SetupLogger() {
  if (const std::string id = UDIDManager::UDID(); !id.empty()) SetAFCustomerUserId(id);
  ServerLogManager::Init();
}

void Tracker::V2_Send(const std::string& category, const std::string& event, const std::string& label, Extra extra,
                      Refer refer) {
  if (category.empty() || event.empty() || label.empty()) return;
  V2_AppLog("v2_" + category + "_" + event, label, std::move(extra), std::move(refer));
}

void Tracker::Send(const std::string& category, const std::string& event, const std::string& label, Json value,
                   Refer refer, Extra extra) {
  if (category.empty() || event.empty() || label.empty()) return;
  ServerLog(category + "_" + event, label, std::move(value), std::move(refer), std::move(extra));
}

void Tracker::V2_AppLog(const std::string& event, const std::string& label, Extra extra, Refer refer) {
  LogEvent record = LogEvent::Create(event, label);
  record.refer = std::move(refer);
  if (extra) record.extra = std::move(*extra);
  ServerLogManager::Log(std::move(record));
}

void Tracker::ServerLog(const std::string& event, const std::string& label, Json value, Refer refer, Extra extra) {
  Json all = extra ? std::move(*extra) : Json::Object{};
  if (!value.IsNull()) all.Set("value", std::move(value));
  V2_AppLog(event, label, all.Members(), std::move(refer));
}

void Tracker::SendTrackServerLogForConfigKey(const std::string& event, const std::string& label, Json value,
                                             Refer refer, Extra extra) {
  if (kTraces())
    ServerLog(event, label, std::move(value), std::move(refer), std::move(extra));
}

Task<> Tracker::SendPlatformAnalytics(std::string event, Services::Values values) {
  return SendToAnalytics(std::move(event), std::move(values), "");
}
Task<> Tracker::SendPlatformAnalyticsOnce(std::string event) {
  return SendToAnalytics(event, {}, "firebaseAnalytics_" + event);
}

void Tracker::SendAF(const std::string& event, const Services::Values& values) {
  OutsideServices().SendAttribution(event, values);
  SendTrackServerLog("af_tracker", event);
}

void Tracker::SendAFOnce(const std::string& event, const Services::Values& values) {
  if (event.empty() || PlayerPrefsSaveManager::GetInt("af_" + event) != 0) return;
  PlayerPrefsSaveManager::SetInt("af_" + event, 1);
  SendAF(event, values);
}

std::string Tracker::AttributionId() {
  static std::string id;
  if (id.empty()) id = OutsideServices().AttributionId();
  return id;
}

}  // namespace game
