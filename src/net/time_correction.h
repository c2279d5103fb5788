#pragma once
// The server's clock, measured at the start, after each return to the game, and when the server finds ours wrong.

#include "platform/run/task.h"

namespace game {

struct TimeCorrectionManager {
  static int64_t CurrentServerTimestamp();  // ms since 1970; from any thread

  static Task<> FetchServerTimeDeltaAsync();  // joins a running measurement; throws HttpError
  static void Fetch() { FetchServerTimeDeltaAsync(); }

  // The server read its clock halfway between the sending and the answer.
  static int64_t Delta(int64_t sent, int64_t answered, int64_t server) { return server - sent - (answered - sent) / 2; }
};

}  // namespace game
