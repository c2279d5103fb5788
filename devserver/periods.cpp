#include "devserver/periods.h"

#include <chrono>
#include <ctime>

#include "devserver/server.h"

namespace game::devserver {
namespace {

constexpr int kBegins = 4;  // o'clock

std::tm Local(int64_t now) {
  const auto seconds = static_cast<std::time_t>(now / 1000);
  std::tm local{};
  ::localtime_r(&seconds, &local);
  return local;
}

}  // namespace

int64_t StartOfDay(int64_t number) {
  std::tm start{};
  start.tm_hour = kBegins;
  start.tm_mday = static_cast<int>(1 + number);
  start.tm_year = 70;
  start.tm_isdst = -1;
  return 1000 * static_cast<int64_t>(std::mktime(&start));
}

Span SpanOf(const Request& request, int days) {
  using namespace std::chrono;
  const std::tm now = Local(request.Now());
  const sys_days date = year(now.tm_year + 1900) / (now.tm_mon + 1) / now.tm_mday;
  const int64_t today = date.time_since_epoch().count() - (now.tm_hour < kBegins), number = today / days;
  return {number, StartOfDay(number * days), StartOfDay((number + 1) * days)};
}

int TimeZoneOf(const Request& request) { return static_cast<int>(Local(request.Now()).tm_gmtoff / 3600); }

}  // namespace game::devserver
