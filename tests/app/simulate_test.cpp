#include "app/simulate.h"

#include <gtest/gtest.h>

#include "platform/data/json.h"

namespace game {
namespace {
using platform::Json;

// At 120 beats a minute a hold has a check point every 125 ms. Frames come every 16 ms: ..., 1136, 1152, ...
struct Case {
  const char* name;
  const char* actions;
  const char* touches;
  const char* expected;  // what is named here, of the result
  int side = 0, hp = 10;
};

const Case kCases[] = {
    {"each edge of the tap windows",
     R"([{"ts": 1000}, {"ts": 2000}, {"ts": 3000}, {"ts": 4000}, {"ts": 5000}, {"ts": 6000}])",
     R"([[925, 0, 1], [926, 0, 0], [2076, 0, 1], [2077, 0, 0], [3100, 0, 1], [3101, 0, 0], [3899, 0, 1], [3900, 0, 0],
         [5150, 0, 1], [5151, 0, 0], [6151, 0, 1], [6152, 0, 0]])",
     R"({"log": [[0, "tap", "perfect", 925], [1, "tap", "great", 2076], [2, "tap", "great", 3100],
                 [3, "tap", "good", 3899], [4, "tap", "good", 5150], [5, "tap", "miss", 6160]],
         "score": 9, "perfect": 1, "great": 2, "good": 2, "miss": 1, "max_combo": 5, "has_full_combo": false,
         "blood": 9, "node_count": 6, "full_score": 18, "top_star": 0, "progress": 110, "c_count": 6,
         "ended_by": "song", "end_ms": 11504})"},
    {"a finger that waits hits the next note, and no other", R"([{"ts": 1000}, {"ts": 1100}, {"ts": 2000}])",
     R"([[849, 0, 1], [1090, 0, 0]])",
     R"({"log": [[0, "tap", "good", 864], [1, "tap", "miss", 1264], [2, "tap", "miss", 2160]], "c_count": 1})"},
    {"a hold kept to its end", R"([{"ts": 1000, "action_type": 2, "duration": 1000}])",
     R"([[1140, 0, 1], [2500, 0, 0]])",
     R"({"log": [[0, "head", "perfect", 1140], [0, "check 1", "perfect", 1152], [0, "check 2", "perfect", 1200],
                 [0, "check 3", "perfect", 1328], [0, "check 4", "perfect", 1440], [0, "check 5", "perfect", 1568],
                 [0, "check 6", "perfect", 1696], [0, "check 7", "perfect", 1824], [0, "check 8", "perfect", 1952],
                 [0, "end", "perfect", 1952]],
         "score": 27, "perfect": 9, "max_combo": 9, "has_full_combo": true, "node_count": 9, "full_score": 27})"},
    {"a hold let go between two check points", R"([{"ts": 1000, "action_type": 2, "duration": 1000}])",
     R"([[1000, 0, 1], [1437, 0, 0]])", R"({"score": 12, "perfect": 4, "miss": 0, "max_combo": 4, "blood": 10})"},
    {"a hold let go at its first check point", R"([{"ts": 1000, "action_type": 2, "duration": 1000}])",
     R"([[1000, 0, 1], [1066, 0, 0]])",
     R"({"log": [[0, "head", "perfect", 1000], [0, "check 1", "perfect", 1066], [0, "end", "miss", 1066]],
         "score": 3, "perfect": 2, "miss": 1, "max_combo": 1, "blood": 9})"},
    {"another lane ends a hold that ran out; it costs HP when it leaves the lane",
     R"([{"ts": 1000, "key": 2, "action_type": 2, "duration": 400}, {"ts": 1200}, {"ts": 2100}, {"ts": 2200}])",
     R"([[1151, 0, 1], [1160, 0, 0], [2100, 0, 1], [2110, 0, 0], [2200, 0, 1]])",
     R"({"log": [[0, "head", "miss", 1151], [1, "tap", "perfect", 1152], [2, "tap", "perfect", 2100],
                 [3, "tap", "perfect", 2200]],
         "miss": 1, "blood": 9, "max_combo": 2})"},
    {"without HP the play is over at once; a hold that is held then is left out",
     R"([{"ts": 500, "key": 3, "action_type": 2, "duration": 2000}, {"ts": 1000}, {"ts": 1000, "key": 1}])",
     R"([[500, 3, 1], [1152, 1, 1]])",
     R"({"log": [[0, "head", "perfect", 500], [0, "check 1", "perfect", 576], [0, "check 2", "perfect", 704],
                 [0, "check 3", "perfect", 816], [0, "check 4", "perfect", 944], [0, "check 5", "perfect", 1072],
                 [1, "tap", "miss", 1152]],
         "score": 18, "perfect": 0, "miss": 1, "max_combo": 6, "blood": 0, "progress": 11, "c_count": 2,
         "ended_by": "hp", "end_ms": 1152})",
     0, 0},
    {"a press at time 0 counts with the next report", R"([{"ts": 100}])", R"([[0, 0, 1], [50, 1, 1]])",
     R"({"log": [[0, "tap", "perfect", 50]], "c_count": 2})"},
    {"notes out of order, and those of the rival",
     R"([{"ts": 3000}, {"ts": 1000, "hit_type": 2}, {"ts": 1000, "hit_type": 1},
         {"ts": 2000, "hit_type": 1, "action_type": 2, "duration": 500}])",
     R"([[1000, 0, 1], [1010, 0, 0], [3000, 0, 1]])",
     R"({"log": [[1, "tap", "perfect", 1000], [0, "tap", "perfect", 3000]], "node_count": 8, "full_score": 6,
         "perfect": 2, "miss": 0})",
     1},
};

std::string ScenarioText(const Case& c) {
  return std::string(R"({"frame_ms": 16, "beatmap": {"bpm": 120, "total_time": 10000, "actions": )") + c.actions +
         R"(}, "touches": )" + c.touches + R"(, "side": )" + std::to_string(c.side) + R"(, "hp": )" +
         std::to_string(c.hp) + "}";
}

TEST(Simulate, JudgesScenarios) {
  for (const Case& c : kCases) {
    const Json result = Json::Parse(SimulateScenario(ScenarioText(c), true)), expected = Json::Parse(c.expected);
    for (const auto& [name, value] : expected.Members())
      EXPECT_EQ(result[name].Text(), value.Text()) << c.name << ": " << name;
  }
}

TEST(Simulate, JudgesLongFramesAsShortOnes) {
  const Case c{"", R"([{"ts": 1000, "action_type": 2, "duration": 1000}, {"ts": 2250}, {"ts": 2500}])",
               R"([[1000, 0, 1], [1990, 0, 0], [2500, 0, 1]])"};
  std::string scenario = ScenarioText(c);
  const Json wanted = Json::Parse(SimulateScenario(scenario, false));
  scenario.replace(scenario.find("16"), 2, "500");
  const Json result = Json::Parse(SimulateScenario(scenario, false));
  EXPECT_EQ(wanted["perfect"].Int(), 10);
  for (const char* name : {"score", "perfect", "miss", "max_combo"}) EXPECT_EQ(result[name].Int(), wanted[name].Int());
}

TEST(Simulate, RefusesWhatIsNoScenario) {
  for (const char* scenario : {
           R"({"frame_ms": 16})",
           R"({"frame_ms": 0, "beatmap": {"bpm": 120}})",
           R"({"frame_ms": 16, "beatmap": {"bpm": 0}})",
           R"({"frame_ms": 16, "beatmap": {"bpm": 120, "actions": [{"ts": 3000000000}]}})",
           R"({"frame_ms": 16, "beatmap": {"bpm": 120}, "touches": [[5, 4, 1]]})",
           R"({"frame_ms": 16, "beatmap": {"bpm": 120}, "touches": [[5, 0, 1], [4, 0, 0]]})",
       }) {
    EXPECT_THROW(SimulateScenario(scenario, false), platform::JsonError) << scenario;
  }
  EXPECT_EQ(Simulate("/no/such/file", false), 1);
}

}  // namespace
}  // namespace game
