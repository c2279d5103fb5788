#pragma once

namespace game {

struct GodWish {
  int relics = 0;          // that call a god; 0: nobody is called
  bool slays_god = false;  // he is the rival
};

// For a ranked match: opens the scene that finds one, loads the match and begins it.
void SearchRival(GodWish wish = {});

}  // namespace game
