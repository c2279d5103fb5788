#pragma once
// Where the player is. The numbers go to the server.

namespace game {

// Negative values are the tabs of the main room, positive ones the modes; 0 stands for none.
enum class AppLocation {
  TabCustom = -5,
  TabShop,
  TabBattle,
  TabAdventure,
  TabMain,
  MainFree = 1,
  MainStory,
  Adventure,
  VSBattle,
  VSPrivateRoom,
  VSArena,
  VSBossFight,
  VSWorldBoss,
  TeamVS,
  RoleChallenge,
  BeingSummoned,
  GuildGodSlaying,
  Trial,
};

enum class GameLocation { Prepare = 1, Loading, PlayRoom, PlayRoomResult, Match };  // the step within a mode

enum class PlayMode {
  Stage,
  Story,
  Adventure,
  RoleChallenge,
  MatchOffline,
  MatchOnline,
  PrivateRoom,
  Arena,
  BossFight,
  WorldBoss,
  TeamVS,
  Trial,
};

}  // namespace game
