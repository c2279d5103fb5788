#pragma once
// A ranked match, as the server proposes it.

#include "models/player.h"

namespace game {

enum class WorldFaction { Boss = -1, None = 0, BF = 1 };

struct VSRivalModel : PlayerInfoModel {
  game::WorldFaction WorldFaction = game::WorldFaction::None;
  void Json(platform::JsonFields& f);
};

// GET /korvandel/battle/match/v2
struct VSMatchInfoModel {
  enum class MatchType { Simulation, Online };  // against a recorded play; or moved into a live room first
  struct Timing {                               // of a recorded rival, who is not to seem one
    int ResultDelay = 0;                        // ms
    void Json(platform::JsonFields& f);
  };

  MatchType Type = MatchType::Simulation;
  std::string MatchID, SToken;  // the token is sent with the next search
  std::optional<VSRivalModel> Rival;
  std::optional<UserModel> Player;  // with what he enters by in this match
  std::optional<StageMetaModel> Stage;
  game::PlayType PlayType = game::PlayType::Normal;  // the player's side
  std::optional<WorldFaction> Faction;               // the player's in this match
  int Delay = 0;                                     // ms until the rival shows
  Timing Dummy;

  game::PlayType RivalPlayType() const {
    return PlayType == game::PlayType::Boss ? game::PlayType::Bf : game::PlayType::Boss;
  }
  void Json(platform::JsonFields& f);
};

}  // namespace game
