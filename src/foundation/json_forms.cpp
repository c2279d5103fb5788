#include "foundation/json_forms.h"

#include <algorithm>
#include <cstdio>

#include "platform/draw.h"
#include "platform/life.h"

namespace game {

void ColorAsText(platform::JsonFields& f, const char* name, platform::Color& color) {
  f.As(
      name, color,
      [](const Json& from) {
        if (!from.IsString()) throw JsonError("a colour is written as a text, not as " + from.Text());
        const auto found = ParseColor(from.String());
        if (!found) std::fprintf(stderr, "no colour: %s\n", from.String().c_str());
        return found.value_or(Color());
      },
      [](Color from) {
        const auto byte = [](float share) { return static_cast<int>(std::lround(std::clamp(share, 0.f, 1.f) * 255)); };
        char text[8];
        std::snprintf(text, sizeof(text), "#%02X%02X%02X", byte(from.r), byte(from.g), byte(from.b));
        return Json(text);
      });
}

}  // namespace game
