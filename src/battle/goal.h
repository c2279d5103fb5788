#pragma once
// What players have to reach together: against a boss, or a god.

#include "models/role.h"

namespace game {

struct Match;

struct WinCondition {
  enum Type {
    OneScore = 1,  // the best of them
    TotalScore,
    Survive,
    Slain,
    FinishSong,
    FinishSongAndScore,
    FinishSongAndBeatBoss,
    OneBeatsBoss,
    BeatAll,
  };
  int type = 0, value = 0;  // the second: of those that are a number of something
  std::string Text() const;
  void Json(platform::JsonFields& f);
};

struct Goal {
  std::optional<RoleModel> boss;
  std::vector<WinCondition> conditions;
  void Json(platform::JsonFields& f);
};
Goal GoalOf(const Match& match);                                  // of a mode without one: nothing
std::vector<std::pair<std::string, bool>> Reached(const Match&);  // each condition, and whether it was met

}  // namespace game
