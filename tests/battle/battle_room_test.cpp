#include "battle/battle_room.h"

#include <set>

#include "foundation/notifications.h"
#include "tests/battle/battle_stage.h"

namespace game {
namespace {
using namespace platform;

// A song of five seconds at 120 beats a minute against a recorded rival. The count begins 1.8 s after the scene, takes
// two, and the music follows at once.
class InBattle : public BattleStage {
 protected:
  InBattle() {
    SetSong({.Actions = {{.ts = 1000, .hitType = 2},
                         {.ts = 1000, .hitType = 1},
                         {.ts = 2000, .hitType = 2},
                         {.ts = 2000, .keyValue = 1, .hitType = 1},
                         {.ts = 4000, .hitType = 2},
                         {.ts = 4000, .keyValue = 1, .hitType = 1}},
             .Bpm = 120,
             .TotalTime = 5000});
    const auto record = std::make_shared<HitRecord>(HitRecord{.role = HitType::BOSS});
    record->actions = {{.ts = 1000, .ts_hit_offset = 1000}, {.ts = 4000, .key = 1, .ts_hit_offset = 3990}};
    record->emoticon_info["grin"].EID = "grin";
    record->emoticon_send_actions = {{1500, "grin"}};
    match->fighters = {{.id = "me", .name = "Ana"},
                       {.id = "you", .name = "Zed", .side = PlayType::Boss, .record = record}};
    answer = Json::Object{{"gain_diamond", 5}};
    Begin();
  }
  static std::string Label(const char* name) { return Text(FindVisible(name)).Get(); }
};

TEST_F(InBattle, LetsASongBringAnotherBossForTheComputer) {
  Fighter& boss = match->fighters.emplace_back(Fighter{.side = PlayType::Boss});
  Fighter& rival = match->fighters[1];
  boss.actor = Object::Make("boss").Add<Actor>();
  const auto team = rival.team;
  const TemplatePtr next = Template::Find("BF_Default");
  ChangeFigure(*match, next);
  EXPECT_EQ(boss.actor->Look().figure.prefab, next);
  EXPECT_EQ(rival.team, team);
  match->fighters.pop_back();
}

TEST_F(InBattle, LeadsFromTheCountToTheReport) {
  std::string said;
  const auto load =
      std::exchange(RoleDecorContainer::LoadEmoticon, [&](Object bubble, const EmoticonInfoModel& emoticon, bool) {
        said += emoticon.EID + (bubble.WorldPosition().x < 0 ? " left " : " right ");
      });
  Do("auto");
  Run(1.9);
  EXPECT_EQ(Label("countDown"), "3");
  Run(4.2);  // 2.4 s of the song
  EXPECT_EQ(Label("rightScore"), "2000");
  EXPECT_EQ(Label("leftScore"), "0") << "he missed his second note";
  EXPECT_EQ(Label("time"), "00:02");
  NotificationCenter::ShowEmojiMulti(EmoticonInfoModel{.EID = "cheer"}, "me");
  EXPECT_EQ(said, "grin left cheer right ");
  RoleDecorContainer::LoadEmoticon = load;
  Run(10);
  ASSERT_TRUE(over);
  EXPECT_EQ(reported["process"]["emoticon_send_actions"][size_t(0)]["eid"].String(), "cheer");
  EXPECT_EQ(reported["score"].Int(), 3000);
  EXPECT_EQ(reported["c_count"].Int(), 3);
  EXPECT_EQ(reported["battle"]["rival_score"].Int(), 1000);
  EXPECT_EQ(reported["battle"]["result"].Int(), 2) << "won";
  EXPECT_EQ(reported["process"]["actions"].Items().size(), 3u);
  EXPECT_EQ(Match::Current->result["gain_diamond"].Int(), 5);
}

TEST_F(InBattle, GoesOnWhileThePlayerIsAway) {
  Do("sleep 4.7; finger 0 down; finger 0 up; sleep 0.5");  // 1.5 s of the song
  PauseApp(true);
  EXPECT_EQ(kept["score"].Int(), 1000);
  EXPECT_EQ(kept["pass_note_count"].Int(), 1);
  machine += 2;
  PauseApp(false);
  Run(0.1);
  EXPECT_NEAR(FindAny<PlayField>()->Time(), 3580, 80);
  EXPECT_EQ(Label("rightScore"), "0") << "a missed note costs as much as one brings";
  Run(10);
  ASSERT_TRUE(over);
  EXPECT_EQ(reported["miss"].Int(), 2);
  EXPECT_EQ(reported["battle"]["rival_score"].Int(), 1000) << "as if nothing had happened";
  EXPECT_EQ(reported["back_run"].Int(), 1);
}

TEST_F(InBattle, GoesOnHoweverOftenThePlayerLooksAway) {
  for (const double seconds : {5, 1}) {  // past the whole count, then in the song
    PauseApp(true);
    machine += seconds;
    PauseApp(false);
    Run(0.1);
  }
  EXPECT_GT(FindAny<PlayField>()->Time(), 2000);
  Run(10);
  EXPECT_TRUE(over);
}

// A fourth one, who helps them, has a place of his own, and never changes it.
TEST_F(BattleStage, PutsACalledGodBehindHisTeam) {
  SetSong({.Bpm = 120, .TotalTime = 9000});
  match->by_score = true;
  match->fighters = {{.id = "a"}, {.id = "b"}, {.id = "god", .called = true}, {.id = "c"}, {.side = PlayType::Boss}};
  Begin();
  const auto feet = [this] {
    std::vector<std::pair<float, float>> all;
    for (const Fighter& fighter : match->fighters) all.emplace_back(fighter.actor->Feet().x, fighter.actor->Feet().y);
    return all;
  };
  const auto before = feet();
  EXPECT_EQ(std::set(before.begin(), before.end()).size(), 5u) << "nobody stands in another";
  match->fighters[2].tally.score = 300;
  match->fighters[3].tally.score = 200;
  RunTo(4);
  const auto now = feet();
  EXPECT_EQ(now[2], before[2]);
  EXPECT_EQ(now[3], before[0]) << "the best of the three stands in front";
}

Task<> Await(Completion<void> ready) { co_await ready; }
TEST_F(InBattle, WaitsForWhoSingsForARecord) {
  Completion<void> ready;
  match->hold = [=](Object) { return Await(ready); };
  Do("sleep 5.2");  // 1.5 s of the song
  PauseApp(true);
  machine += 2;
  PauseApp(false);
  Run(1);
  ready.Set();
  Run(2.1);  // four beats
  EXPECT_NEAR(FindAny<PlayField>()->Time(), 1580, 100);
  Run(3);
  EXPECT_FALSE(over);
  Run(4);
  EXPECT_TRUE(over);
}

}  // namespace
}  // namespace game
