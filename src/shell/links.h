#pragma once
// Links that lead through the game:
//
//   local://main   local://adventure?chapter_reward=1   local://role
//   local://shop?type=banner|themed_lottery|bf_shop&id=...&banner_id=...
//   local://battle?open_dialog=vspass|vs_rank_reward|bossfight|roulette|teamvs&dialog_index=...&boss_rid=...
//   local://open_url?url=https://...   local://feedback?email=true
//
// With "need_close=true" the dialog that holds the link closes itself once it was followed.

#include "foundation/notifications.h"

namespace game {

using LinkQuery = std::map<std::string, std::string>;  // keys in lower case, values decoded
LinkQuery QueryOf(const std::string& link);

struct FollowedLink {
  enum class Result { Success, InvalidURL, CurrentStateInvalid } result = Result::InvalidURL;
  std::optional<BusEvent> event = {};  // sent, unless its place is closed at present
  bool need_close = false;
};
FollowedLink FollowLink(const std::string& link, std::map<std::string, std::string> extra = {});

struct Links {
  // Whether a battle of limited time is open: "bossfight", "teamvs". Who knows the season says so here.
  static inline std::function<bool(const std::string& dialog)> BattleIsOpen = [](auto&) { return false; };
  static inline std::string AtLaunch;  // the link that opened the game; it names a song, or a story
};

}  // namespace game
