// What the game may advertise, and where. Nothing, until the setting "ads" is on.

#include "devserver/control.h"

namespace game::devserver {
namespace {

struct Placement {
  const char *name, *format;
  int type;  // of the format
};
constexpr Placement kPlacements[] = {{"manual_ad", "reward_video", 1},
                                     {"fast_ad", "reward_video", 1},
                                     {"passive_ad", "interstitial", 0},
                                     {"open_ad", "open", 4}};

const Route units("GET", "/app_config/advertise", [](const Request& request) {
  Json all = Json::Object{};
  for (const Placement& place : kPlacements) {
    if (!Setting(request, "ads").Bool()) break;
    const Json unit = Json::Object{{"max", Json::Object{{"id", std::string("local_") + place.name}}}};
    const Json source = Json::Object{{"source", "max"}, {"type", place.type}};
    all.Set(place.name, Json::Object{{"disable", false}, {place.format, unit}, {"mediation", Json::Array{source}}});
  }
  return Lasting(Ok(all));
});

}  // namespace
}  // namespace game::devserver
