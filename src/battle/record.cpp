#include "battle/record.h"

#include <algorithm>
#include <limits>
#include <map>

#include "battle/battle.h"
#include "platform/system/device.h"

namespace game {
namespace {

constexpr int kMissed = int(kGoodWindow) + 1;  // ms after its time an untouched note is missed

bool Judged(int result) { return result >= int(InnerHitResult::Miss) && result <= int(InnerHitResult::Perfect); }

InnerHitResult ResultOf(const HitRecord::Action& action) {
  if (action.ts_hit_offset < 0) return InnerHitResult::Miss;
  if (Judged(action.hit_result)) return InnerHitResult(action.hit_result);
  const InnerHitResult result = JudgeOffset(double(action.ts_hit_offset) - action.ts);
  if (result == InnerHitResult::None) return InnerHitResult::Miss;
  return action.ts_hit_end > 0 ? InnerHitResult::Perfect : result;
}

// What a record says of each note, by time and lane.
class Actions {
 public:
  Actions(const Fighter& fighter, bool all) : perfect_(fighter.id.empty() && !fighter.record) {
    if (!fighter.record || (!all && fighter.record->role != NotesOf(fighter.side))) return;
    for (const HitRecord::Action& action : fighter.record->actions)
      actions_.insert_or_assign({action.ts, action.key}, action);
  }

  HitRecord::Action Take(const Note& note) {  // each once
    const BeatmapActionModel& of = *note.action;
    if (perfect_) return {.ts_hit_offset = std::max(of.ts, 0), .hit_result = int(InnerHitResult::Perfect)};
    const auto found = actions_.extract(std::pair(of.ts, of.keyValue));
    return found ? found.mapped() : HitRecord::Action{.ts_hit_offset = -1};
  }

 private:
  const bool perfect_;
  std::map<std::pair<int, int>, HitRecord::Action> actions_;
};

int Ms(double time) { return int(std::min<double>(time, std::numeric_limits<int>::max())); }

// Without a number it was held until its end, or until the player let go.
bool Held(const HitRecord::Action& action, const Hit& check) {
  if (action.hit_check_count >= 0) return check.check <= action.hit_check_count;
  return action.ts_hit_end <= 0 || check.at < action.ts_hit_end + kCheckWindow;
}

void PlayNote(const Note& note, const HitRecord::Action& action, std::vector<Hit>& hits) {
  const double ts = double(note.ts), touched = action.ts_hit_offset;
  Hit hit{.lane = note.lane, .ts = int(note.ts), .at = Ms(ts + kMissed), .result = ResultOf(action)};
  if (!IsValidScore(hit.result)) return hits.push_back(hit);
  hit.at = Ms(note.IsHold() ? touched : touched + 1);
  hit.role = note.action->actionFlag == NoteActionFlag::SwitchBF;
  hits.push_back(hit);
  hit.role = 0;
  for (hit.check = 1; hit.check <= note.check_count; ++hit.check) {
    hit.at = Ms(std::max(touched, ts + double(note.check_interval) * hit.check - kCheckWindow));
    if (!Held(action, hit)) return;
    hits.push_back(hit);
  }
}

}  // namespace

std::vector<Hit> Perform(const Timeline& song, const Fighter& fighter, bool all) {
  Actions actions(fighter, all);
  std::vector<Hit> hits;
  for (const Note& note : song.notes) {
    if ((!all && note.action->GetHitType() != NotesOf(fighter.side)) || note.action->IsInvalidNode()) continue;
    PlayNote(note, actions.Take(note), hits);
  }
  std::ranges::stable_sort(hits, {}, &Hit::at);
  static const std::vector<int> kNone;
  const std::vector<int>& changes = fighter.record ? fighter.record->changes : kNone;
  auto change = changes.begin();
  int role = 0;
  for (Hit& hit : hits) {
    for (; change != changes.end() && *change < hit.at; ++change) role = fighter.NextRole(role);
    hit.role = role = hit.role ? fighter.NextRole(role) : role;  // some bring the next character
  }
  return hits;
}

HitRecord RecordOf(const Battle& battle) {
  const StageMetaModel& stage = battle.match.stage;
  HitRecord record{.client_version = platform::Device().version,
                   .sid = stage.Sid,
                   .bm_md5 = stage.Beatmap.MD5,
                   .role = NotesOf(battle.timeline.side)};
  std::map<const Note*, size_t> holds;  // their actions
  for (const auto& [hit, note] : battle.done) {
    const int key = note->action->keyValue;
    if (hit.result == InnerHitResult::Miss) {
      record.miss_events.push_back({hit.ts, key});
      record.combo_events.push_back({Ms(double(hit.ts) + kMissed), 0});
    } else if (hit.check > 0) {
      HitRecord::Action& hold = record.actions[holds.at(note)];
      hold.ts_hit_end = note->result.IsNone() ? hit.at : int(note->result.timestamp);
      ++hold.hit_check_count;
      record.combo_events.push_back({hit.ts + note->check_interval * hold.hit_check_count, hit.combo});
    } else {
      const bool hold = note->IsHold();
      if (hold) holds[note] = record.actions.size();
      record.actions.push_back({.ts = hit.ts,
                                .key = key,
                                .ts_hit_offset = hit.at,
                                .ts_hit_end = hold ? hit.at : 0,
                                .hit_result = int(hit.result),
                                .hit_check_count = hold ? 0 : -1});
      record.combo_events.push_back({hit.at, hit.combo});
    }
  }
  for (const auto& [ts, emoticon] : battle.said) {
    record.emoticon_info.emplace(emoticon.EID, emoticon);
    record.emoticon_send_actions.push_back({ts, emoticon.EID});
  }
  return record;
}

void HitRecord::Action::Json(platform::JsonFields& f) {
  f("ts", ts)("key", key)("ts_hit_offset", ts_hit_offset)("ts_hit_end", ts_hit_end);
  f("hit_result", hit_result)("hit_check_count", hit_check_count);
}
void HitRecord::Missed::Json(platform::JsonFields& f) { f("ts", ts)("key", key); }
void HitRecord::Said::Json(platform::JsonFields& f) { f("ts", ts)("eid", eid); }
void HitRecord::Combo::Json(platform::JsonFields& f) { f("ts", ts)("combo", combo); }
void HitRecord::Json(platform::JsonFields& f) {
  f("client_version", client_version)("miss_expire", miss_expire)("sid", sid)("bm_md5", bm_md5);
  f.Vital("role", role).Vital("actions", actions);
  f("miss_events", miss_events)("combo_events", combo_events);
  f("emoticon_info", emoticon_info)("emoticon_send_actions", emoticon_send_actions);
}

}  // namespace game
