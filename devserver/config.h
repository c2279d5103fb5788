#pragma once

#include "devserver/server.h"

namespace game::devserver {

// The sections of the dynamic configuration, common to all players.
struct DynamicConfig {
  Json sections = Json::Object{{"localized_string", Json::Object{}}};
};

// What the mechanics of seasons go by. The numbers are small, so that one song shows them all.
Json MechanicNumbers();

// Features add theirs: const ConfigSection guides("season_guides", [](const Request&) { ... });
struct ConfigSection {
  ConfigSection(const char* name, std::function<Json(const Request&)> make);
};

}  // namespace game::devserver
