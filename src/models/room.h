#pragma once
// Who is in a room, as its server tells it.

#include "models/locations.h"
#include "models/player.h"
#include "models/stage.h"
#include "models/user.h"
#include "models/versus.h"

namespace game {

struct RoomPlayer {  // a seat; one without an id is free
  enum Status : int { Preparing = 1, Ready, Editing };
  enum Online : int { Here = 1, Away, Left };

  std::string id;
  UserModel user;
  platform::Json rank, guild;
  Relation relation{};
  bool host = false;
  Status status = Preparing;
  Online online = Here;
  bool live = true;                            // else its hits come from the record `process`
  bool real = true;                            // else the server plays him, and he makes room for whoever comes
  std::string process, summoned_by;            // the second: it is a god
  int position = 0, faction = 0, percent = 0;  // percent: loaded
  WorldFaction world_faction{};                // for which he fights in the season
  int player_class = 0;                        // in a fight with a world boss
  GameLocation place = GameLocation::Prepare;
  StageMetaModel stage;
  platform::Json result;                                      // of this battle, once it is known
  bool operator==(const RoomPlayer&) const { return false; }  // whatever the server says of a player is news
  void Json(platform::JsonFields& f);  // reads the flat form of 1v1 and the nested one of all else
};

}  // namespace game
