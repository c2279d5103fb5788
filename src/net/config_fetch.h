#pragma once

#include "platform/run/task.h"

namespace game {

// Runs an attempt again when it throws, but only once. Errors are reported, not thrown.
inline Task<> AtMostTwice(std::function<Task<>()> attempt) {
  for (int i = 0; i < 2; ++i) {
    try {
      co_await attempt();
      co_return;
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }
}

}  // namespace game
