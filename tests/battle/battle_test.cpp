#include "battle/battle.h"

#include <gtest/gtest.h>

#include "app/simulate.h"

namespace game {
namespace {
using platform::Json;

// At 120 beats a minute a hold has a check point every 125 ms. Frames come every 16 ms.
std::string Scenario(const std::string& notes, const std::string& touches, const std::string& rival,
                     const std::string& more = R"("side": 1)") {
  return R"({"frame_ms": 16, "difficulty": 3, "beatmap": {"bpm": 120, "total_time": 6000, "actions": )" + notes +
         R"(}, "touches": )" + touches + R"(, "rival": )" + rival + ", " + more + "}";
}
Json Play(const std::string& scenario) { return Json::Parse(SimulateScenario(scenario, false)); }

void Expect(const char* what, const Json& result, const char* expected) {
  const Json wanted = Json::Parse(expected);
  for (const auto& [name, value] : wanted.Members())
    EXPECT_EQ(result[name].Text(), value.Text()) << what << ": " << name;
}

// A rival with four steps of 750 points each: a tap, another one, and a hold with one check point.
TEST(Battle, FollowsTheRecordOfARival) {
  const std::string notes = R"([{"ts": 1000, "hit_type": 1}, {"ts": 2000, "key": 1, "hit_type": 1},
      {"ts": 3000, "key": 2, "hit_type": 1, "action_type": 2, "duration": 200}, {"ts": 4000, "hit_type": 2}])";
  const struct {
    const char *what, *actions, *expected;
    int role = 1;
  } cases[] = {
      {"what he did", R"([{"ts": 1000, "ts_hit_offset": 1030, "hit_result": 4},
                          {"ts": 2000, "key": 1, "ts_hit_offset": 2010, "hit_result": 3},
                          {"ts": 3000, "key": 2, "ts_hit_offset": 3000, "ts_hit_end": 3150, "hit_result": 5}])",
       R"({"score": 2438, "perfect": 2, "great": 1, "good": 1, "miss": 0, "combo": 4, "max_combo": 4})"},
      {"a hold let go after its head", R"([{"ts": 3000, "key": 2, "ts_hit_offset": 3000, "ts_hit_end": 3000,
                                            "hit_result": 5, "hit_check_count": 0}])",
       R"({"score": 750, "perfect": 1, "miss": 2, "combo": 1})"},
      {"results that the record leaves open",
       R"([{"ts": 1000, "ts_hit_offset": 1076}, {"ts": 2000, "key": 1, "ts_hit_offset": 2151, "hit_result": 1},
           {"ts": 3000, "key": 2, "ts_hit_offset": 3101, "ts_hit_end": 3200, "hit_result": 77}])",
       R"({"perfect": 2, "great": 1, "good": 0, "miss": 1})"},
      {"notes that it doesn't know, and a touch that there was not", R"([{"ts": 1000, "key": 3, "ts_hit_offset": 1000},
                                                                        {"ts": 2000, "key": 1, "ts_hit_offset": -1}])",
       R"({"score": 0, "miss": 3, "combo": 0})"},
      {"the record of the other side", R"([{"ts": 1000, "ts_hit_offset": 1000, "hit_result": 5}])", R"({"miss": 3})",
       2},
  };
  for (const auto& c : cases) {
    const std::string rival = R"({"role": )" + std::to_string(c.role) + R"(, "actions": )" + c.actions + "}";
    Expect(c.what, Play(Scenario(notes, "[]", rival))["rival"], c.expected);
  }
}

TEST(Battle, CountsInTheFirstFrameInWhichSomethingIsDue) {
  const std::string notes = R"([{"ts": 1000, "hit_type": 1}, {"ts": 2000, "hit_type": 1},
      {"ts": 3000, "hit_type": 1, "action_type": 2, "duration": 250}, {"ts": 1000, "hit_type": 2}])";
  const std::string rival = R"({"role": 1, "actions": [{"ts": 1000, "ts_hit_offset": 1008, "hit_result": 5},
      {"ts": 3000, "ts_hit_offset": 3008, "ts_hit_end": 3250, "hit_result": 5, "hit_check_count": 2}]})";
  const Json result =
      Play(Scenario(notes, "[[1150, 0, 1]]", rival,
                    R"("side": 1, "show": [1008, 1024, 1152, 2144, 2160, 2992, 3008, 3056, 3072, 3184, 3200, 99999])"));
  EXPECT_EQ(result["shown"].Text(),
            "[[0,0],[0,600],[1500,600],[1500,600],[1500,0],[1500,0],[1500,600],[1500,600],"
            "[1500,1200],[1500,1200],[1500,1800],[1500,1800]]");
}

TEST(Battle, MakesARecordThatPlaysTheSame) {
  const std::string notes = R"([{"ts": 1000, "key": 1, "hit_type": 2},
      {"ts": 2000, "key": 2, "hit_type": 2, "action_type": 2, "duration": 1000}, {"ts": 3500, "key": 9, "hit_type": 2}])";
  const char* const touches[] = {
      "[[1080, 1, 1], [1090, 1, 0], [1990, 2, 1], [3400, 2, 0], [3500, 3, 1]]",
      "[[920, 1, 1], [930, 1, 0], [2001, 2, 1], [2437, 2, 0]]",  // the hold let go
      "[[2100, 2, 1], [2110, 2, 0]]",                            // at its first check point
      "[]",
  };
  for (const char* touch : touches) {
    const Json played = Play(Scenario(notes, touch, R"({"role": 1, "actions": []})"));
    EXPECT_EQ(played["record"]["role"].Int(), 2);
    const Json repeated = Play(Scenario(notes, "[]", played["record"].Text(), R"("side": 2)"));
    EXPECT_EQ(repeated["rival"].Text(), played["player"].Text()) << touch;
  }
  const Json record = Play(Scenario(notes, touches[0], R"({"role": 1, "actions": []})"))["record"];
  Expect("the record", record, R"({"miss_expire": 150, "actions": [
      {"ts": 1000, "key": 1, "ts_hit_offset": 1080, "ts_hit_end": 0, "hit_result": 4, "hit_check_count": -1},
      {"ts": 2000, "key": 2, "ts_hit_offset": 1990, "ts_hit_end": 2944, "hit_result": 5, "hit_check_count": 8},
      {"ts": 3500, "key": 9, "ts_hit_offset": 3500, "ts_hit_end": 0, "hit_result": 5, "hit_check_count": -1}]})");
  const Json missed = Play(Scenario(notes, "[]", R"({"role": 1, "actions": []})"))["record"];
  Expect("what was missed", missed,
         R"({"miss_events": [{"ts": 1000, "key": 1}, {"ts": 2000, "key": 2}, {"ts": 3500, "key": 9}],
      "combo_events": [{"ts": 1151, "combo": 0}, {"ts": 2151, "combo": 0}, {"ts": 3651, "combo": 0}]})");
}

TEST(Battle, AddsUpExactly) {
  std::string notes, touches;
  for (int i = 0; i < 900; ++i) {
    const std::string ts = std::to_string(100 + 200 * i), up = std::to_string(101 + 200 * i);
    notes += (i ? ", " : "") + (R"({"hit_type": 2, "ts": )" + ts + "}");
    touches += (i ? ", " : "") + ("[" + ts + ", 0, 1], [" + up + ", 0, 0]");
  }
  const std::string scenario = R"({"frame_ms": 16, "side": 1, "difficulty": 7, "rival": {"role": 1, "actions": []},
      "beatmap": {"bpm": 120, "total_time": 180000, "actions": [)" +
                               notes + R"(]}, "touches": [)" + touches + "]}";
  Expect("900 perfect taps", Play(scenario)["player"], R"({"score": 7000, "perfect": 900, "max_combo": 900})");
}

TEST(Battle, RefusesWhatIsNone) {
  for (const char* more : {R"("side": 0)", R"("side": 1, "show": [2, 1])"}) {
    const std::string rival = R"({"role": 1, "actions": []})";
    EXPECT_THROW(Play(Scenario("[]", "[]", rival, more)), platform::JsonError) << more;
  }
  EXPECT_THROW(Play(Scenario("[]", "[]", R"({"role": 1})")), platform::JsonError);
}

}  // namespace
}  // namespace game
