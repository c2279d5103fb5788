#include "devserver/progress.h"

namespace game::devserver {
namespace {

std::string Key(Counts what) { return std::to_string(static_cast<int>(what)); }

}  // namespace

int Progress::Of(Counts what) const {
  const auto count = counts.find(Key(what));
  return count == counts.end() ? 0 : count->second;
}

void Progress::Take(const CountedPlay& play) {
  const bool versus = play.mode == kVersus;
  ++songs[play.sid.substr(0, play.sid.rfind('-'))];
  counts[Key(Counts::Songs)] = static_cast<int>(songs.size());
  ++counts[Key(Counts::Plays)];
  counts[Key(Counts::Wins)] += play.Ended();
  counts[Key(Counts::FullCombos)] += play.Ended() && play.full_combo;
  counts[Key(Counts::Perfects)] += static_cast<int>(play.report["perfect"].Int());
  counts[Key(Counts::Matches)] += versus;
  counts[Key(Counts::MatchesWon)] += versus && play.won;
}

}  // namespace game::devserver
