#include "shell/scene_helper.h"

#include "net/app_manager.h"
#include "platform/tree/scene.h"
#include "shell/places.h"
#include "shell/screen_wipe.h"
#include "songs/play.h"

namespace game {
namespace {

std::string previous, current;
std::map<std::string, int> shown;

struct PlayPlace {
  AppLocation app;
  const char *room, *result;
};
PlayPlace PlaceOf(PlayMode mode) {
  switch (mode) {
    case PlayMode::Story: return {AppLocation::MainStory, "PlayRoom", "EndRoom"};
    case PlayMode::Adventure: return {AppLocation::Adventure, "PlayRoom", "EndRoom"};
    case PlayMode::RoleChallenge: return {AppLocation::RoleChallenge, "PlayRoom", "RoleChallengeEndRoom"};
    default: return {AppLocation::MainFree, "PlayRoom", "EndRoom"};
  }
}

SceneLoad Show(AppLocation app, GameLocation game, const char* scene) {
  AppManager::ChangeLocation(app, game);
  return LoadScene(scene);
}

void ShowLoading(AppLocation app, std::string refer) {
  SceneHelper::playRoomRefer = std::move(refer);
  Show(app, GameLocation::Loading, "Loading");
}

}  // namespace

void SceneHelper::TryShowPlayRoomWithLoading(StageModel group, std::string sid, std::string refer) {
  if (OneSongOnly) {
    Play::Begin(Play::Latest->Again());
    return void(ShowPlayRoomAsync(PlayMode::Stage));
  }
  Play::Begin({std::move(group), std::move(sid)});
  ShowLoading(AppLocation::MainFree, std::move(refer));
}

void SceneHelper::TryShowPlayRoomWithLoading(StoryModel story, std::string sid, std::string refer) {
  Play::Begin({std::move(story), std::move(sid)});
  ShowLoading(AppLocation::MainStory, std::move(refer));
}

void SceneHelper::TryShowPlayRoomWithLoading(AdventureChapter chapter, int section, std::string refer) {
  Play::Begin({std::move(chapter), section});
  ScreenWipeManager::Instance().FadeIn([=] { ShowLoading(AppLocation::Adventure, refer); });
}

void SceneHelper::TryShowPlayRoomWithLoading(StageModel song, SingerChallenge challenge, std::string refer) {
  Play::Begin({std::move(song), std::move(challenge)});
  ShowLoading(AppLocation::RoleChallenge, std::move(refer));
}

Task<> SceneHelper::ShowPlayRoomAsync(PlayMode mode) {
  const PlayPlace place = PlaceOf(mode);
  return Show(place.app, GameLocation::PlayRoom, place.room).Done();
}
Task<> SceneHelper::ShowVideoRoomAsync() { return LoadScene("VideoRoom").Done(); }

void SceneHelper::ShowResultRoom(PlayMode mode) {
  const PlayPlace place = PlaceOf(mode);
  Show(place.app, GameLocation::PlayRoomResult, place.result);
}
void SceneHelper::ShowAdvResultRoom() {
  ScreenWipeManager::Instance().FadeIn(
      [] { Show(AppLocation::Adventure, GameLocation::PlayRoomResult, "AdventureEndRoom"); });
}

void SceneHelper::ShowMainList() {
  if (OneSongOnly) return QuitApp();
  LatestTab& tab = LatestTab::Instance();
  if (const auto& done = Play::Latest->challenge; done && tab.type == NavigationType::Custom)  // back to its owner
    tab.jump = {.Code = BusEventCode::JumpToRole,
                .Role = JumpToRoleEventArgs{.BFRid = done->owner.Rid,
                                            .OpenDialogType = JumpToRoleEventArgs::Dialog::RoleChallenge}};
  Play::Latest = std::make_shared<Play>();
  Show(AppLocation::TabMain, GameLocation::Prepare, "MainRoom");
}
void SceneHelper::ShowSplash() { Show(AppLocation::TabMain, GameLocation::Prepare, "Splash"); }

bool SceneHelper::IsInScene(const std::string& name) { return ActiveScene() == name; }
const std::string& SceneHelper::GetPrevSceneName() { return previous; }
int SceneHelper::GetSceneShownCount(const std::string& name) {
  const auto found = shown.find(name);
  return found == shown.end() ? 0 : found->second;
}

// Ranked matches and the arena follow each other for long: there the news come in between.
bool SceneHelper::ShouldIgnoreShowPopup() {
  const AppLocation from = AppManager::CameFrom;
  return from > AppLocation::VSBattle && from != AppLocation::VSArena;
}

void SceneHelper::WatchScenes() {
  static const Scope watch = SceneShown.Subscribe([](const std::string& scene) {
    previous = std::exchange(current, scene);
    ++shown[scene];
  });
}

}  // namespace game
