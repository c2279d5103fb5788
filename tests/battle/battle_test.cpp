#include "battle/battle.h"

#include <gtest/gtest.h>

#include <set>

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

// Four notes of each side and two of both, 100 ms apart, sung by six: the player first, then in turns for his rivals and
// for him.
struct ThreeAgainstThree : testing::Test {
  ThreeAgainstThree() {
    match.stage.Difficulty = 3;
    for (int i = 0; i < 10; ++i)
      chart.Actions.push_back({.ts = 500 + 100 * i, .keyValue = i % 4, .hitType = kWhose[i]});
    for (int i = 0; i < 6; ++i) {
      Fighter& singer = match.fighters.emplace_back(
          Fighter{.id = std::to_string(i), .side = i % 2 ? PlayType::Boss : PlayType::Bf, .place = i / 2});
      const auto record = std::make_shared<HitRecord>(*RecordOfAll());
      record->role = NotesOf(singer.side);
      if (i > 0) singer.record = record;
    }
  }
  std::shared_ptr<const HitRecord> RecordOfAll() const {
    const auto record = std::make_shared<HitRecord>();
    for (const BeatmapActionModel& note : chart.Actions)
      record->actions.push_back({.ts = note.ts, .key = note.keyValue, .ts_hit_offset = note.ts, .hit_result = 5});
    return record;
  }
  void Sing(Battle& battle) {
    for (double now = 0; !battle.Over(); now += 10) {
      std::array<bool, kLaneCount> down{};
      for (const Note& note : battle.timeline.notes)
        if (!note.IsCPUCell() && std::abs(now - double(note.ts)) < 40) down[size_t(note.lane)] = true;
      battle.Lanes(down, now);
      battle.Frame(now);
    }
  }
  std::vector<int> Points() const {
    std::vector<int> points;
    for (const Fighter& fighter : match.fighters) points.push_back(fighter.tally.Points());
    return points;
  }

  static constexpr int kWhose[] = {1, 2, 3, 1, 2, 1, 2, 3, 1, 2};
  BeatmapModel chart{.Bpm = 120, .TotalTime = 1500};
  Match match;
  PlayView view;
};

TEST_F(ThreeAgainstThree, GivesTheFullScoreToWhoeverMissesNothing) {
  auto worse = std::make_shared<HitRecord>(*match.fighters[2].record);
  worse->actions[1].hit_result = int(InnerHitResult::Good);
  match.fighters[2].record = worse;
  Battle battle(match, chart, 1500, view);
  Sing(battle);
  EXPECT_EQ(Points(), (std::vector{3000, 3000, 2625, 3000, 3000, 3000}));
  EXPECT_EQ(SideScore(match, PlayType::Bf), 8625);
}

TEST_F(ThreeAgainstThree, LetsWhoLeavesMissTheRest) {
  Fighter& rival = match.fighters[1];
  rival.live = true;
  Battle battle(match, chart, 1500, view);
  battle.Frame(500);
  battle.Apply(rival, {.ts = 500, .at = 500, .result = InnerHitResult::Perfect, .score = 500, .combo = 1});
  battle.Leave(rival);
  Sing(battle);
  EXPECT_EQ(rival.tally.Count(InnerHitResult::Miss), 3);
  EXPECT_EQ(rival.tally.Points(), 0);
}

TEST_F(ThreeAgainstThree, ShowsNoOldHitsButStrikes) {
  struct Listener : Mechanic {
    void Judged(Fighter&, const Hit& hit, const Note*) override { heard.push_back(hit.effect); }
    void Counted(Fighter&, const Hit&) override { ++counted; }
    std::vector<int> heard;
    int counted = 0;
  };
  Fighter& rival = match.fighters[1];
  rival.live = true;
  Battle battle(match, chart, 1500, view);
  battle.Frame(1400);
  auto* listener = new Listener;
  battle.mechanics.emplace_back(listener);
  constexpr int kStrike = int(EffectNodeType::VavizAttack);
  for (const int effect : {0, kStrike})
    battle.Apply(rival, {.ts = 500, .at = 500, .result = InnerHitResult::Perfect, .effect = effect});
  EXPECT_EQ(listener->heard, std::vector{kStrike});
  EXPECT_EQ(listener->counted, 2);
}

TEST_F(ThreeAgainstThree, LetsRecordsStandStillWhileThePlayersLineIsAway) {
  struct Listener : Mechanic {
    void Judged(Fighter& by, const Hit&, const Note*) override { heard.insert(by.id); }
    std::set<std::string> heard;
  };
  match.Self().presence = Presence::Away;
  Battle battle(match, chart, 1500, view);
  auto* listener = new Listener;
  battle.mechanics.emplace_back(listener);
  Sing(battle);
  EXPECT_EQ(listener->heard, std::set{match.Self().id});
  EXPECT_EQ(Points(), std::vector(6, 3000)) << "they count on";
}

TEST_F(ThreeAgainstThree, PlaysABonusRoundThatChangesNoTally) {
  Battle song(match, chart, 1500, view);
  Sing(song);
  for (BeatmapActionModel& note : chart.Actions) note.hitType = 0;
  for (Fighter& fighter : match.fighters)
    if (fighter.record) fighter.record = RecordOfAll();
  Battle bonus(match, chart, 1500, view, Battle::Bonus);
  Sing(bonus);
  for (const Fighter& fighter : match.fighters) {
    EXPECT_EQ(fighter.tally.max_combo, &fighter == &match.Self() ? 6 : 4) << "only he sings those of both sides";
    EXPECT_EQ(bonus.TallyOf(fighter).combo, 10) << "everybody sings all";
  }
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
