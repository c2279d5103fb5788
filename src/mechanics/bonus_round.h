#pragma once
// Rounds after the song, on the same lanes: coins to collect, blows for a boss. Their charts come with the song.
//
//   if (const auto round = CoinRound(match, result)) co_await Sing(room, *round, std::make_unique<Collecting>(coins));

#include <map>
#include <set>

#include "battle/battle_room.h"

namespace game {

struct BonusCharts {                                  // of a match that has coins or rounds, once it is loaded
  std::set<std::pair<int, GameDetailKeyType>> coins;  // notes of the song that bring one: time and lane
  std::map<std::string, BeatmapModel> rounds;         // by their ids
  std::vector<AudioClip> tunes;                       // of the first one, of those that follow
  std::string first;  // the id of the first one in the song's list, also when that couldn't be had
};

std::string FestivalOf(const Match& match);  // that its season holds, and in which it has a part; "": none

struct BonusRound {
  std::string chart;            // its id; none: the first one
  std::vector<size_t> singers;  // places in Match::fighters; nobody: the computer
  size_t shown = 0;             // whose notes fall
  int64_t start = 0;            // by the match's clock
  bool coins = false;           // each note is one
  std::string title;            // shown as it begins
  bool operator==(const BonusRound&) const = default;
};

// `listener` hears its hits. Ends at once when its chart couldn't be had.
Task<> Sing(BattleRoom& room, BonusRound round, std::unique_ptr<Mechanic> listener);

}  // namespace game
