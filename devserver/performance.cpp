#include "devserver/performance.h"

#include <algorithm>
#include <cmath>

#include "platform/data/files.h"

namespace game::devserver {
namespace {

constexpr float kShares[] = {-1, 0.5f, 0.75f, 1};              // of a step's points: miss, good, great, perfect
constexpr int kFast = 300, kLongHold = 700, kAfterHold = 500;  // ms

bool Belongs(const Timeline& chart, PlayType side, const Note& note) {
  if (note.action->IsInvalidNode()) return false;
  return side == chart.side ? !note.IsCPUCell() : note.action->GetHitType() == NotesOf(side);
}

// How hard a note is after the one before, from 0 on.
double Strain(const Note& note, const Note* before) {
  if (!before) return 0;
  const auto pause = static_cast<double>(note.ts - before->end);
  double strain = note.ts > before->ts ? std::clamp((kFast - pause) / kFast, 0.0, 1.0) : 0.3;  // a chord
  if (before->end - before->ts >= kLongHold && pause < kAfterHold) strain += 0.6;
  return strain;
}

}  // namespace

PlayType Other(PlayType side) { return side == PlayType::Boss ? PlayType::Bf : PlayType::Boss; }

Timeline ChartOf(const std::string& sid, PlayType player, const std::vector<int>& marks) {
  const Song& song = *SongOf(sid);
  const Song::Version& version = *std::ranges::find(song.versions, sid, &Song::Version::sid);
  const std::string file = platform::ContentDirectory() + "/songs/" + song.folder + "/" + version.chart;
  const std::string text = platform::ReadFile(file);
  BeatmapModel chart = StageJsonParser::ParseFromJsonString(marks.empty() ? text : Marked(text, marks));
  if (!marks.empty())
    std::erase_if(chart.Actions, [](const auto& note) { return note.actionFlag == NoteActionFlag::Fire; });
  return Timeline(std::move(chart), player);
}

Total ScoreOf(const Timeline& chart, PlayType side, const Performance& performance) {
  std::map<std::pair<int, int>, const Performance::Action*> actions;  // by time and lane of the note
  for (const auto& action : performance.actions) actions.try_emplace({action.ts, action.key}, &action);
  const float full = static_cast<float>(DifficultyOf(performance.sid)) * 1000;
  Total total{.step = full / static_cast<float>(std::max<int64_t>(chart.Steps(side, side == chart.side), 1))};
  std::vector<std::pair<int64_t, InnerHitResult>> hits;  // by time
  for (const Note& note : chart.notes) {
    if (!Belongs(chart, side, note)) continue;
    const auto found = actions.find({note.action->ts, note.action->keyValue});
    const auto result = found == actions.end() ? InnerHitResult::Miss : InnerHitResult(found->second->hit_result);
    if (!IsValidScore(result)) {
      hits.emplace_back(note.ts + static_cast<int64_t>(kGoodWindow), InnerHitResult::Miss);
      continue;
    }
    hits.emplace_back(found->second->ts_hit_offset, result);
    const int passed = found->second->hit_check_count;
    for (int check = 1; check <= (passed < 0 ? note.check_count : std::min(passed, note.check_count)); ++check)
      hits.emplace_back(note.CheckTime(check), InnerHitResult::Perfect);
  }
  std::ranges::sort(hits);
  for (const auto& [at, result] : hits) {
    const float share = kShares[static_cast<int>(result) - static_cast<int>(InnerHitResult::Miss)];
    total.score = std::clamp(total.score + share * total.step, 0.f, full);
    ++total.counts[result];
  }
  return total;
}

bool AddsUp(const Timeline& chart, const Json& play) {
  const int64_t perfect = play["perfect"].Int(), great = play["great"].Int(), good = play["good"].Int(),
                miss = play["miss"].Int(), steps = chart.Steps(chart.side, true);
  if (std::min({perfect, great, good, miss}) < 0 || perfect + great + good + miss > steps) return false;
  const double step = 1000.0 * DifficultyOf(play["sid"].String()) / static_cast<double>(std::max<int64_t>(steps, 1));
  const double most =
      step * (static_cast<double>(perfect) + 0.75 * static_cast<double>(great) + 0.5 * static_cast<double>(good));
  const double least = std::max(most - step * static_cast<double>(miss), 0.0);
  const auto score = static_cast<double>(play["score"].Int());
  return score >= least - 1 && score <= most + 1;
}

Performance Sing(const std::string& sid, PlayType side, double skill, std::mt19937& dice) {
  const Timeline chart = ChartOf(sid, Other(side));
  Performance performance{.sid = sid, .role = NotesOf(side)};
  const auto happens = [&](double chance) { return std::bernoulli_distribution(std::clamp(chance, 0.0, 1.0))(dice); };
  const double fault = 1 - skill, habit = std::normal_distribution(0.0, 12.0)(dice);  // ms early or late
  double shaken = 0;
  bool slipped = false;  // nobody is perfect
  const Note* before = nullptr;
  for (const Note& note : chart.notes) {
    if (!Belongs(chart, side, note)) continue;
    const double strain = Strain(note, before) + shaken;
    before = &note;
    double offset = std::normal_distribution(habit, 22 + 55 * fault + 25 * fault * strain)(dice);
    if (!slipped && !note.IsHold() && note.ts > chart.notes.back().ts / 2) {
      slipped = true;
      offset = kGreatWindow - 5;
    }
    if (happens(fault * fault * 0.3 + fault * strain * 0.35) || JudgeOffset(offset) == InnerHitResult::None) {
      shaken = 0.4;
      continue;
    }
    shaken = 0;
    const auto touch = static_cast<int>(std::lround(static_cast<double>(note.ts) + offset));
    Performance::Action action{.ts = note.action->ts,
                               .key = note.action->keyValue,
                               .ts_hit_offset = touch,
                               .hit_result = static_cast<int>(JudgeOffset(offset))};
    if (note.IsHold()) {
      const bool lets_go = note.check_count > 1 && happens(fault * 0.9);
      action.hit_result = static_cast<int>(InnerHitResult::Perfect);
      action.hit_check_count =
          lets_go ? std::uniform_int_distribution(1, note.check_count - 1)(dice) : note.check_count;
      action.ts_hit_end = static_cast<int>(lets_go ? note.CheckTime(action.hit_check_count) + 40 : note.end);
    }
    performance.actions.push_back(action);
  }
  return performance;
}

}  // namespace game::devserver
