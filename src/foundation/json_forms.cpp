#include "foundation/json_forms.h"

#include <algorithm>
#include <cstdio>

#include "platform/draw/draw.h"
#include "platform/run/life.h"

namespace game {

namespace {
std::string KindOf(const platform::Json& value) {
  if (value.IsObject()) return "StartObject";
  if (value.IsArray()) return "StartArray";
  if (!value.IsNumber()) return "Boolean";
  return value.Text().find_first_of(".eE") == std::string::npos ? "Integer" : "Float";
}
}  // namespace

void ColorAsText(platform::JsonFields& f, const char* name, platform::Color& color) {
  f.As(
      name, color,
      [](const Json& from) {
        if (!from.IsString()) throw JsonError("无法从 JSON token " + KindOf(from) + " 反序列化 Color 对象");
        const auto found = ParseColor(from.String());
        if (!found) std::fprintf(stderr, "无法解析颜色字符串: %s\n", from.String().c_str());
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
