#include "songs/play.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

StageModel Song(const std::string& sid, int hp = 100) {
  StageModel song;
  song.MetaModel.Sid = sid;
  song.MetaModel.Hp = hp;
  return song;
}

StoryModel Story(const std::string& id) {
  StoryModel story;
  story.StoryID = id;
  for (const char* sid : {"a", "b", "c"}) story.ChapterModels.push_back({Song(sid), {}, {}});
  return story;
}

ResultSummary Result(const std::string& sid, int progress) {
  ResultSummary result;
  result.sid = sid;
  result.progress = progress;
  return result;
}

TEST(Play, KnowsWhatIsPlayed) {
  StageModel group = Song("easy");
  group.MoreStageModels = {Song("hard", 50)};
  const Play song(group, "hard"), story(Story("s"), "b"), last(Story("s"), "c");
  EXPECT_EQ(song.Meta().Hp, 50);
  EXPECT_EQ(story.Meta().Sid, "b");
  EXPECT_EQ(story.Next()->MetaModel.Sid, "c");
  EXPECT_FALSE(last.Next());
  EXPECT_NE(song.id, song.Again().id);
  EXPECT_EQ(Play().Meta().Sid, "");
}

TEST(Play, HpBonusesCountOnce) {
  Play play(Song("a"), "a");
  for (int loaded = 0; loaded < 2; ++loaded) {
    play.GiveHp("20");
    EXPECT_EQ(play.hp, 120);
    EXPECT_EQ(play.extra_hp, (std::map<std::string, int>{{"ab_extra_hp", 20}}));
  }
  play.GiveHp("many");
  EXPECT_EQ(play.hp, 100);
}

TEST(Play, AStageOfAStoryPlayedAgainCountsOnce) {
  const auto play = [](const char* sid, int progress) {
    Play::Begin({Story("s"), sid});
    Play::Latest->results.push_back(Result(sid, progress));
    return Play::Latest->StoryProgress();
  };
  EXPECT_EQ(play("a", 100), 33);
  EXPECT_EQ(play("b", 40), 33);
  EXPECT_EQ(play("b", 100), 66);
  EXPECT_EQ(play("a", 100), 33) << "from its beginning";
  Play::Latest = std::make_shared<Play>();
}

}  // namespace
