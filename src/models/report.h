#pragma once
// What every report of a finished play shares.

#include <cstdint>
#include <string>

namespace game {

// The integrity value "rjm" of a report, sent in its query. The server computes it again from the body and the ids.
std::string ReportMark(int64_t score, const std::string& device, const std::string& account, const std::string& round,
                       const std::string& sid);

}  // namespace game
