#pragma once
// What a god's record holds beside his notes. Others have sent it, so only what fits is taken, in its order.

#include <algorithm>
#include <vector>

#include "platform/data/json.h"
#include "songs/beatmap.h"

namespace game {

struct GodsTouch {  // of a lane, with or without a note
  int ts = 0, key = 0;
  bool Fits() const { return key >= 0 && key < kLaneCount; }
  void Json(platform::JsonFields& f) { f("ts", ts)("key", key); }
};
struct GodsDeed {
  enum Type { Skill = 1, RoleChange };
  int ts = 0, type = 0;
  std::string skill;  // its id
  bool Fits() const { return type == Skill || type == RoleChange; }
  void Json(platform::JsonFields& f) { f("ts", ts)("type", type)("eff_id", skill); }
};

template <class T>
std::vector<T> EventsIn(const platform::Json& list) {
  std::vector<T> events;
  for (const platform::Json& told : list.Items())
    if (T event = platform::FromJson<T>(told); event.Fits()) events.push_back(std::move(event));
  std::ranges::stable_sort(events, {}, &T::ts);
  return events;
}

template <class T>
class Track {  // gives each event once its time has passed, one a frame
 public:
  explicit Track(std::vector<T> events) : events_(std::move(events)) {}
  const T* Due(double now) { return next_ < events_.size() && events_[next_].ts < now ? &events_[next_++] : nullptr; }

 private:
  std::vector<T> events_;
  size_t next_ = 0;
};

}  // namespace game
