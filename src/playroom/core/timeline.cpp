#include "playroom/core/timeline.h"

#include <algorithm>
#include <unordered_map>

namespace game {
namespace {
using Roles = BeatmapAmbientModel::RoleAnimationType;

// Which characters play the notes, as the stage events change it over the song.
class CharacterState {
 public:
  CharacterState(const std::vector<BeatmapAmbientModel>& events, int first_note) : events_(events) {
    if (events.empty() || events[0].ts >= first_note) return;
    for (current_ = 0;; ++current_) {
      const BeatmapAmbientModel& event = events[current_];
      if (event.ts >= first_note) return;
      TakeOthers(event);
      if (TakeRoles(event) || current_ + 1 == events.size()) return;
    }
  }

  void AdvanceTo(int ts) {
    while (current_ + 1 < events_.size() && ts >= events_[current_].ts) {
      TakeOthers(events_[current_]);
      if (ts < events_[current_ + 1].ts) return;
      TakeRoles(events_[++current_]);
    }
  }

  Roles roles = Roles::None;
  const std::vector<int>* others = nullptr;

 private:
  void TakeOthers(const BeatmapAmbientModel& event) {
    if (event.OtherTypes) others = &*event.OtherTypes;
  }
  bool TakeRoles(const BeatmapAmbientModel& event) {
    if (event.CurrentRoleAnimationType() == Roles::NoAction) return false;
    roles = event.CurrentRoleAnimationType();
    return true;
  }

  const std::vector<BeatmapAmbientModel>& events_;
  size_t current_ = 0;
};

}  // namespace

Timeline::Timeline(BeatmapModel chart, PlayType side) : side(side), chart_(std::move(chart)) {
  notes.reserve(chart_.Actions.size());
  std::unordered_map<int64_t, int> taps;
  for (BeatmapActionModel& action : chart_.Actions) {
    action.nodeID = int(notes.size());
    action.bpm = chart_.Bpm;
    const Note& note = notes.emplace_back(action, side);
    if (!note.IsHold()) ++taps[note.ts];
  }
  std::sort(notes.begin(), notes.end(), [](const Note& a, const Note& b) {
    return a.ts != b.ts ? a.ts < b.ts : a.action < b.action;  // notes of the same time keep the order of the chart
  });

  CharacterState characters(chart_.Ambients, notes.empty() ? 0 : int(notes.front().ts));
  for (Note& note : notes) {
    characters.AdvanceTo(int(note.ts));
    note.RoleAnimationType = characters.roles;
    note.OtherTypes = characters.others;
    const auto same_time = taps.find(note.ts);
    note.DualPressure = same_time != taps.end() && same_time->second > 1;
    NodeCount += note.CheckPointCount();
    if (!note.IsCPUCell()) SelfNodeCount += note.CheckPointCount();
  }
  for (const BeatmapAmbientModel& event : chart_.Ambients)
    if (event.ts >= 0) ambient.push_back(&event);
}

int64_t Timeline::Steps(PlayType side, bool shared, int from, int to) const {
  int64_t steps = 0;
  for (const Note& note : notes) {
    if (note.ts < from || note.ts > to) continue;
    const HitType whose = note.action->GetHitType();
    const bool own = whose == NotesOf(side) || (shared && (whose == HitType::ALL || NotesOf(side) == HitType::ALL));
    if (own && !note.action->IsInvalidNode()) steps += note.CheckPointCount();
  }
  return steps;
}

Note& Timeline::Add(BeatmapActionModel action) {
  action.isGenerateNode = true;
  action.nodeID = int(notes.size() + added.size());
  Note& note = added.emplace_back(added_actions_.emplace_back(std::move(action)), side);
  const auto later = std::ranges::upper_bound(notes, note.ts, {}, &Note::ts);
  if (later == notes.begin()) return note;
  note.RoleAnimationType = std::prev(later)->RoleAnimationType;
  note.OtherTypes = std::prev(later)->OtherTypes;
  return note;
}

}  // namespace game
