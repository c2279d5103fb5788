#pragma once
// What belongs to a day, a week or a season, by its number. While the machine's clock is wrong there is another period; with
// the right time the old one goes on.
//
//   struct Passes : Periods<Pass> { static constexpr const char* kKept = "pass"; };
//   Pass& pass = request.Mine<Passes>().Of(number);

#include <algorithm>

#include "devserver/memory.h"

namespace game::devserver {

struct Request;

// So many days, of those that begin and end alike for everybody. Each day begins at 4 in the morning where this machine
// stands: nobody's evening belongs to two.
struct Span {
  int64_t number = 0;          // since 1970
  int64_t start = 0, end = 0;  // ms, by the server's clock
};
constexpr int kWeek = 7;
Span SpanOf(const Request& request, int days = 1);  // the present one
int64_t StartOfDay(int64_t number);
int TimeZoneOf(const Request& request);  // hours ahead of UTC

template <class T>
struct Periods {
  static constexpr size_t kMost = 4;
  struct Period {
    int64_t number = 0;
    T value{};
    void Json(JsonFields& f) { f("number", number)("value", value); }
  };
  std::vector<Period> periods;  // the latest used first

  bool Has(int64_t number) const { return std::ranges::find(periods, number, &Period::number) != periods.end(); }
  T& Of(int64_t number) {
    auto found = std::ranges::find(periods, number, &Period::number);
    if (found == periods.end()) found = periods.insert(periods.begin(), {.number = number});
    std::rotate(periods.begin(), found, found + 1);
    if (periods.size() > kMost) periods.pop_back();
    return periods.front().value;
  }
  const Period* Before(int64_t number) const {  // the last one, until this one has begun; null: none
    if (Has(number)) return nullptr;
    const Period* last = nullptr;
    for (const Period& period : periods)
      if (period.number < number && (!last || period.number > last->number)) last = &period;
    return last;
  }

  void Json(JsonFields& f) {
    f("periods", periods);
    if constexpr (platform::JsonRecord<T>) {
      if (!f.Reading() || !periods.empty()) return;
      Period only;  // there was one once, beside its number
      for (const char* name : {"number", "season", "day"}) f(name, only.number);
      only.value.Json(f);
      if (only.number != 0) periods.push_back(std::move(only));
    }
  }
};

}  // namespace game::devserver
