#include "devserver/free_song.h"

#include "devserver/plays.h"
#include "devserver/songs.h"

namespace game::devserver {
namespace {

constexpr int kPlaysForFreeSong = 3;

struct Today {
  static constexpr const char* kKept = "today";
  int64_t day = 0;  // since 1970
  int plays = 0;
  bool taken = false;
  void Json(JsonFields& f) { f("day", day)("plays", plays)("taken", taken); }
};

Today& TodayOf(const Request& request) {
  Today& today = request.Mine<Today>();
  if (const int64_t day = request.Now() / kDay; today.day != day) today = {.day = day};
  return today;
}

const PlayListener count([](const Request& request, const CountedPlay&, Json&) { ++TodayOf(request).plays; });

const Route free("GET", "/korvandel/stage/free", [](const Request& request) {
  if (Songs().empty()) return Refuse(6, "There is no song today.");
  return Ok(platform::WriteJson(FreeSong(request)));
});

}  // namespace

FreePlayModel FreeSong(const Request& request) {
  const Today& today = TodayOf(request);
  const Song& song = Songs()[static_cast<size_t>(today.day) % Songs().size()];
  FreePlayModel offer;
  static_cast<StageModel&>(offer) = GroupOf(request, song);
  offer.Restriction = RestrictionModel{.UnlockType = RestrictionModel::DailyFree, .UnlockStatus = today.taken};
  offer.expiration = (today.day + 1) * kDay;
  if (request.Query("free_song_policy") == "1") {  // the player earns the song by playing
    offer.Progress = FreePlayProgressModel{std::min(today.plays, kPlaysForFreeSong), kPlaysForFreeSong};
    offer.Unlock = FreePlayProgressModel{today.taken, 1};
  }
  return offer;
}

bool TakeFreeSong(const Request& request, const Song& song) {
  const FreePlayModel offer = FreeSong(request);
  if (offer.MetaModel.Aid != song.id || offer.GetState() == FreePlayModel::State::Progressing) return false;
  return TodayOf(request).taken = true;
}

}  // namespace game::devserver
