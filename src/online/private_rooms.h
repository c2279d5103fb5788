#pragma once

namespace game {

void ShowPrivateRooms();  // a dialog to open one, or to join one by its code

}  // namespace game
