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
  const FreePlayModel song = FreeSong(request);
  return song.MetaModel.Sid.empty() ? Refuse(6, "There is no song today.") : Ok(platform::WriteJson(song));
});

// Of those that are closed to him; null once none is.
const Song* SongOfToday(const Request& request) {
  std::string& today = TodayOf(request).song;
  const auto chosen = std::ranges::find(Songs(), today, &Song::id);
  if (chosen != Songs().end()) return &*chosen;
  std::vector<const Song*> closed;
  for (const Song& song : Songs())
    if (!IsOpen(request, song)) closed.push_back(&song);
  if (closed.empty()) return nullptr;
  const Song* song = closed[static_cast<size_t>(SpanOf(request).number) % closed.size()];
  today = song->id;
  return song;
}

}  // namespace

FreePlayModel FreeSong(const Request& request) {
  FreePlayModel offer;
  const Song* song = SongOfToday(request);
  if (!song) return offer;
  const Today& today = TodayOf(request);
  static_cast<StageModel&>(offer) = GroupOf(request, *song);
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
