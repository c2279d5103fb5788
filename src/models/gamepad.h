#pragma once
// Skins of the play room's lanes, in two halves. Each is a bundle on the content server, or built in.

#include "models/files.h"

namespace game {

struct ArrowModel {  // notes and lane keys
  std::string ArrowID = "__DEFAULT__";
  std::optional<RemoteLocationModel> Animation;
  bool operator==(const ArrowModel&) const = default;
  void Json(platform::JsonFields& f);
};

struct ClickEffectModel {  // what flashes on a key
  std::string ClickEffectID = "__DEFAULT__";
  std::optional<RemoteLocationModel> Animation;
  bool operator==(const ClickEffectModel&) const = default;
  void Json(platform::JsonFields& f);
};

}  // namespace game
