#pragma once
// What the player owns in numbers. Purchases and rewards change the counts at once, the next fetch brings the server's.

#include "foundation/preferences.h"
#include "foundation/singleton.h"

namespace game {

class UserInfoManager : public Singleton<UserInfoManager> {
 public:
  Value<int> diamond = 0, bfTicket = 0;
  Value<int> challengePrize = 0;  // 1 when one waits

  Task<> FetchAsync(int timeout = 10);  // s; throws, and leaves the counts as they were
  void LoadFetchAsync();                // the same, awaited by nobody
  void AddDiamond(int delta) { diamond = diamond + delta; }

  static inline const PlayerPrefNormalInt GamePlayCount{"Pref.User.GamePlayCount", 0};  // finished plays
};

}  // namespace game
