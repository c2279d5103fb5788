#include "mechanics/burst.h"

#include <algorithm>

#include "mechanics/strike.h"

namespace game {
namespace {

constexpr int kWindow = 3000, kNotice = 500;  // ms: they begin so soon, but not at once
constexpr size_t kMany = 8;                   // notes there: enough without more
constexpr int kRun = 9;                       // quarters of a beat
constexpr int kNear = 100;                    // ms between a stroke and any other note
constexpr double kEighth = 60'000 / 230. / 2;
constexpr const char* kPatterns[] = {"0213231201021323", "3201302310213023", "0210213213102130",
                                     "3132023102013102", "1020312103132013", "3120120320310312"};

void Roll(Timeline& song, const Note& after, int pause, std::string_view seed) {
  const std::string_view lanes = kPatterns[HashOf(std::string(seed) + std::to_string(after.ts)) % std::size(kPatterns)];
  for (size_t i = 0; i < lanes.size(); ++i) {
    BeatmapActionModel stroke = *after.action;
    stroke.ts = int(after.ts) + pause + int(double(i) * kEighth);
    stroke.keyValue = lanes[i] - '0';
    stroke.at = stroke.duration = 0;
    stroke.actionFlag = NoteActionFlag::Normal;
    const bool free = std::ranges::none_of(song.notes, [&](const Note& note) {
      return !note.IsCPUCell() && note.ts - kNear < stroke.ts && stroke.ts < note.end + kNear;
    });
    if (free) song.Add(stroke).effectType = EffectNodeType::DPS;
  }
}

}  // namespace

bool TurnIntoStrokes(Timeline& song, double now, int beat_ms, std::string_view seed) {
  std::vector<Note*> next;
  for (Note& note : song.notes) {
    const bool plain =
        note.effectType == EffectNodeType::Normal && !note.action->IsInvalidNode() && !note.action->IsShieldNode();
    if (plain && !note.IsCPUCell() && double(note.ts) > now + kNotice && double(note.ts) <= now + kWindow)
      next.push_back(&note);
  }
  if (next.empty()) return false;
  const int quarter = beat_ms / 4;
  const auto first = std::ranges::find_if_not(next, &Note::IsHold);
  for (Note* note : next) {
    const bool runs = first != next.end() && !note->IsHold() && note->lane == (*first)->lane &&
                      note->ts >= (*first)->ts && note->ts <= (*first)->ts + kRun * quarter;
    if (next.size() >= kMany || runs) note->effectType = EffectNodeType::DPS;
  }
  if (next.size() < kMany) Roll(song, first == next.end() ? *next.front() : **first, quarter, seed);
  return true;
}

}  // namespace game
