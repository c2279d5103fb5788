// The road through a story, against the local server: a film, a song, a film, ... The songs themselves are not sung.

#include "net/udid_manager.h"
#include "platform/data/files.h"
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
    Await(UDIDManager::TryFetchAsync());
    ASSERT_TRUE(Await(StoriesManager::Instance().Fetch()));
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
    Do("wait VideoRoom; tap next; wait PlayRoom");
    Sing(100);
    Road::Of(PlayMode::Story).go_on(Play::Latest);
  }
  Do("wait VideoRoom; tap next; wait PlayRoom");
  Sing(100);
  WriteFile(Play::Latest->after.file, "damaged");
  SceneHelper::ShowVideoRoomAsync();  // what can't be shown is skipped
  Do("wait EndRoom");
  EXPECT_EQ(Play::Latest->results.size(), songs);
  EXPECT_EQ(Play::Latest->StoryProgress(), 100);
}

}  // namespace
}  // namespace game
