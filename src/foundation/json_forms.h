#pragma once
// Fields whose form on the wire is not that of their type. A nested value that is only passed on is a Json.

#include <optional>

#include "platform/draw/geometry.h"
#include "platform/data/json.h"

namespace game {

// "{}" stands for none.
template <class T>
void NullIfEmptyObject(platform::JsonFields& f, const char* name, std::optional<T>& field) {
  f.As(
      name, field,
      [](const platform::Json& from) {
        return from.IsObject() && from.Members().empty() ? std::nullopt : std::optional(platform::FromJson<T>(from));
      },
      [](const std::optional<T>& value) {
        return value ? platform::WriteJson(*value) : platform::Json(platform::Json::Object{});
      });
}

// "#RRGGBB" on the way out; on the way in also with alpha or a colour's name. What is no colour becomes white.
void ColorAsText(platform::JsonFields& f, const char* name, platform::Color& color);

}  // namespace game
