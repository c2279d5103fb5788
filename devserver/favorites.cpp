#include "devserver/favorites.h"

#include "devserver/songs.h"

namespace game::devserver {
namespace {

struct Favorites {
  static constexpr const char* kKept = "favorites";
  std::map<std::string, int64_t> since;  // by sid
  void Json(JsonFields& f) { f("since", since); }
};

const Route favorites("GET", "/korvandel/favorite/list", [](const Request& request) {
  Json items = Json::Array{};
  for (const auto& [sid, since] : request.Mine<Favorites>().since)
    if (const Song* song = SongOf(sid)) items.Add(platform::WriteJson(GroupOf(request, *song).SelectForSid(sid)));
  return Ok(Json::Object{{"items", items}});
});

// Answers the ids that it changed.
Reply ChangeFavorites(const Request& request, bool add) {
  auto& favorites = request.Mine<Favorites>().since;
  Json changed = Json::Array{};
  for (const Json& sid : request.body["sids"].Items()) {
    const bool known = SongOf(sid.String()) != nullptr;
    if (add ? known && favorites.emplace(sid.String(), request.Now()).second : favorites.erase(sid.String()) > 0)
      changed.Add(sid);
  }
  return Ok(Json::Object{{"sids", changed}});
}
const Route add("POST", "/korvandel/favorite/add", [](const Request& r) { return ChangeFavorites(r, true); });
const Route remove("POST", "/korvandel/favorite/delete", [](const Request& r) { return ChangeFavorites(r, false); });

}  // namespace

int64_t FavoriteSince(const Request& request, const std::string& sid) {
  const auto& favorites = request.Mine<Favorites>().since;
  const auto since = favorites.find(sid);
  return since == favorites.end() ? 0 : since->second;
}

}  // namespace game::devserver
