#pragma once

#include "platform/run/task.h"

namespace platform {

// The task's result, or TimeoutError when it takes longer than so many ms of scaled time; then it ends.
template <class T>
Task<T> Within(double ms, Task<T> task) {
  try {
    co_await UntilWithin(ms, [&] { return task.Ended(); });
  } catch (const TimeoutError&) {
    task.Cancel();
    throw;
  }
  co_return co_await std::move(task);
}

}  // namespace platform
