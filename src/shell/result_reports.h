#pragma once
// Reports of finished plays. One stays on the device until the server has judged the play: counted it, or refused the
// play itself. A reply about the log-in or the hour does not judge it, nor does a failure.

#include <functional>
#include <optional>

#include "models/report_result.h"
#include "platform/run/task.h"
#include "platform/run/value.h"

namespace game {

struct ResultReports {
  // Told once of each play that the server has counted, in every mode and however late.
  static inline platform::Signal<ReportResultModel> Counted;

  // Four times at most, the repetitions as long as `again` allows. The reply that judges the play; none: it waits.
  // The server counts a play once, however often it hears of it.
  static platform::Task<std::optional<std::string>> Send(
      platform::Json report, std::function<bool()> again = [] { return true; });

  static platform::Task<> SendWaiting();  // those of this account; also done at each start and after each success
};

}  // namespace game
