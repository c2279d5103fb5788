#pragma once
// What the server learns of a finished single-player play.

#include <functional>

#include "models/result.h"
#include "platform/data/json.h"

namespace game {

struct Play;

struct PlayReport {
  static platform::Json Body(const Play& play, const ResultSummary& result);  // what its mode adds comes after it
  static platform::Json StoryPart(const Play& play, bool over);  // the member "story" of one that belongs to a story

  // Who stood on the stage, and what the player's singer wore. The owner of the roles adds it.
  static inline std::function<void(platform::Json&)> AddRoles = [](auto&) {}, AddDecors = [](auto&) {};
};

}  // namespace game
