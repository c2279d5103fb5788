#pragma once

namespace game {

void ShowEmoticonEditor();  // the player's emoticons, pinned or hidden as he likes, and the shop for more

}  // namespace game
