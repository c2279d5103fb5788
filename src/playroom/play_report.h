#pragma once
// What the server learns of a finished single-player play.

#include <functional>
#include <optional>

#include "models/result.h"
#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

struct PlayReport {
  static platform::Json Body(const ResultSummary& play);  // of the present play; what its mode adds comes after it
  static platform::Json StoryPart(bool over);             // the member "story" of one that belongs to a story

  // The server's reply. A failed transfer is repeated at once as long as `again` allows, four sends in all; then none.
  // The server counts a play once, however often it hears of it.
  static platform::Task<std::optional<std::string>> Send(
      platform::Json body, std::function<bool()> again = [] { return true; });

  static void CountPlay();  // among the finished ones

  // Who stood on the stage, and what the player's singer wore. The owner of the roles adds it.
  static inline std::function<void(platform::Json&)> AddRoles = [](auto&) {}, AddDecors = [](auto&) {};
};

}  // namespace game
