#include "devserver/free_song.h"

#include <algorithm>

#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/songs.h"

namespace game::devserver {
namespace {

constexpr int kPlaysForFreeSong = 3;

struct Today {
  int plays = 0;
  bool taken = false;
  std::string song;
  void Json(JsonFields& f) { f("plays", plays)("taken", taken)("song", song); }
};
struct Days : Periods<Today> {
  static constexpr const char* kKept = "today";
};
Today& TodayOf(const Request& request) { return request.Mine<Days>().Of(SpanOf(request).number); }

const PlayListener count([](const Request& request, const CountedPlay&, Json&) { ++TodayOf(request).plays; });

const Route free("GET", "/korvandel/stage/free", [](const Request& request) {
  if (Songs().empty()) return Refuse(6, "There is no song today.");
  return Ok(platform::WriteJson(FreeSong(request)));
});

// Of those that are closed to him, as long as there are any.
const Song& SongOfToday(const Request& request) {
  std::string& today = TodayOf(request).song;
  const auto chosen = std::ranges::find(Songs(), today, &Song::id);
  if (chosen != Songs().end()) return *chosen;
  std::vector<const Song*> closed, all;
  for (const Song& song : Songs()) {
    all.push_back(&song);
    if (!IsOpen(request, song)) closed.push_back(&song);
  }
  const auto& offers = closed.empty() ? all : closed;
  const Song& song = *offers[static_cast<size_t>(SpanOf(request).number) % offers.size()];
  today = song.id;
  return song;
}

}  // namespace

FreePlayModel FreeSong(const Request& request) {
  const Song& song = SongOfToday(request);
  const Today& today = TodayOf(request);
  FreePlayModel offer;
  static_cast<StageModel&>(offer) = GroupOf(request, song);
  offer.Restriction = RestrictionModel{.UnlockType = RestrictionModel::DailyFree, .UnlockStatus = today.taken};
  offer.expiration = SpanOf(request).end;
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
