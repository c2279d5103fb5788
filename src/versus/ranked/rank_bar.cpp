#include "versus/ranked/rank_bar.h"

#include "foundation/hooks.h"
#include "versus/ranked/rank_text.h"

namespace game {
namespace {

constexpr int kMostDrawn = 6;  // stars; more are a number

Ladder SeasonLadder() { return AppState::Season ? Ladder(AppState::Season->RankRewards) : Ladder(); }

}  // namespace

void RankBar::Show(const VSRankModel& standing) {
  rank->Show(standing);
  name = RankText(standing);
  const int of = SeasonLadder().Stars(standing);
  const bool drawn = of > 0 && of <= kMostDrawn;
  stars.SetActive(drawn);
  counted.SetActive(!drawn);
  count = std::to_string(standing.Star);
  if (drawn) ShowStars(standing.Star, of);
}

void RankBar::ShowStars(int lit, int of) {
  while (stars.ChildCount() < of) MakeLayout("RankStar", stars);
  for (int i = 0; i < stars.ChildCount(); ++i) {
    const Object star = stars.Child(i);
    star.SetActive(i < of);
    star.Find("lit").SetActive(i < lit);
  }
}

}  // namespace game
