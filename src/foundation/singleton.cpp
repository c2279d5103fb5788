#include "foundation/singleton.h"

#include <algorithm>

namespace game::singletons {

void Remember(std::vector<void (*)()>& all, void (*destroy)()) {
  if (std::ranges::find(all, destroy) == all.end()) all.push_back(destroy);
}

// What is made meanwhile belongs to the next run.
void DestroyAll(std::vector<void (*)()>& all) {
  for (void (*destroy)() : std::exchange(all, {})) Guarded(destroy);
}

}  // namespace game::singletons
