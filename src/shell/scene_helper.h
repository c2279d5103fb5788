#pragma once
// The way from screen to screen: where the player is from then on, what is played, and which scene shows.

#include "models/locations.h"
#include "models/stage.h"
#include "platform/run/task.h"

namespace game {

struct AdventureChapter;
struct SingerChallenge;

struct SceneHelper {
  // Plays a song, a story from one of its stages, or an adventure's section, by way of the scene "Loading". The refer
  // names the place from where the player began it. The adventure moves behind the screen wipe.
  static void TryShowPlayRoomWithLoading(StageModel group, std::string sid, std::string refer = "");
  static void TryShowPlayRoomWithLoading(StoryModel story, std::string sid, std::string refer = "");
  static void TryShowPlayRoomWithLoading(AdventureChapter chapter, int section, std::string refer = "");
  static void TryShowPlayRoomWithLoading(StageModel song, SingerChallenge challenge, std::string refer);

  // These return when the scene is there.
  static Task<> ShowPlayRoomAsync(PlayMode mode);
  static Task<> ShowVideoRoomAsync();
  static void ShowResultRoom(PlayMode mode);
  static void ShowAdvResultRoom();

  static void ShowMainList();  // home, from wherever the player is; ends the play
  static void ShowSplash();    // starts the game anew; see LoginManager::RestartApp

  static bool IsInScene(const std::string& name);
  static const std::string& GetPrevSceneName();            // "" at first
  static int GetSceneShownCount(const std::string& name);  // in this run of the program
  static bool ShouldIgnoreShowPopup();                     // the player comes out of a room or a battle
  static void WatchScenes();                               // begins to count; the first screen calls it

  static inline std::string playRoomRefer;
  static inline bool OneSongOnly = false;  // without a server: the song and its result, again and again
};

}  // namespace game
