#pragma once
// What a season adds to a match: parts of the song that are won by themselves, and guests of the stage who have a part in
// it.

#include <functional>

#include "devserver/songs.h"

namespace game::devserver {

constexpr int kLevelsUp[] = {30, 60, 100};  // the sums of combos from which on a guest has grown

// "pk_phases_v2" of a match, by the season's theme. `bundle` names what lies in a folder of assets/bundles, `emoticon` one of
// the game's; both as the game is told of them.
using Describe = std::function<platform::Json(const std::string& name)>;
platform::Json PhasesOf(int theme, const std::vector<Song::Phase>& phases, bool teams, const Describe& bundle,
                        const Describe& emoticon);
// "switches": where a battle that travels comes by on its way.
platform::Json StopsOf(int theme, const std::vector<Song::Phase>& phases, const Describe& bundle);
// All that a season adds: by its theme or, if it is an old one, by its id.
struct SeasonKind {
  int id = 0, theme = 0;
  bool teams = false;  // sing against each other
};
void AddSeason(platform::Json& match, const SeasonKind& season, const std::vector<Song::Phase>& phases,
               const Describe& bundle, const Describe& emoticon);
// Who listens to a match, and is more and more impressed.
void Invite(platform::Json& match, const std::vector<std::string>& guests, const Describe& bundle,
            const Describe& emoticon);
platform::Json GuestsOf(const std::vector<std::string>& names, const Describe& bundle, const Describe& emoticon);

}  // namespace game::devserver
