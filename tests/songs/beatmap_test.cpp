#include "songs/beatmap.h"

#include <gtest/gtest.h>

namespace game {
namespace {
using platform::JsonError;
using StageJsonParser::ParseFromJsonString;

TEST(Beatmap, ReadsNotesAndKeepsThemThroughACopy) {
  const BeatmapModel chart =
      ParseFromJsonString(R"({"bpm": 128, "speed": 1.25, "total_time": 4000, "hp_rate": 1, "actions": [
      {"ts": 500, "action_type": 1, "key": -1, "hit_type": 7},
      {"ts": 900, "action_type": 2, "key": 2, "hit_type": 1, "duration": 400, "action_flag": 4}]})");
  const BeatmapModel copy = ParseFromJsonString(platform::ToJson(chart));
  ASSERT_EQ(copy.Actions.size(), 2u);
  EXPECT_TRUE(copy.Ambients.empty());
  EXPECT_EQ(copy.Speed, 1.25f);

  const BeatmapActionModel &tap = copy.Actions[0], &hold = copy.Actions[1];
  EXPECT_EQ(tap.GetKey(), GameDetailKeyType::Forth);
  EXPECT_EQ(tap.GetHitType(), HitType::ALL);
  EXPECT_EQ(tap.GetActionType(), BeatmapActionModel::ActionType::Hit);
  EXPECT_EQ(hold.GetKey(), GameDetailKeyType::Third);
  EXPECT_EQ(hold.GetActionType(), BeatmapActionModel::ActionType::Hold);
  EXPECT_FALSE(hold.IsShieldNode()) << "a shield only where the mode has shields";
}

TEST(Beatmap, RefusesWhatCannotBePlayed) {
  EXPECT_TRUE(ParseFromJsonString("").Actions.empty());
  for (const char* chart : {
           "{",
           "[]",
           R"({"actions": []})",
           R"({"bpm": 0})",
           R"({"bpm": -120})",
           R"({"bpm": 1e300})",
           R"({"bpm": 120, "total_time": 3000, "actions": [{"ts": 1, "action_type": 2, "duration": 3001}]})",
           R"({"bpm": 120, "actions": [{"ts": 1, "action_type": 2, "duration": 2000000000}]})",
       }) {
    EXPECT_THROW(ParseFromJsonString(chart), JsonError) << chart;
  }
}

}  // namespace
}  // namespace game
