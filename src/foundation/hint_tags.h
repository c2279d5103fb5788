#pragma once
// What the player has seen: badges on new things, and popups that come only once. One record per device, saved when the
// game pauses. Plain marks are read and written where they stand:
//
//   HintTagHelper::CurrentModel.newDids.Add(decor.Did);
//   if (HintTagHelper::CurrentModel.ShowedIntroduceDialog != season) ...

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "models/role.h"
#include "platform/run/life.h"

namespace game {

struct TagList {
  std::vector<std::string> ids;
  bool Has(const std::string& id) const;
  bool Any() const { return !ids.empty(); }
  void Add(const std::string& id);     // nothing for "" and for one that is there
  bool Remove(const std::string& id);  // was it there?
  void KeepOnly(const std::vector<std::string>& known);
};

struct GuildLevel {  // as it was when the player last saw his guild
  std::string id;
  int level = 0, members = 0, vice_leaders = 0;  // so many it may have
  bool operator==(const GuildLevel&) const = default;
  void Json(JsonFields& f) {
    f("GuildId", id)("Level", level)("MaxPlayerCount", members)("ViceLeaderCount", vice_leaders);
  }
};
struct AssaultProgress {  // of the player's tasks as a boss, as he saw it last
  int wins = 0, rounds = 0, season = 0;
  void Json(JsonFields& f);
};

template <class Key>
struct KeyedProgress {  // of tasks that begin anew with the key, as the player saw it last
  Key key{};
  int seen = 0;
  int& Of(const Key& now) {
    if (std::exchange(key, now) != now) seen = 0;
    return seen;
  }
  void Json(JsonFields& f) { f("key", key)("prog", seen); }
};

template <class Key>
struct SideProgress {  // of both sides' tasks, as the player saw it last
  Key key{};
  std::vector<int> seen;  // by side
  int& Of(const Key& now, size_t side) {
    if (std::exchange(key, now) != now) seen.clear();
    if (seen.size() <= side) seen.resize(side + 1);
    return seen[side];
  }
};
struct SeasonProgress : SideProgress<int> {
  void Json(JsonFields& f) { f("season_id", key)("prog", seen); }
};
struct RoundProgress : SideProgress<std::string> {
  void Json(JsonFields& f) { f("pid", key)("prog", seen); }
};

// Times are in ms since 1970, -1 for never.
struct HintTagModel {
  TagList newBfRids, newGfRids, newReviveRids, newDids, newEids, newGamePadBundleTids;
  bool newBFNeedTabTip = false, newGFNeedTabTip = false, newReviveNeedTabTip = false;

  TagList shownLotteryPools, shownBannerPools, shownThemedLotteryPools;
  std::map<std::string, int64_t> lotteryLastADShownTs;  // by pool
  int64_t latestRefreshPoolTsBySecond = -1;

  bool hasShownLoginTips = false, weeklyBossShowed = false, ShowedAssaultUnlockDialog = false;
  int ShowedIntroduceVideo = -1, ShowedIntroduceDialog = -1;  // seasons
  int64_t latestShowPanelTs = -1, latestShowCustomBgTipsTs = -1, PendingFriendTs = 0;
  std::string dailySignInDateString = "-1";
  int64_t periodicSigninTaskExpirationTimestamp = 0;
  std::string lastTrialID, lastTrialLevelID;
  GuildLevel guildLevel;
  SeasonProgress teamVSSeason;
  RoundProgress teamVSRound;
  int64_t warnedOfScares = 0;
  KeyedProgress<int> godSeason;
  KeyedProgress<int64_t> godRound;  // by its end
  int64_t lastShownWorldFactionUpdateTs = -1;
  int lastShownWorldFactionUpdateSeasonID = -1;
  AssaultProgress assault;
  void Json(JsonFields& f);
};

struct HintTagHelper {
  static inline HintTagModel CurrentModel;
  static void Init();  // takes the stored record
  static void Save();

  static void AddNewRole(RoleType type, const std::string& rid);  // its tab shows a red dot, too
  static void RemoveNewRole(RoleType type, const std::string& rid);
  static bool IsRoleNew(RoleType type, const std::string& rid);
  static void UpdateNewTabTip(RoleType type, bool shown);
  static bool IsNeedNewTabTip(RoleType type);

  static int64_t LastLotteryADTs(const std::string& pool);
  // Every 30 days forgets the pools that the shop no longer has; a list that it doesn't give stays.
  using Known = std::optional<std::vector<std::string>>;
  static void RefreshPoolsIfNeeded(const Known& banners, const Known& lotteries, const Known& themed_lotteries);
};

}  // namespace game
