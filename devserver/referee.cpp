#include "devserver/referee.h"

#include <algorithm>

#include "devserver/phases.h"
#include "devserver/rooms.h"

namespace game::devserver {

constexpr int kLevels = 2, kScores = 3;  // GlobalMessage::type
constexpr int kMostCombo = 1'000'000;    // as players take it from each other

bool Referee::Judges(const Room& room) {
  return std::ranges::count_if(room.seats, [](const Seat& seat) { return !seat.bot && seat.online != Seat::Left; }) > 1;
}

// Each player knows his own points best; of those whom the server sings anybody may tell.
void Referee::Hear(Room& room, const std::string& player, const Datagram& datagram) {
  const auto is_bot = [&](const std::string& id) {
    const auto seat = std::ranges::find(room.seats, id, &Seat::Id);
    return seat != room.seats.end() && seat->bot;
  };
  const auto by = std::ranges::find(room.seats, player, &Seat::Id);
  for (const Batch& batch : datagram.batches) {
    for (const Hit& hit : batch.hits) {
      combos_[player] = std::clamp(hit.combo, 0, kMostCombo);
      if (by != room.seats.end()) by->reached = hit.score;
    }
    for (const PlayMark& mark : batch.marks) {
      if (mark.kind != PlayMark::PhaseOver) continue;
      auto& known = points_[mark.phase];
      const auto before = known;
      for (const auto& [id, points] : mark.scores)
        if (id == player || is_bot(id)) known[id] = std::max(known[id], points);
      if (known != before) room.Announce({.type = kScores, .phase = mark.phase, .phase_scores = known});
    }
  }
  int sum = 0;
  for (const auto& [id, combo] : combos_) sum += combo;
  const auto level = static_cast<int>(std::ranges::count_if(kLevelsUp, [&](int mark) { return sum >= mark; }));
  if (level <= level_) return;
  level_ = level;
  room.Announce({.type = kLevels, .npc_levels = {level, level}});
}

}  // namespace game::devserver
