#include "battle/battle.h"

#include <algorithm>

namespace game {
namespace {

constexpr double kStrikes = 3000;  // ms; who is struck sees it later, too

}  // namespace

Battle::Battle(Match& match, BeatmapModel chart, double length, PlayView& view, Kind kind)
    : match(match),
      speed(chart.Speed > 0 ? chart.Speed : 1),
      length(length > 0 ? length : kUnknownLength),
      timeline(std::move(chart), match.Self().side),
      kind_(kind),
      lanes_(timeline, *this, view, speed, LanePlay::Rival::Somebody) {
  const int64_t own = timeline.Steps(timeline.side, true);
  done.reserve(size_t(own));
  for (const Fighter& fighter : match.fighters) {
    const bool here = &fighter == &match.Self(), sings = kind == Song || fighter.record || (fighter.id.empty() && !own);
    Part& part = parts_.emplace_back();
    if (kind == Song) part.steps = timeline.Steps(fighter.side, here || fighter.live);
    else part.bonus.score = fighter.tally.score;  // without steps it stays so
    if (!here && !fighter.live && sings) part.coming = Perform(timeline, fighter, kind == Bonus);
  }
}

void Battle::Frame(double now) {
  lanes_.Frame(now);
  now_ = now;
  for (Fighter& fighter : match.fighters) {
    Part& part = PartOf(fighter);
    while (part.next < part.coming.size() && part.coming[part.next].at <= now) {
      Hit& hit = part.coming[part.next++];
      TallyOf(fighter).Judge(hit, match.FullScore(), part.steps);
      Apply(fighter, hit);
    }
  }
  if (now > length + kAfterSong) over_ = true;
  if (!over_) lanes_.Judge(now);
  Tell([&](Mechanic& m) { m.Frame(now); });
}

void Battle::Lanes(const std::array<bool, kLaneCount>& down, double now) {
  if (now <= 0 || over_) return;
  now_ = now;
  Fighter& self = match.Self();
  for (int lane = 0; lane < kLaneCount; ++lane)
    if (match.free_touches && down[lane] && !down_[lane])
      Tell([&](Mechanic& m) {
        m.Judged(self,
                 {.kind = Hit::Touch,
                  .lane = GameDetailKeyType(lane),
                  .at = int(now),
                  .score = self.tally.score,
                  .combo = self.tally.combo,
                  .role = self.role},
                 nullptr);
      });
  down_ = down;
  lanes_.Lanes(down, now);
}

// A hold is worth its head and each check point that it was held over. Its end changes nothing.
void Battle::Count(Note& note, double now) {
  now_ = now;  // a part of a long frame
  if (note.IsCPUCell()) return;
  const InnerHitResult result = (note.IsHold() ? note.head : note.result).innerHitResult;
  if (note.action->IsInvalidNode()) {
    if (std::exchange(note.counted_results, 1) == 0) Tell([&](Mechanic& m) { m.JudgedFree(note, result); });
    return;
  }
  const bool missed = result == InnerHitResult::Miss;
  const int steps = missed ? 1 : note.ValidScoreResultTotalCount();
  if (steps <= note.counted_results) return;
  note.counted_results = steps;

  Fighter& self = match.Self();
  const double at = missed ? std::min(now, double(note.ts) + kGoodWindow + 1) : now;
  Hit hit{.lane = note.lane,
          .ts = int(note.ts),
          .at = int(at),
          .check = steps > 1 ? note.next_check - 1 : 0,
          .result = result,
          .effect = steps > 1 ? 0 : int(note.effectType)};
  if (steps == 1 && !missed && note.action->actionFlag == NoteActionFlag::SwitchBF) self.role = self.NextRole();
  hit.role = self.role;
  TallyOf(self).Judge(hit, match.FullScore(), PartOf(self).steps);
  Count(self, hit, &note);
}

void Battle::Apply(Fighter& by, Hit hit) {
  hit.score = std::clamp<double>(hit.score, 0, match.FullScore());
  hit.phase_score = std::min(hit.phase_score, HitScore(InnerHitResult::Perfect) * int(timeline.NodeCount));
  by.role = hit.role;
  Count(by, hit, &by == &match.fighters[match.shown] ? lanes_.Play(hit) : nullptr);
}

void Battle::Count(Fighter& by, Hit& hit, const Note* note) {
  if (hit.kind == Hit::Judged) TallyOf(by).Take(hit);
  if (hit.kind == Hit::Judged && kind_ == Song) {
    by.reached = std::max(by.reached, hit.ts);
    if (const int phase = match.PhaseAt(hit.ts); phase >= 0) {
      int& points = by.phase_points[phase];
      hit.phase_score = points = std::max(points, by.live ? hit.phase_score : points + HitScore(hit.result));
    }
  }
  if (&by == &match.Self()) done.emplace_back(hit, note);  // before anybody hears of it
  if (hit.kind == Hit::Judged) Tell([&](Mechanic& m) { m.Counted(by, hit); });
  const bool cut_off = alone || (by.record && match.Self().presence != Presence::Here);
  if (cut_off && &by != &match.Self()) return;
  if (now_ - hit.at <= (hit.effect ? kStrikes : patience)) Tell([&](Mechanic& m) { m.Judged(by, hit, note); });
}

void Battle::Leave(Fighter& who) {
  Part& part = PartOf(who);
  part.coming = Perform(timeline, {.id = who.id, .side = who.side});  // nothing
  const auto left = std::ranges::upper_bound(part.coming, who.reached, {}, &Hit::ts);
  part.next = size_t(left - part.coming.begin());
}

const Tally& Battle::TallyOf(const Fighter& by) const {
  return kind_ == Song ? by.tally : parts_[size_t(&by - match.fighters.data())].bonus;
}

}  // namespace game
