#pragma once
// Points of a season: its tasks pay them, its boards of prizes and a small shop take them.

#include "foundation/singleton.h"
#include "models/task.h"
#include "shell/purse.h"

namespace game {

class SeasonPoints : public Singleton<SeasonPoints> {
 public:
  SeasonPoints();
  Value<int> points = 0;
  BattleActivePointTaskModel tasks;
  BattleActiveRewardsModel rewards;
  std::vector<std::vector<TaskModel>> keepsakes;  // in chains; what they pay comes by mail
  Signal<> Changed;

  Task<bool> Load();  // for the player who waits
  enum class Kind { Task = 1, Board, Goods };
  Task<std::optional<Receipt>> Claim(Kind kind, std::string id, int cost = 0);

 private:
  void Read();
  void ShowDots();
  Task<> Fetch();
  Task<> Refresh();
};

}  // namespace game
