#pragma once
// What belongs to a day, a week or a season, by its number. A clock that was wrong for a while opens another period; the
// old one is there again with the right time.

#include <algorithm>

#include "devserver/memory.h"

namespace game::devserver {

template <class T>
struct Periods {
  static constexpr size_t kKept = 4;
  struct Period {
    int64_t number = 0;
    T value;
    void Json(JsonFields& f) { f("number", number)("value", value); }
  };
  std::vector<Period> last;  // the current one first
  void Json(JsonFields& f) { f("last", last); }

  T& Of(int64_t number) {
    auto found = std::ranges::find(last, number, &Period::number);
    if (found == last.end()) found = last.insert(last.begin(), {.number = number});
    std::rotate(last.begin(), found, found + 1);
    if (last.size() > kKept) last.pop_back();
    return last.front().value;
  }
};

}  // namespace game::devserver
