/*
 * Sends events three ways: to the server's log, to the analytics and to the attribution. What goes
 * to the last two also leaves a short record with the event's name in the server's log. The
 * methods for sending once keep a flag for each event in the player's preferences. The server's
 * log goes through ServerLogManager, which queues and uploads.
 */
#include "telemetry/tracker.h"

#include "foundation/hooks.h"
#include "foundation/preferences.h"
#include "net/app_config_manager.h"
#include "net/platform_services.h"
#include "net/udid_manager.h"
#include "platform/system/services.h"
#include "telemetry/server_log_manager.h"

namespace game {
namespace {

constexpr ConfigKey<bool> kTraces{"tc_1", false};

void Log(const std::string& event, const std::string& label, Json extra = {}, const std::string& refer = "") {
  LogEvent record = LogEvent::Create(event, label);
  record.extra = std::move(extra);
  if (!refer.empty()) record.refer = refer;
  ServerLogManager::Log(std::move(record));
}

// Fills the hooks, so that code elsewhere can log without including this header.
const Install kReports([] {
  Report::Event = Log;
  Report::UploadLog = ServerLogManager::Report;
  Report::AttributionId = Tracker::AttributionId;
});

// With a key it is sent once only; what the service did not take does not count.
Task<> SendToAnalytics(std::string event, Services::Values values, std::string once_key) {
  co_await PlatformServicesHelper::WaitInitFinish();
  if (!PlatformServicesHelper::IsAvailable() || event.empty()) co_return;
  // Checked after the wait. No wait lies between here and setting the flag, so of two calls
  // waiting with the same key the second finds it set.
  if (!once_key.empty() && PlayerPrefsSaveManager::GetInt(once_key) != 0) co_return;
  OutsideServices().SendEvent(event, values);
  if (!once_key.empty()) PlayerPrefsSaveManager::SetInt(once_key, 1);
  Log("firebase_tracker", event);
}

}  // namespace

void Tracker::SetupLogger() {
  if (const std::string id = UDIDManager::UDID(); !id.empty()) OutsideServices().SetAttributionUser(id);
  ServerLogManager::Init();
}

void Tracker::Send(const std::string& event, const std::string& label, const Json::Object& extra,
                   const std::string& refer) {
  if (event.ends_with('_') || label.empty()) return;
  const bool old = !event.starts_with("v2_");  // their readers want an object, if an empty one
  // Without extras, "v2_x" gets a null, which leaves the field out of what is sent, while "x" gets
  // {}.
  Log(event, label, extra.empty() && !old ? Json() : extra, refer);
}

void Tracker::SendBoth(const std::string& event, const std::string& label, const Json::Object& extra) {
  Send(event, label, extra);
  Send("v2_" + event, label, extra);
}

void Tracker::Trace(const std::string& point, const std::string& value) {
  if (kTraces()) Send("debug_t", point, {{"value", value}});
}

Task<> Tracker::SendPlatformAnalytics(std::string event, Services::Values values) {
  return SendToAnalytics(std::move(event), std::move(values), "");
}
Task<> Tracker::SendPlatformAnalyticsOnce(std::string event) {
  // The event is copied, not moved, because the key is built from it in the same call and the
  // order of arguments is not fixed.
  return SendToAnalytics(event, {}, "firebaseAnalytics_" + event);
}

void Tracker::SendAF(const std::string& event, const Services::Values& values) {
  OutsideServices().SendAttribution(event, values);
  Log("af_tracker", event);
}

void Tracker::SendAFOnce(const std::string& event) {
  if (event.empty() || PlayerPrefsSaveManager::GetInt("af_" + event) != 0) return;
  // Set before sending, unlike in SendToAnalytics, so the event is not tried again.
  PlayerPrefsSaveManager::SetInt("af_" + event, 1);
  SendAF(event);
}

std::string Tracker::AttributionId() {
  static std::string id;
  // An empty answer is not kept: the next call asks again until there is an id.
  if (id.empty()) id = OutsideServices().AttributionId();
  return id;
}

}  // namespace game
