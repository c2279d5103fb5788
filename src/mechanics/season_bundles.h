#pragma once
// The bundles that a match names for its season: guests, attacks, bars, backgrounds. They come with the match; it goes on
// without those that can't be had.
//
//   if (const auto bundle = SeasonBundle(match, outcome["win_animation"])) ...

#include <optional>

#include "battle/match.h"
#include "platform/data/bundle.h"

namespace game {

std::optional<Bundle> SeasonBundle(Match& match, const Json& location);  // {"url", "md5"}

}  // namespace game
