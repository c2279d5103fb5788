#pragma once
// How hard the songs of a private room are: as for a rank of the season, up to Master.

#include <string>

#include "models/rank.h"

namespace game {

class Room;

Ranks SongRank(const Room& room);
std::string SongRankText(Ranks rank);
void ChooseSongRank(Room& room);  // a dialog; the choice is asked for when it closes

}  // namespace game
