#pragma once
// Where a player stands on the ladder of a season.

#include <cstdint>
#include <optional>

#include "platform/data/json.h"

namespace game {

enum class Ranks {
  None = -1,
  Bronze = 100,
  Silver = 200,
  Gold = 300,
  Platinum = 400,
  Diamond = 500,
  Crown = 550,
  Master = 600,
  Legend = 700,
  Vantarch = 800,
};

struct VSRankModel {  // where a player stands
  int Rank = 0;       // as sent
  int Level = 0;      // of Bronze to Crown; 1 is the highest
  int Star = 0;
  std::optional<int> CurrentHeart, MaxHeart;
  int BonusPoint = 0;
  std::optional<int> RankNum;  // the place on the board of the best
  std::optional<int64_t> UpdateTs;

  Ranks GetRank() const;  // None for a number without a meaning
  bool IsAbove(const VSRankModel& other) const;
  void Json(platform::JsonFields& f);
};

}  // namespace game
