#include "models/report.h"

#include "platform/data/digest.h"

namespace game {

std::string ReportMark(int64_t score, const std::string& device, const std::string& account, const std::string& round,
                       const std::string& sid) {
  const std::string digest =
      platform::Md5(std::to_string(score) + "|" + device + "|" + account + "|" + round + "|" + sid);
  return std::to_string(std::stoull(digest.substr(0, 12), nullptr, 16));  // 48 bits
}

}  // namespace game
