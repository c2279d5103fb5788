#pragma once
// What battles of more than two share: who is missing sings from a record, all are ranked, rewards say what they are for.

#include "devserver/rooms.h"

namespace game::devserver {

// Seats a singer of the server, who did this song before, until the battle is over: anybody, as good as the host.
Seat& SeatRecorded(Room& room, const std::string& sid, PlayType side, const char* name = nullptr, double skill = -1);

PlayType SideOf(const Seat& seat);
int64_t ScoreOf(const Seat& seat);  // 0 for who left, or tells what can't be
int64_t SumOf(const Room& room, PlayType side);
// What a boss asks of a player: as others of his rank sing, also when his friends have climbed higher.
int64_t FairShare(const Room& room, const Seat& seat, const std::string& sid);
Json Scores(const Room& room);  // the best first, with their ranks

bool SomebodyElseIsLive(const Room& room);

Json Likes(const Room& room, const Seat& to);  // somebody liked how he sang

// A released skill strikes everybody at the same time.
void TellSkill(Room& room, const std::string& player, const ActionEvent& what);

// Counts a battle that has ended for this player, and gives what it pays, and so many diamonds more.
Json PayOut(const Room& room, const Seat& to, bool won, int more = 0);

}  // namespace game::devserver
