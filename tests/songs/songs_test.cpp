#include <gtest/gtest.h>

#include <algorithm>

#include "platform/data/files.h"
#include "songs/beatmap.h"

namespace game {
namespace {
using platform::Json;

// The project's own songs, as the build made them.
TEST(OwnSongs, HaveChartsThatFitTheMusic) {
  const std::vector<std::string> songs = platform::ListDirectories(platform::ContentDirectory() + "/songs");
  ASSERT_GE(songs.size(), 1u);
  for (const std::string& folder : songs) {
    struct About {
      struct Chart {
        std::string file;
        int difficulty = 0;
        void Json(platform::JsonFields& f) { f("file", file)("difficulty", difficulty); }
      };
      float bpm = 0;
      int length = 0;
      std::vector<Chart> charts;
      void Json(platform::JsonFields& f) { f("bpm", bpm)("length", length)("charts", charts); }
    };
    const auto about = platform::FromJson<About>(Json::Parse(platform::ReadFile(folder + "/song.json")));
    EXPECT_FALSE(about.charts.empty()) << folder;
    size_t notes_of_easier = 0;
    for (const About::Chart& chart : about.charts) {
      SCOPED_TRACE(folder + "/" + chart.file);
      const BeatmapModel map = StageJsonParser::ParseFromJsonString(platform::ReadFile(folder + "/" + chart.file));
      EXPECT_EQ(map.Bpm, about.bpm);
      EXPECT_EQ(map.TotalTime, about.length);
      for (const HitType side : {HitType::BOSS, HitType::BF})
        EXPECT_GT(std::ranges::count(map.Actions, side, &BeatmapActionModel::GetHitType), 0);
      EXPECT_GT(map.Actions.size(), notes_of_easier);
      notes_of_easier = map.Actions.size();
      EXPECT_GE(map.Actions.front().ts, 1600) << "it can't be seen falling";
      constexpr int kAgain = 170;    // ms from one strike of a thumb to its next
      int last = 0, thumbs[2] = {};  // when each may strike, left and right
      for (const BeatmapActionModel& note : map.Actions) {
        EXPECT_GE(note.ts, last) << "in time order";
        last = note.ts;
        int& thumb = thumbs[int(note.GetKey()) * 2 / kLaneCount];
        EXPECT_GE(note.ts, thumb) << "more than two thumbs can play";
        thumb = note.ts + std::max(kAgain, note.duration + 90);
      }
      EXPECT_LT(*std::ranges::max_element(thumbs), about.length);
    }
  }
}

}  // namespace
}  // namespace game
