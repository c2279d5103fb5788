#pragma once

#include "platform/run/task.h"

namespace platform {

// The task's result, or TimeoutError when it takes longer than so many ms of scaled time; then it ends.
template <class T>
Task<T> Within(double ms, Task<T> task) {
  const Scope ends([&] {
    if (!task.Ended()) task.Cancel();
  });  // also when nobody awaits this any more
  co_await UntilWithin(ms, [&] { return task.Ended(); });
  co_return co_await std::move(task);
}

}  // namespace platform
