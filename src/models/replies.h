#pragma once
// Small replies whose names only this client and its local server share.

#include <string>
#include <vector>

#include "models/stage.h"
#include "platform/data/json.h"

namespace game {

// GET /common/init/config
struct InitConfigModel {
  bool GDPR = false;  // the player lives where consent is asked for
  void Json(platform::JsonFields& f) { f("gdpr", GDPR); }
};

// GET /korvandel/user/wealth
struct UserWealthModel {
  int Diamond = 0, BfTicket = 0;
  int ChallengePrize = 0;  // 1 when one waits
  void Json(platform::JsonFields& f) {
    f.Vital("diamond", Diamond);
    f("bf_ticket", BfTicket);
    f("challenge_prize", ChallengePrize);
  }
};

// GET /korvandel/stage/list
struct StageListModel {
  std::vector<StageModel> Items;  // in the server's order
  std::vector<FilterModel> Filters;
  std::vector<std::string> Recommended;  // sids
  void Json(platform::JsonFields& f) { f("items", Items)("filters", Filters)("recommended", Recommended); }
};

// GET /korvandel/story/list
struct StoryListModel {
  std::vector<StoryModel> Items;
  std::vector<std::string> Recommended;  // story ids
  void Json(platform::JsonFields& f) { f("items", Items)("recommended", Recommended); }
};

}  // namespace game
