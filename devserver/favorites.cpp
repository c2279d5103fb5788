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

// Answers the ids that are as asked now: who asks again because the reply was lost hears that it is done.
Reply ChangeFavorites(const Request& request, bool add) {
  auto& favorites = request.Mine<Favorites>().since;
  Json done = Json::Array{};
  for (const Json& sid : request.body["sids"].Items()) {
    if (!SongOf(sid.String())) continue;
    if (add) favorites.emplace(sid.String(), request.Now());
    else favorites.erase(sid.String());
    done.Add(sid);
  }
  return Ok(Json::Object{{"sids", done}});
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
