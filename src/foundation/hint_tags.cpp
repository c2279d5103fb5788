#include "foundation/hint_tags.h"

#include <algorithm>

#include "foundation/preferences.h"
#include "foundation/utilities.h"

namespace game {
namespace {

constexpr const char* kHintModelKey = "Qz.HTH.HTM";
constexpr int64_t kPoolsStay = 30 * 24 * 60 * 60;  // seconds

HintTagModel& model = HintTagHelper::CurrentModel;

// Another account must not inherit what this one has seen.
const Scope kForget = PlayerPrefsSaveManager::Wiped.Subscribe([] { model = {}; });

struct RoleTags {
  TagList& rids;
  bool& tab;
};
std::optional<RoleTags> TagsOf(RoleType type) {
  switch (type) {
    case RoleType::Bf: return RoleTags{model.newBfRids, model.newBFNeedTabTip};
    case RoleType::Gf: return RoleTags{model.newGfRids, model.newGFNeedTabTip};
    case RoleType::Revive: return RoleTags{model.newReviveRids, model.newReviveNeedTabTip};
    default: return std::nullopt;
  }
}

}  // namespace

bool TagList::Has(const std::string& id) const { return std::ranges::find(ids, id) != ids.end(); }
void TagList::Add(const std::string& id) {
  if (!id.empty() && !Has(id)) ids.push_back(id);
}
bool TagList::Remove(const std::string& id) { return std::erase(ids, id) > 0; }
void TagList::KeepOnly(const std::vector<std::string>& known) {
  std::erase_if(ids, [&](const std::string& id) { return std::ranges::find(known, id) == known.end(); });
}

void AssaultProgress::Json(JsonFields& f) { f("win_prog", wins)("round_prog", rounds)("season_id", season); }

void HintTagModel::Json(JsonFields& f) {
  f("bfs", newBfRids.ids)("gfs", newGfRids.ids)("revs", newReviveRids.ids)("dids", newDids.ids);
  f("eids", newEids.ids)("gp_b_tids", newGamePadBundleTids.ids);
  f("l_pools", shownLotteryPools.ids)("b_pools", shownBannerPools.ids)("tl_pools", shownThemedLotteryPools.ids);
  f("l_showns", lotteryLastADShownTs)("lrptbs", latestRefreshPoolTsBySecond);
  f("hslt", hasShownLoginTips)("iwbsd", weeklyBossShowed)("saud", ShowedAssaultUnlockDialog);
  f("csiv", ShowedIntroduceVideo)("csid", ShowedIntroduceDialog);
  f("lspt", latestShowPanelTs)("lscbtt", latestShowCustomBgTipsTs)("pfts", PendingFriendTs);
  f("dsids", dailySignInDateString);
  f("bfs_tab_tip", newBFNeedTabTip)("gfs_tab_tip", newGFNeedTabTip)("revs_tab_tip", newReviveNeedTabTip);
  f("pstet", periodicSigninTaskExpirationTimestamp);
  f("tr_id", lastTrialID)("tr_lv_id", lastTrialLevelID)("guild_lv", guildLevel);
  f("team_vs_sprog", teamVSSeason)("team_vs_rprog", teamVSRound)("team_vs_js_tip_ts", warnedOfScares);
  f("div_sprog", godSeason)("div_rprog", godRound);
  f("wf_u_ts", lastShownWorldFactionUpdateTs)("wf_u_id", lastShownWorldFactionUpdateSeasonID);
  f("boss_ass_rprog", assault);
}

// A damaged text costs the marks, not the start of the game.
void HintTagHelper::Init() {
  Guarded([] {
    const std::string text = PlayerPrefsSaveManager::GetStringWithoutStore(kHintModelKey);
    if (text.empty()) return;
    model = {};
    model = ParseJson<HintTagModel>(text);
  });
}
void HintTagHelper::Save() { PlayerPrefsSaveManager::SetStringWithoutStore(kHintModelKey, ToJson(model)); }

void HintTagHelper::AddNewRole(RoleType type, const std::string& rid) {
  const auto tags = TagsOf(type);
  if (!tags || rid.empty()) return;
  tags->rids.Add(rid);
  tags->tab = true;
}
void HintTagHelper::RemoveNewRole(RoleType type, const std::string& rid) {
  if (const auto tags = TagsOf(type)) tags->rids.Remove(rid);
}
bool HintTagHelper::IsRoleNew(RoleType type, const std::string& rid) {
  const auto tags = TagsOf(type);
  return tags && tags->rids.Has(rid);
}
void HintTagHelper::UpdateNewTabTip(RoleType type, bool shown) {
  if (const auto tags = TagsOf(type)) tags->tab = shown;
}
bool HintTagHelper::IsNeedNewTabTip(RoleType type) {
  const auto tags = TagsOf(type);
  return tags && tags->tab;
}

int64_t HintTagHelper::LastLotteryADTs(const std::string& pool) {
  const auto shown = model.lotteryLastADShownTs.find(pool);
  return shown == model.lotteryLastADShownTs.end() ? -1 : shown->second;
}

void HintTagHelper::RefreshPoolsIfNeeded(const Known& banners, const Known& lotteries, const Known& themed_lotteries) {
  const int64_t now = BaseUtilities::GetTimeStampInSecond();
  if (now - model.latestRefreshPoolTsBySecond < kPoolsStay) return;
  model.latestRefreshPoolTsBySecond = now;
  if (banners) model.shownBannerPools.KeepOnly(*banners);
  if (themed_lotteries) model.shownThemedLotteryPools.KeepOnly(*themed_lotteries);
  if (!lotteries) return;
  model.shownLotteryPools.KeepOnly(*lotteries);
  std::erase_if(model.lotteryLastADShownTs,
                [&](const auto& pool) { return std::ranges::find(*lotteries, pool.first) == lotteries->end(); });
}

}  // namespace game
