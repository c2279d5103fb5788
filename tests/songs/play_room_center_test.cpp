#include "songs/play_room_center.h"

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

class Session : public testing::Test {
 protected:
  void TearDown() override { PlayRoomCenter::DestroyImmediate(), FreeTheDead(); }
  PlayRoomCenter& center = PlayRoomCenter::Instance();
};

TEST_F(Session, EachModeKnowsItsPlayingStage) {
  StageModel group = Song("easy");
  group.MoreStageModels = {Song("hard", 50)};
  center.PrepareLoadingStage(group, "hard");
  const std::string round = center.RoundID;
  EXPECT_EQ(center.CurrentPlayingStageModel()->MetaModel.Hp, 50);
  center.PrepareLoadingStory(Story("s"), "b", "begin.mp4");
  EXPECT_EQ(center.CurrentPlayingStageModel()->MetaModel.Sid, "b");
  EXPECT_EQ(center.beginVideoPath, "begin.mp4");
  EXPECT_NE(center.RoundID, round);
  center.TryDestroyPlayRoom();
  EXPECT_EQ(center.CurrentPlayMode, PlayMode::Story);
  EXPECT_FALSE(center.CurrentPlayingStageModel());
}

TEST_F(Session, CountdownIsFourBeats) {
  for (const auto& [bpm, period] : {std::pair(120.f, 500), {128.f, 468}}) {
    BeatmapModel chart;
    chart.Bpm = bpm;
    center.Prepare({chart, {}});
    EXPECT_EQ(center.CountdownPeriod, period);
    EXPECT_EQ(center.CalculateOffsetTs(), 4 * period);
  }
}

TEST_F(Session, HpBonusesCountOncePerPlay) {
  for (int replay = 0; replay < 2; ++replay) {
    center.PrepareLoadingStage(Song("a"), "a");
    center.PrepareHp("20");
    EXPECT_EQ(center.Hp, 120);
    EXPECT_EQ(center.Extras, (std::map<std::string, int>{{"ab_extra_hp", 20}}));
  }
  center.PrepareHp("many");
  EXPECT_EQ(center.Hp, 100);
}

TEST_F(Session, AStageOfAStoryPlayedAgainCountsOnce) {
  center.PrepareLoadingStory(Story("s"), "a");
  center.AppendResultSummary(Result("a", 100));
  center.PrepareLoadingStory(Story("s"), "b");
  center.AppendResultSummary(Result("b", 40));
  EXPECT_EQ(center.GetStoryProgress(), 33);
  center.PrepareLoadingStory(Story("s"), "b");
  center.AppendResultSummary(Result("b", 100));
  EXPECT_EQ(center.GetStoryProgress(), 66);
}

}  // namespace
