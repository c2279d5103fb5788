#pragma once
// Which advertisements each placement loads, as the server decides. What it sends counts from the next start on.

#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

platform::Json KeptAdConfig();     // the last one, or the built-in
platform::Task<> FetchAdConfig();  // never fails

}  // namespace game
