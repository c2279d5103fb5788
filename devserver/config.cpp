// The configurations of the app.

#include "devserver/config.h"

#include "devserver/control.h"
#include "devserver/plays.h"

namespace game::devserver {
namespace {

auto& Sections() {
  static std::map<std::string, std::function<Json(const Request&)>> sections;
  return sections;
}

const Route app("GET", "/app_config", [](const Request& request) {
  const bool knows_the_game = request.Mine<Scores>().plays > 0 || !Setting(request, "first_song").Bool(true);
  return Ok(MechanicNumbers()
                .Set("shms", false)
                .Set("gbjc", knows_the_game)
                .Set("decor_enable", true)
                .Set("websocket", Json::Object{{"general_ws_url", request.server->SocketOrigin() + "/ws/home"}}));
});

const Route dynamic("GET", "/app_config/dynamic", [](const Request& request) {
  Json sections = request.Common<DynamicConfig>().sections;
  for (const auto& [name, make] : Sections())
    if (sections[name].IsNull()) sections.Set(name, make(request));  // what was set from outside stays
  return Lasting(Ok(std::move(sections)));
});

}  // namespace

Json MechanicNumbers() {
  return Json::Object{{"combo_fixed_value", 20},  // hits in a row that make a giant, and that end a ghost
                      {"ghost_duration", 5},      // s
                      {"buff_duration", 5},
                      {"attacker_fixed_value", 12},  // hits that fill a drum, and a flute, against the world boss
                      {"healer_fixed_value", 15}};
}

ConfigSection::ConfigSection(const char* name, std::function<Json(const Request&)> make) {
  Sections()[name] = std::move(make);
}

}  // namespace game::devserver
