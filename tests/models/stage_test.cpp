#include "models/stage.h"

#include <gtest/gtest.h>

namespace game {
namespace {
using platform::ParseJson;

TEST(Stage, ReadsSidesDifficultyAndVersions) {
  const auto song = ParseJson<StageModel>(R"({
      "stage": {"sid": "a", "difficulty": 9, "play_type": 2,
                "game_config": {"asset": {"url": "n", "md5": "1"}, "vs_asset": {"url": ""}}},
      "more": [{"stage": {"sid": "b", "play_type": 7}, "favorite_ts": 5}], "favorite_ts": -1})");
  EXPECT_EQ(song.MetaModel.CurrentDifficulty(), 8);
  EXPECT_EQ(song.MetaModel.GetHitType(), HitType::BOSS);
  EXPECT_EQ(song.MetaModel.GameConfig->CurrentAsset().URLStr, "n");
  EXPECT_EQ(song.SelectForSid("b").MetaModel.GetPlayType(), PlayType::None);
  EXPECT_EQ(&song.SelectForSid("unknown"), &song);
  EXPECT_TRUE(song.IsFavorite(false));
  EXPECT_FALSE(song.IsFavorite(true));
}

TEST(Stage, TellsTheStateOfTheFreeSong) {
  using State = FreePlayModel::State;
  const std::pair<const char*, State> cases[] = {
      {R"({"progress": {"current": 1, "max": 3}})", State::Progressing},
      {R"({"progress": {"current": 3, "max": 3}})", State::CanGet},
      {R"({"restriction": {"unlock_status": true, "unlock_type": 1}})", State::CanGet},
      {R"({"restriction": {"unlock_status": true, "unlock_type": 2}})", State::Finished},
  };
  for (const auto& [text, state] : cases) EXPECT_EQ(ParseJson<FreePlayModel>(text).GetState(), state) << text;
}

TEST(Stage, KnowsWhatFollowsInAStory) {
  const auto story = ParseJson<StoryModel>(
      R"({"chapters": [{"stage": {"stage": {"sid": "a"}}}, {"stage": {"stage": {"sid": "b"}}}]})");
  EXPECT_EQ(story.NextStageModelForSid("a")->GetSelfSid(), "b");
  EXPECT_EQ(story.NextStageModelForSid("b"), nullptr);
  EXPECT_EQ(story.NextStageModelForSid("unknown"), nullptr);
}

}  // namespace
}  // namespace game
