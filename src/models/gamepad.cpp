#include "models/gamepad.h"

namespace game {

void ArrowModel::Json(platform::JsonFields& f) { f("arr_id", ArrowID)("animation", Animation); }
void ClickEffectModel::Json(platform::JsonFields& f) { f("ceff_id", ClickEffectID)("animation", Animation); }

}  // namespace game
