// The player's emoticons, in the order in which he keeps them.

#include "devserver/belongings.h"
#include "devserver/prizes.h"

namespace game::devserver {
namespace {

struct Drawer {
  static constexpr const char* kKept = "emoticons";
  struct Place {
    std::string id;
    EmoticonInfoModel::EmoticonState state{};
    int64_t used = 0;
    void Json(JsonFields& f) { f("id", id)("state", state)("used", used); }
  };
  std::vector<Place> places;
  void Json(JsonFields& f) { f("places", places); }
};

const Route list("GET", "/korvandel/emoticon/list", [](const Request& request) {
  std::vector<Drawer::Place> places = request.Mine<Drawer>().places;
  for (const auto& [thing, since] : request.Mine<Belongings>().since) {
    const std::string id = thing.substr(thing.find('/') + 1);
    const bool placed = std::ranges::find(places, id, &Drawer::Place::id) != places.end();
    if (thing.starts_with("emoticon/") && !placed && Drawn("emoticon " + id)) places.push_back({id});
  }
  Json items = Json::Array{};
  for (const Drawer::Place& place : places) {
    EmoticonInfoModel emoticon = Emoticon(request, place.id);
    emoticon.State = place.state;
    emoticon.UsedTs = place.used;
    items.Add(platform::WriteJson(emoticon));
  }
  return Lasting(Ok(Json::Object{{"items", items}}));
});

const Route sync("POST", "/korvandel/emoticon/sync", [](const Request& request) {
  auto& places = request.Mine<Drawer>().places;
  places.clear();
  for (const Json& item : request.body["items"].Items()) {
    const auto emoticon = platform::FromJson<EmoticonInfoModel>(item);
    if (Owns(request, "emoticon/" + emoticon.EID)) places.push_back({emoticon.EID, emoticon.State, emoticon.UsedTs});
  }
  return Ok();
});

}  // namespace
}  // namespace game::devserver
