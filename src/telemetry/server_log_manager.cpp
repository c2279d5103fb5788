/*
 * Queues events and sends them to the server in gzipped batches, oldest first. An event leaves the
 * queue only after a reply of 200, so a failed upload loses nothing and the next one starts with
 * the same events. A full batch, the timer or a pause of the game sets off an upload. The queue is
 * saved on pause and on quit, and Init puts what was saved back into it.
 */
#include "telemetry/server_log_manager.h"

#include <deque>

#include "foundation/app_state.h"
#include "foundation/preferences.h"
#include "foundation/utilities.h"
#include "net/network_helper.h"
#include "net/time_correction.h"
#include "platform/data/digest.h"

namespace game {
namespace {

constexpr size_t kBatch = 100, kMostWaiting = 2000;
constexpr double kReportInterval = 180000;  // seconds
constexpr const char* kSavedQueue = "KEY_MAIN_QUEUE";

std::deque<LogEvent> waiting;  // an event leaves it when the server has it
bool initialized = false, uploading = false;
Task<> timer;

const Scope kOnPause = AppEvents::Pause.On(30, ServerLogManager::OnAppPause),
            kOnQuit = AppEvents::Quit.On(30, ServerLogManager::Save);

Json EventOnTheWire(const LogEvent& event) {
  Json sent =
      Json::Object{{"log_id", event.logID},       {"label", event.label}, {"session_id", event.sessionId},
                   {"is_active", event.isActive}, {"event", event.event}, {"open_url", WriteJson(event.openURL)},
                   {"timestamp", event.ts}};
  if (event.refer) sent.Set("refer", *event.refer);
  if (!event.extra.IsNull()) sent.Set("extra", event.extra);
  return sent;
}

// Needs count to be no more than the size of the queue. Events carry the device's time, the header
// the corrected server time.
Json Batch(size_t count) {
  Json::Array events;
  for (size_t i = 0; i < count; ++i) events.push_back(EventOnTheWire(waiting[i]));
  Json header;
  for (const auto& [name, value] : URLHelper::CommonParams()) header.Set(name, value);
  header.Set("ts", TimeCorrectionManager::CurrentServerTimestamp());
  return Json::Object{{"data", std::move(events)}, {"header", std::move(header)}};
}

Task<> Upload(bool saved) {
  uploading = true;
  // Frees the way for the next upload on every way out: success, another status or an exception.
  const Scope end([] { uploading = false; });
  // Stays right across the waits below: Log and Init append at the back, and only this function
  // erases, one upload at a time. With 250 waiting, 100 go and 150 stay.
  const size_t count = std::min(waiting.size(), kBatch);
  try {
    HttpRequest request = NetworkHelper::CreateEngineGetRequest(URLHelper::AssembleGetURLStr("/service/log/event"));
    request.method = "POST";
    request.headers.emplace_back("Content-Type", "application/json;charset=utf-8");
    request.headers.emplace_back("Content-Encoding", "gzip");
    request.timeout = 30;
    // The batch is built before the worker starts, so the worker never touches the queue, only its
    // own copy.
    request.body = co_await OnWorker([batch = Batch(count)] { return Gzip(batch.Text()); });
    const HttpResult reply = co_await Fetch(std::move(request));
    if (reply.status != 200) co_return;
    waiting.erase(waiting.begin(), waiting.begin() + static_cast<int64_t>(count));
    // Otherwise the saved copy would still hold the delivered events, and the next run would send
    // them again.
    if (saved) ServerLogManager::Save();
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

Task<> ReportLater() {
  co_await UnscaledDelay(kReportInterval * 1000);
  ServerLogManager::Report(false);
}

}  // namespace

LogEvent LogEvent::Create(std::string event, std::string label) {
  return {.logID = PlainRandomId(),
          .sessionId = PlainRandomId(),
          .ts = BaseUtilities::GetTimeStamp(),
          .event = std::move(event),
          .label = std::move(label)};
}

void LogEvent::Json(platform::JsonFields& f) {
  f("log_id", logID)("ts", ts)("is_active", isActive)("event", event)("label", label);
  f("open_url", openURL);
  // When reading, the field is always offered; when writing, it is left out if there is nothing in
  // it.
  if (f.Reading() || refer) f("refer", refer);
  if (f.Reading() || !extra.IsNull()) f("extra", extra);
  f("retry_count", retryCount)("session_id", sessionId);
}

void ServerLogManager::Init() {
  // Set before the work, since Save calls Init as well.
  if (std::exchange(initialized, true)) return;
  try {
    if (const std::string saved = PlayerPrefsSaveManager::GetString(kSavedQueue); !saved.empty())
      for (LogEvent& event : ParseJson<std::vector<LogEvent>>(saved)) waiting.push_back(std::move(event));
  } catch (const JsonError&) {
    // Damaged: what was in it is lost.
  }
  if (waiting.size() >= kBatch) Report(false);
}

void ServerLogManager::Log(LogEvent event) {
  // A full queue keeps its old events and drops the new one.
  if (waiting.size() >= kMostWaiting) return;
  waiting.push_back(std::move(event));
  if (waiting.size() >= kBatch) Report(false);
}

void ServerLogManager::Report(bool save_first) {
  // Comes before the check, so a pause during an upload still saves the queue.
  if (save_first) Save();
  if (uploading || waiting.empty()) return;
  timer.Cancel();
  // The wait starts again with each upload, whatever becomes of it.
  timer = ReportLater();
  Upload(save_first);
}

bool ServerLogManager::IsReporting() { return uploading; }

void ServerLogManager::Save() {
  Init();  // or it would write over what an earlier run has saved
  const std::vector<LogEvent> events(waiting.begin(), waiting.end());
  // An empty queue is stored as an empty string, which Init takes for nothing saved.
  PlayerPrefsSaveManager::SetString(kSavedQueue, events.empty() ? "" : ToJson(events));
}

}  // namespace game
