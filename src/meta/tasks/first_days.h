#pragma once
// The seven days of a beginner in a dialog of their own, for whatever screen wants to open it.

#include "foundation/preferences.h"
#include "meta/tasks/periodic_tasks.h"

namespace game {

class FirstDays : public Singleton<FirstDays> {
 public:
  Value<SignInDays> Now;
  Value<bool> Ready = false, New = false;  // a day is left; one can be claimed
  static inline const PlayerPrefNormalBool Over{"__GET_REWARD_SIGN_IN_TIMES__", false};  // all are claimed

  Task<> Load();         // four attempts; what it doesn't get stays as it was
  Task<bool> Refresh();  // for the player who waits: with the mask, and another try when there is nothing to show
  Task<Rewards> Claim(TaskModel day);
};

void ShowFirstDays();

}  // namespace game
