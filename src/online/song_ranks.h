#pragma once
// How hard the songs of a private room are: from bronze, 100, to master, 600.

#include <string>

namespace game {

class Room;

int SongRank(const Room& room);
std::string SongRankText(int rank);
void ChooseSongRank(Room& room);  // a dialog; the choice is asked for when it closes

}  // namespace game
