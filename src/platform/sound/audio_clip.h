#pragma once

#include <cstdint>
#include <vector>

#include "platform/sound/sound.h"

namespace platform {

struct AudioClip::Data {
  std::string name;
  std::vector<int16_t> samples;  // left and right by turns, at the output's rate
  int64_t Frames() const { return static_cast<int64_t>(samples.size() / 2); }
};

}  // namespace platform
