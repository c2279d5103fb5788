// The road through a story, against the local server: a film, a song, a film, ... The songs themselves are not sung.

#include "foundation/singleton_mono.h"
#include "net/udid_manager.h"
#include "platform/data/files.h"
#include "platform/run/steps.h"
#include "playroom/road.h"
#include "shell/scene_helper.h"
#include "songs/stories_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class TheStory : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    SetScreenSize({1080, 1920});
    Await(UDIDManager::TryFetchAsync());
    ASSERT_TRUE(Await(StoriesManager::Instance().Fetch()));
  }
  void TearDown() override {
    ClearWorld();
    SingletonHelper::DestroyAllInstance();
    SingletonMonoHelper::DestroyAllInstance();
    FreeTheDead();
    LocalGame::TearDown();
  }
  static bool Do(const std::string& steps) {
    const auto task = RunSteps(steps);
    return FramesUntil([&] { return task.Ended(); });
  }
  static void Sing(int progress) {
    const std::string sid = Play::Latest->Meta().Sid;
    Play::Latest->results.push_back({.sid = sid, .blood = 30, .score = 900, .progress = progress});
  }
};

TEST_F(TheStory, LeadsFromItsFirstFilmToItsResult) {
  const StoryModel story = *StoriesManager::Instance().mainStoryModels.at(0);
  const size_t songs = story.ChapterModels.size();
  SceneHelper::TryShowPlayRoomWithLoading(story, story.ChapterModels.front().Stage.MetaModel.Sid);
  for (size_t i = 1; i < songs; ++i) {
    ASSERT_TRUE(Do("wait VideoRoom; tap next; wait PlayRoom"));
    Sing(100);
    Road::Of(PlayMode::Story).go_on(Play::Latest);
  }
  ASSERT_TRUE(Do("wait VideoRoom; tap next; wait PlayRoom"));
  Sing(100);
  WriteFile(Play::Latest->after.file, "damaged");
  SceneHelper::ShowVideoRoomAsync();  // what can't be shown is skipped
  ASSERT_TRUE(Do("wait EndRoom"));
  EXPECT_EQ(Play::Latest->results.size(), songs);
  EXPECT_EQ(Play::Latest->StoryProgress(), 100);
}

}  // namespace
}  // namespace game
