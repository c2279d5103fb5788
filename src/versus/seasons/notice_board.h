#pragma once

namespace game {

void ShowNoticeBoard();  // what the season is about, and what can be won in it

}  // namespace game
