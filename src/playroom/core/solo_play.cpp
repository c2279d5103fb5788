#include "playroom/core/solo_play.h"

#include <algorithm>
#include <utility>

namespace game {

SoloPlay::SoloPlay(BeatmapModel chart, const SoloSetup& setup, SoloRoom& room)
    : speed(chart.Speed > 0 ? chart.Speed : 1),
      timeline(std::move(chart), setup.side),
      score(timeline, setup.hp, setup.challenge, room),
      states(room),
      room_(room),
      length_(setup.length),
      lanes_(timeline, *this, room, speed) {}

void SoloPlay::Frame(double now) {
  lanes_.Frame(now);
  if (now > std::max(length_, 0.0) + kAfterSong && !std::exchange(song_over_, true)) room_.SongOver();
  if (states.Current() == PlayState::Playing) lanes_.Judge(now);
}

void SoloPlay::Lanes(const std::array<bool, kLaneCount>& down, double now) {
  if (now != 0 && states.Current() == PlayState::Playing) lanes_.Lanes(down, now);
}

double SoloPlay::Percent(double now) const {
  return length_ > 0 ? 100 * now / length_ : std::min(100 * now / kUnknownLength, 100.0);
}

void SoloPlay::Count(Note& note, double now) {
  if (states.Current() == PlayState::Playing && score.DealRecord(note, now)) room_.NoteRecorded(note);
}

}  // namespace game
