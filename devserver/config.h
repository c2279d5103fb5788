#pragma once

#include "devserver/server.h"

namespace game::devserver {

// The sections of the dynamic configuration, common to all players. Features add their own.
struct DynamicConfig {
  Json sections = Json::Object{{"localized_string", Json::Object{}}};
};

}  // namespace game::devserver
