#pragma once
// The server's own singers in live battles: what they do in a song leaves at its time, as a player's hits do.

#include "devserver/rooms.h"

namespace game::devserver {

// Sings the bot's side of the room's song, until it ends or the room does. Brings what will have come of it.
Json SingLive(Room& room, const Seat& bot, int64_t music);  // ms at which the music begins

}  // namespace game::devserver
