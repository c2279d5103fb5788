#pragma once
// The season's pass: matches move it on, every level pays twice.

#include "platform/tree/object.h"

namespace game {

void OpenVersusPass(platform::Object place);  // its bar; a tap shows the levels

}  // namespace game
