#pragma once

#include "devserver/server.h"

namespace game::devserver {

// Where the player stands in the adventure: the next section.
struct AdventurePlace {
  static constexpr const char* kKept = "adventure";
  int chapter = 1, section = 1;
  void Json(JsonFields& f) { f("chapter_id", chapter)("section_id", section); }
};

}  // namespace game::devserver
