#pragma once
// Gods in battles. Who has relics calls one: he sings along, or is sung to sleep. A player may be such a god himself: he
// waits, or is asked, and comes to a battle of the server's singers. The setting "summon" says which: "room", "bossfight",
// "teamvs", "godslaying"; with "players" he waits for another player who calls a god into a match.

#include "devserver/rooms.h"

namespace game::devserver {

void PayForGod(const Request& caller, int64_t relics);
// False: he offers none, or has too few. He pays once the song begins, if he sings in it.
bool CallGod(Room& room, const Request& caller, int64_t relics);
// With a record. More relics bring one who sings better.
Seat& SeatGod(Room& room, const Seat& caller, const std::string& sid, PlayType side, int64_t relics);
void SitGod(Room& room, const Seat& caller);  // who sings live: a player who waits, if there is one
void SendGodsBack(Room& room);                // to where they wait: no battle has come of it

bool SlaysGod(const Room& room);  // he is who they sing against

Json CalledTo(const Room& room, const Seat& god);  // the "mode_info" of who hasn't chosen the mode himself
// What calling one, or being one, has brought.
void AddGifts(const Room& room, const Seat& to, bool won, Json& result);

}  // namespace game::devserver
