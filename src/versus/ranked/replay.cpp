#include "versus/ranked/replay.h"

#include "foundation/app_state.h"
#include "foundation/preferences.h"

namespace game {
namespace {

constexpr int kFullBonus = 100, kHearts = 3;

const PlayerPrefNormalInt kRank{"__VS_CURRENT_RANK_SAVED__", -1}, kLevel{"__VS_CURRENT_LEVEL_SAVED__", -1},
    kStars{"__VS_CURRENT_STARS_SAVED__", -1}, kBonus{"__VS_CURRENT_POINT_BONUS__", -1},
    kShields{"__VS_CURRENT_SHIELD_SAVED__", -1}, kMaxHeart{"__VS_MAX_HEART_SAVED__", -1},
    kHeart{"__VS_CURRENT_HEART_SAVED__", -1}, kPlace{"__VS_SELF_RANK_SAVED__", 0};

std::optional<int> Saved(int value) { return value < 0 ? std::nullopt : std::optional(value); }

VSRankModel WithoutHearts(VSRankModel rank) {
  rank.CurrentHeart = rank.MaxHeart = std::nullopt;
  return rank;
}

// Who signs in next has not climbed from there.
const Scope kForget = AppEvents::AccountSwitch.On(20, [] {
  if (ShownStanding::Load().Known()) ShownStanding().Save();
});

}  // namespace

ShownStanding ShownStanding::Load() {
  return {.rank = {.Rank = kRank,
                   .Level = kLevel,
                   .Star = kStars,
                   .CurrentHeart = Saved(kHeart),
                   .MaxHeart = Saved(kMaxHeart),
                   .BonusPoint = std::max(kBonus.Get(), 0),
                   .RankNum = kPlace > 0 ? std::optional(kPlace.Get()) : std::nullopt},
          .shields = kShields};
}
void ShownStanding::WonShields(int count) {
  if (kShields >= 0) kShields = kShields + count;
}
void ShownStanding::Save() const {
  kRank = rank.Rank;
  kLevel = rank.Level;
  kStars = rank.Star;
  kBonus = rank.BonusPoint;
  kShields = shields;
  kHeart = rank.CurrentHeart.value_or(-1);
  kMaxHeart = rank.MaxHeart.value_or(-1);
  kPlace = rank.RankNum.value_or(0);
}

VSRankModel StandingIn(const VSSeasonModel& season) {
  static const VSRankModel lowest{.Rank = static_cast<int>(Ranks::Bronze), .Level = 3};
  return season.Record ? season.Record->RankInfo.value_or(lowest) : lowest;
}

bool ChangesLevel(const VSRankModel& before, const VSRankModel& after) {
  return before.Rank != after.Rank || (before.Level > 0 && after.Level > 0 && before.Level != after.Level);
}

std::vector<RankStep> Replay(const ShownStanding& shown, const VSSeasonModel& season, const Ladder& ladder) {
  const VSRankModel now = StandingIn(season);
  const VSRankDiffModel diff = season.RankDiff.value_or(VSRankDiffModel());
  const bool heart_changed = shown.rank.CurrentHeart != now.CurrentHeart;
  std::vector<RankStep> steps;
  VSRankModel at = shown.rank;
  const auto step = [&](RankStep::Kind kind, VSRankModel after) { steps.push_back({kind, at = std::move(after)}); };

  if (diff.Star != 0 && heart_changed)
    step(diff.Star > 0 ? RankStep::Revived : RankStep::Fallen, WithoutHearts(diff.Star > 0 ? ladder.Up(at) : at));
  for (int i = 0; i < diff.Star; ++i) step(RankStep::Star, ladder.Up(at));
  for (int i = 0; i > diff.Star; --i) step(RankStep::Star, ladder.Down(at));
  if (diff.Star == 0 && season.StarShield < shown.shields) {
    step(RankStep::ShieldSpent, at);
  } else if (diff.Star == 0 && heart_changed) {
    VSRankModel hurt = at;
    const int hearts = at.CurrentHeart.value_or(0);
    hurt.CurrentHeart = hearts > 0 ? hearts - 1 : now.CurrentHeart.value_or(kHearts);
    hurt.MaxHeart = hearts > 0 ? at.MaxHeart : now.MaxHeart.value_or(kHearts);
    step(RankStep::HeartLost, hurt);
  }

  int bonus = at.BonusPoint + diff.BonusPoint;
  const auto fill = [&](int points) {
    VSRankModel filled = at;
    filled.BonusPoint = points;
    step(RankStep::Bonus, filled);
  };
  for (; bonus >= kFullBonus; bonus -= kFullBonus) {  // a full bar is a star
    fill(kFullBonus);
    at.BonusPoint = 0;
    step(RankStep::Star, ladder.Up(at));
  }
  if (bonus != at.BonusPoint) fill(bonus);
  return steps;
}

}  // namespace game
