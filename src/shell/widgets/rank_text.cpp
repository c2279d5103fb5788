#include "shell/widgets/rank_text.h"

#include "foundation/app_state.h"
#include "foundation/i18n.h"
#include "models/season.h"
#include "shell/widgets/players.h"

namespace game {

std::string RankText(Ranks rank) {
  switch (rank) {
    case Ranks::Bronze: return I18N::Text("rank_bronze");
    case Ranks::Silver: return I18N::Text("rank_silver");
    case Ranks::Gold: return I18N::Text("rank_gold");
    case Ranks::Platinum: return I18N::Text("rank_platinum");
    case Ranks::Diamond: return I18N::Text("rank_diamond");
    case Ranks::Crown: return I18N::Text("rank_crown");
    case Ranks::Master: return I18N::Text("rank_master");
    case Ranks::Legend: return I18N::Text("rank_legend");
    case Ranks::Vantarch: return I18N::Text("rank_vantarch");
    default: return "";
  }
}

std::string RankText(const VSRankModel& standing) {
  const std::string rank = RankText(standing.GetRank()), level = LevelText(standing);
  return level.empty() ? rank : rank + " " + level;
}

std::string SeasonText(int season, const std::string& title) {
  const std::string number = I18N::TextWithArgs("vs_season_num", {std::to_string(season)});
  return title.empty() ? number : number + "-" + title;
}

std::vector<Ranks> RanksToOffer(std::set<Ranks> also) {
  if (AppState::Season)
    for (const VSRankRewardModel& reward : AppState::Season->RankRewards) also.insert(reward.RankInfo.GetRank());
  also.erase(Ranks::None);
  return {also.begin(), also.end()};
}

}  // namespace game
