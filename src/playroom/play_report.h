#pragma once
// What the server learns of a finished single-player play.

#include <functional>

#include "models/result.h"
#include "platform/data/json.h"

namespace game {

struct PlayReport {
  static platform::Json Body(const ResultSummary& play);  // of the present play; what its mode adds comes after it
  static platform::Json StoryPart(bool over);             // the member "story" of one that belongs to a story

  // Who stood on the stage, and what the player's singer wore. The owner of the roles adds it.
  static inline std::function<void(platform::Json&)> AddRoles = [](auto&) {}, AddDecors = [](auto&) {};
};

}  // namespace game
