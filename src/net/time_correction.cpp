#include "net/time_correction.h"

#include <atomic>

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "foundation/utilities.h"
#include "net/network_helper.h"

namespace game {
namespace {

std::atomic<int64_t> delta = 0;  // ms
Task<> measurement;

const Install kClock([] { AppState::ServerTime = &TimeCorrectionManager::CurrentServerTimestamp; });

Task<> Measure() {
  const int64_t sent = BaseUtilities::GetTimeStamp();
  const HttpResult reply = co_await Fetch(NetworkHelper::GetRequest("/common/time/sync"));
  const int64_t answered = BaseUtilities::GetTimeStamp();
  const auto data = co_await NetworkHelper::DataInResponseAsync<Json>(reply.body);
  const int64_t server = data ? (*data)["timestamp"].Int() : 0;
  if (server > 0) delta = TimeCorrectionManager::Delta(sent, answered, server);
}

}  // namespace

int64_t TimeCorrectionManager::CurrentServerTimestamp() { return BaseUtilities::GetTimeStamp() + delta; }

// The reply may say itself that our clock is wrong: one measurement at a time.
Task<> TimeCorrectionManager::FetchServerTimeDeltaAsync() {
  if (measurement.Ended()) measurement = Measure();
  return measurement;
}

}  // namespace game
