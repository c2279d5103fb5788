#include "chart.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <sstream>

namespace {

constexpr int kLanes = 4;
constexpr double kPhraseRest = 2;  // beats of silence that end a phrase
constexpr double kForgotten = 1;   // seconds after which nobody compares a note with the one before
constexpr double kTurn = 8;        // beats without a side's voice that end its turn

struct Tap {
  const Sung* sung;
  double at, next;  // seconds
  double place;     // 0 to 3: how high it lies in its phrase
  int lane = 0;
};

bool SamePhrase(const Sung& one, const Sung& next) {
  return one.side == next.side && next.beat - one.beat - one.beats < kPhraseRest;
}

// Strong beats, accents, long notes and the first of a phrase matter most.
double Weight(const std::vector<Sung>& sung, size_t i) {
  const Sung& note = sung[i];
  double weight = 0;
  for (const double grid : {4.0, 2.0, 1.0, 0.5})
    if (std::abs(std::remainder(note.beat, grid)) < 0.01) weight += 1;
  if (note.accent) weight += 1.5;
  if (note.beats >= 1) weight += 0.75;
  if (i == 0 || !SamePhrase(sung[i - 1], note)) weight += 1.5;
  return weight;
}

std::vector<Tap> Choose(const Score& score, const Level& level) {
  const std::vector<Sung>& sung = score.sung;
  std::vector<std::pair<double, size_t>> order;
  for (size_t i = 0; i < sung.size(); ++i) order.push_back({-Weight(sung, i), i});
  std::ranges::sort(order);
  std::vector<double> at(sung.size());
  for (size_t i = 0; i < sung.size(); ++i) at[i] = score.Seconds(sung[i].beat);
  std::vector<bool> chosen(sung.size());
  for (const auto& [weight, i] : order) {
    bool room = true;
    for (size_t j = i; room && j-- > 0 && at[i] - at[j] < level.gap;) room = !chosen[j];
    for (size_t j = i + 1; room && j < sung.size() && at[j] - at[i] < level.gap; ++j) room = !chosen[j];
    chosen[i] = room;
  }

  std::vector<Tap> taps;
  for (size_t first = 0, end; first < sung.size(); first = end) {
    std::set<int> tones = {sung[first].pitch};
    for (end = first + 1; end < sung.size() && SamePhrase(sung[end - 1], sung[end]); ++end)
      tones.insert(sung[end].pitch);
    for (size_t i = first; i < end; ++i) {
      const double below = double(std::distance(tones.begin(), tones.find(sung[i].pitch)));
      if (chosen[i]) taps.push_back({&sung[i], at[i], 1e9, tones.size() > 1 ? 3 * below / (tones.size() - 1) : 1.5});
    }
  }
  for (size_t i = 0; i + 1 < taps.size(); ++i) taps[i].next = taps[i + 1].at;
  return taps;
}

// The lanes rise and fall with the melody; the same lane twice only where a thumb has time for it.
double Step(const Tap& from, int lane, const Tap& to, int next) {
  const double gap = to.at - from.at;
  if (lane == next && gap < 0.19) return 1000;
  if (gap > kForgotten) return 0;
  const double thumb = gap < 0.19 && lane / 2 == next / 2 ? 20 : 0;  // quick notes alternate the thumbs
  const int up = to.sung->pitch - from.sung->pitch, right = next - lane;
  if (up == 0) return right == 0 ? 0 : thumb + 1 + 0.2 * std::abs(right);
  if (right == 0) return 2.5;
  return thumb + ((up > 0) == (right > 0) ? 0.3 * (std::abs(right) - 1) * (std::abs(up) < 5) : 4);
}

void ChooseLanes(std::vector<Tap>& taps) {
  std::vector<std::array<int, kLanes>> from(taps.size());
  std::array<double, kLanes> cost{};
  for (size_t i = 0; i < taps.size(); ++i) {
    std::array<double, kLanes> best{};
    for (int lane = 0; lane < kLanes; ++lane) {
      if (i) best[lane] = std::numeric_limits<double>::max();
      for (int before = 0; i && before < kLanes; ++before) {
        const double total = cost[before] + Step(taps[i - 1], before, taps[i], lane);
        if (total < best[lane]) best[lane] = total, from[i][lane] = before;
      }
      best[lane] += 0.8 * std::pow(lane - taps[i].place, 2);
    }
    cost = best;
  }
  int lane = int(std::ranges::min_element(cost) - cost.begin());
  for (size_t i = taps.size(); i-- > 0; lane = from[i][lane]) taps[i].lane = lane;
}

int Milliseconds(double seconds) { return int(std::lround(seconds * 1000)); }

std::string Notes(const Score& score, const Level& level) {
  std::vector<Tap> taps = Choose(score, level);
  ChooseLanes(taps);
  std::ostringstream out;
  const char* comma = "\n";
  std::map<int, double> latest;  // beat of each side
  const auto write = [&](const Tap& tap, int lane, int hold) {
    // In battles, the next one of a team takes over with its next turn.
    const auto before = latest.find(tap.sung->side);
    const bool takes_over = before != latest.end() && tap.sung->beat - before->second >= kTurn;
    latest[tap.sung->side] = tap.sung->beat;
    out << comma << R"(  {"ts": )" << Milliseconds(tap.at) << R"(, "action_type": )" << (hold ? 2 : 0) << R"(, "key": )"
        << lane << R"(, "hit_type": )" << tap.sung->side << R"(, "duration": )" << hold;
    out << R"(, "action_flag": )" << takes_over << "}";
    comma = ",\n";
  };
  for (size_t i = 0; i < taps.size(); ++i) {
    const Tap& tap = taps[i];
    // A hold ends a little before its tone, so that the finger is free for the next note.
    const double end = score.Seconds(tap.sung->beat + tap.sung->beats - 0.25);
    const bool rests = tap.next - score.Seconds(tap.sung->beat + tap.sung->beats) > 0.15;  // it ends a phrase
    const bool holds =
        (tap.sung->beats >= 1.5 && end - tap.at >= 0.5) || (rests && tap.sung->beats >= 0.9 && end - tap.at >= 0.3);
    const double free = 0.05 + level.gap / 2;  // for the finger, before the next note
    write(tap, tap.lane, holds ? Milliseconds(std::min(end, tap.next - free) - tap.at) : 0);
    const double before = i ? tap.at - taps[i - 1].at : 10;
    if (!tap.sung->accent || std::min(before, tap.next - tap.at) < level.doubles) continue;
    const int across = (tap.lane + 2) % kLanes;  // for the other thumb
    for (const int other : {across, across ^ 1}) {
      if (before < 0.3 && taps[i - 1].lane == other) continue;
      if (tap.next - tap.at < 0.3 && taps[i + 1].lane == other) continue;
      write(tap, other, 0);
      break;
    }
  }
  return out.str();
}

// The stage looks at who sings: the rival stands on the left, the player on the right.
std::string Events(const Score& score) {
  struct Event {
    double beat;
    int role, camera, scene;
  };
  constexpr int kBothMove = 0, kNoChange = -1;
  constexpr int kWithPartner[] = {7, 5, 2};  // all three, the rival's side with the partner, the player alone
  std::vector<Event> events;
  for (const Section& section : score.sections) {
    const auto first = std::ranges::find_if(score.sung, [&](const Sung& s) { return s.beat >= section.beat; });
    const bool quiet = first == score.sung.end() || first->beat - section.beat >= 4;
    if (quiet || section.scene >= 0)
      events.push_back({section.beat, quiet ? kBothMove : kNoChange, quiet ? 0 : kNoChange, section.scene});
  }
  for (size_t i = 0; i < score.sung.size(); ++i) {
    const Sung& note = score.sung[i];
    const bool seen = i && score.sung[i - 1].side == note.side && note.beat - score.sung[i - 1].beat < kTurn;
    const int role = score.partner_sings ? kWithPartner[note.side] : note.side;
    if (!seen) events.push_back({std::max(0.0, note.beat - 0.5), role, note.side, -1});
  }
  std::ranges::stable_sort(events, {}, &Event::beat);
  std::ostringstream out;
  const char* comma = "\n";
  for (const Event& event : events) {
    out << comma << R"(  {"ts": )" << Milliseconds(score.Seconds(event.beat)) << R"(, "role_animation_type": )"
        << event.role << R"(, "camera_turn_type": )" << event.camera << R"(, "background_index": )" << event.scene
        << "}";
    comma = ",\n";
  }
  return out.str();
}

}  // namespace

std::string WriteChart(const Score& score, const Level& level, int total_ms) {
  std::ostringstream out;
  out << R"({"bpm": )" << score.bpm << R"(, "speed": )" << level.speed << R"(, "total_time": )" << total_ms
      << ",\n\"ambients\": [" << Events(score) << "],\n\"actions\": [" << Notes(score, level) << "]}\n";
  return out.str();
}
