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

// What all others ask about a mode.
struct ModeFacts {
  AppLocation app{};
  const char* text = "";     // what it is called, a key
  int met = 0;               // FriendRefer of who met there
  bool room = false;         // players stay there between two songs, and may be invited
  bool others_wait = false;  // no advertisement on the way back into the app
};
constexpr ModeFacts kModes[] = {
    {AppLocation::VSBattle, "", 1},
    {AppLocation::VSPrivateRoom, "friend_refer_private_room", 2, true},
    {AppLocation::VSArena, "", 3},
    {AppLocation::VSBossFight, "friend_refer_boss_fight", 6, true, true},
    {AppLocation::VSWorldBoss, "friend_refer_world_boss", 7, true, true},
    {AppLocation::TeamVS, "friend_refer_3v3", 8, true, true},
    {AppLocation::GuildGodSlaying, "friend_refer_guild_god_slaying", 9, true, true},
    {AppLocation::BeingSummoned, "", 0, false, true},
};
constexpr ModeFacts FactsOf(AppLocation app) {  // of a place that is no such mode: nothing
  for (const ModeFacts& mode : kModes)
    if (mode.app == app) return mode;
  return {app};
}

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
