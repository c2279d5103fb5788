#pragma once
// The result of a battle of teams, of a trial and of an arena run: one page. What a mode says on it stands in a row, in
// its file:
//
//   const BattleEndRow kTeamVS{PlayMode::TeamVS, "multiplayer_battle_end", AppDynamicConfigManager::TryGetTeamVSRewardDescValue, NotLost};

#include "battle/match.h"
#include "net/app_dynamic_config_manager.h"
#include "platform/run/registry.h"

namespace game {

struct BattleEndRow : Registered<BattleEndRow, PlayMode> {
  const char* page;                                          // in analytics and friend requests
  AppDynamicConfigManager::RewardTexts reasons;              // what a reward is given for
  bool (*won)(const Match&) = nullptr;                       // none: the result is not 0
  void (*add)(Object more, const Match&) = nullptr;          // a mode's own: stars, a faction's line, "again"
  const char* against_player = nullptr;                      // the page's name where a player was the boss
  std::string (*verdict)(const Match&, bool won) = nullptr;  // none or "": who has won
  platform::Task<> (*ask)(Object more) = nullptr;            // whoever has won, once he has seen his prizes
};

}  // namespace game
