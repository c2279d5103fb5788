#pragma once

namespace game {

void SearchRival();  // for a ranked match: opens the scene that finds one, loads the match and begins it

}  // namespace game
