#include "stage/solo_stage.h"

#include <gtest/gtest.h>

#include "platform/data/files.h"
#include "platform/run/steps.h"
#include "playroom/camera.h"
#include "roles/own_roles_manager.h"
#include "tests/stage/figures.h"

namespace game {
namespace {

using Roles = BeatmapAmbientModel::RoleAnimationType;

class SoloStages : public testing::Test {
 protected:
  void TearDown() override {
    stage.reset();
    ClearWorld();
  }

  void Open(double bpm,
            GameConfigure config = {.BfList = {"BF_A", "BF_B"},
                                    .GfList = {"GF_A"},
                                    .BossList = {"BOSS_A"},
                                    .BgList = {"BG_A", "NoAnimation", "BG_B"},
                                    .OtherList = {"missing", "Other_A", "Other_B"},
                                    .GroupList = {1, 2}},
            int flags = 0, PlayMode mode = PlayMode::Stage) {
    StageModel model;
    model.MetaModel.Sid = "song";
    model.MetaModel.assetFlag = flags;
    model.MetaModel.GameConfig = std::move(config);
    model.MetaModel.PlayTypeValue = int(PlayType::Bf);
    Play play(model, "song");
    play.mode = mode;
    play.assets->Of<ChallengeRoles>() = std::make_shared<ChallengeRoles>(
        ChallengeRoles{Template::Take(Figures(), "bf_play"), Template::Take(Figures(), "BF_B")});
    play.assets->Of<Bundle>() = std::make_shared<Bundle>(Figures({{"New Configuration Obj.json", R"({
        "cameraPosition": [{"x": 0.5, "y": 1}], "cameraOrthoSize": [4]})"}}));
    play.assets->Of<StageFilms>() = std::make_shared<StageFilms>(films);
    play.assets->chart.Bpm = float(bpm);
    play.assets->chart.Actions = notes;
    camera = Object::Make("camera").Add<StageCamera>();
    stage.emplace(play);
  }

  // Times at which the figure begins a nod anew, within some seconds.
  std::vector<int> Nods(const char* figure, double seconds) {
    std::vector<int> times;
    const Animator animator(FindObject(figure));
    for (int ms = 10; ms <= seconds * 1000; ms += 10) {
      StepFrame(0.01);
      const float before = animator.Time();
      stage->UpdateAnimation(ms);
      if (animator.Time() < before) times.push_back(ms);
    }
    return times;
  }

  std::string Judge(Note& note, InnerHitResult result = InnerHitResult::Perfect) {
    for (const char* figure : {"BF_A", "BOSS_A", "GF_A", "Other_A"}) Animator(FindObject(figure)).Play("Idle");
    note.head = note.result = {result};
    stage->RefreshWith(note);
    std::string moved;
    for (const char* figure : {"BF_A", "BOSS_A", "GF_A", "Other_A"})
      moved += Move(FindObject(figure)) == "Idle" ? '.' : figure[1];
    return moved;
  }

  StageFilms films;
  std::vector<BeatmapActionModel> notes;
  StageCamera* camera = nullptr;
  std::optional<SoloStage> stage;
};

TEST_F(SoloStages, NodsToTheBeat) {
  const struct {
    double bpm;
    std::vector<int> bf, gf;  // ms; the first nod comes when the figure has stood still for a moment
  } cases[] = {{120, {500, 1000, 1500, 2000}, {500, 1000, 1500, 2000}},
               {150, {1200}, {400, 800, 1200, 1600, 2000}},
               {200, {900, 1800}, {300, 600, 900, 1200, 1500, 1800}}};
  for (const auto& c : cases) {
    Open(c.bpm);
    EXPECT_EQ(Nods("BF_A", 2.05), c.bf) << c.bpm;
    stage.reset(), ClearWorld();
    Open(c.bpm);
    EXPECT_EQ(Nods("GF_A", 2.05), c.gf) << c.bpm;
    stage->SetPlaying(false);
    EXPECT_TRUE(Nods("GF_A", 1).empty());
    stage.reset(), ClearWorld();
  }
}

TEST_F(SoloStages, MovesThoseWhomTheSongNames) {
  Open(120);
  const struct {
    Roles type;
    const char *of_bf, *of_boss;
  } cases[] = {
      {Roles::Both, "F...", ".O.."},        {Roles::Left, "....", ".O.."},   {Roles::Right, "F...", "...."},
      {Roles::None, "....", "...."},        {Roles::Middle, "..F.", "..F."}, {Roles::LeftMiddle, "..F.", ".OF."},
      {Roles::RightMiddle, "F.F.", "..F."}, {Roles::All, "F.F.", ".OF."},    {Roles::NoAction, "....", "...."}};
  for (const auto& c : cases)
    for (const HitType side : {HitType::BF, HitType::BOSS}) {
      BeatmapActionModel action{.keyValue = 2, .hitType = int(side)};
      Note note(action, PlayType::Bf);
      note.RoleAnimationType = c.type;
      EXPECT_EQ(Judge(note), side == HitType::BF ? c.of_bf : c.of_boss) << int(c.type);
    }
  const std::vector<int> others{1};
  BeatmapActionModel action;
  Note note(action, PlayType::Bf);
  note.OtherTypes = &others;
  EXPECT_EQ(Judge(note), "...t") << "the first extra character: an empty group takes no place at the beginning";
}

TEST_F(SoloStages, HoldsMoveAgainAndAgain) {
  Open(120);
  BeatmapActionModel own{.at = 2, .keyValue = 0, .hitType = int(HitType::BF), .duration = 1000}, second = own;
  second.keyValue = 1;
  Note hold(own, PlayType::Bf), other(second, PlayType::Bf);
  hold.RoleAnimationType = other.RoleAnimationType = Roles::Both;
  stage->touched = true;
  std::string moved;
  for (Note* note : {&hold, &hold, &other, &hold, &hold, &hold}) moved += Judge(*note)[0];
  EXPECT_EQ(moved, "F..F.F") << "every second judgement of one lane while the finger stays";
  stage->touched = false;
  EXPECT_EQ(Judge(hold) + Judge(hold), "F...F...");

  BeatmapActionModel rival{.at = 2, .keyValue = 3, .hitType = int(HitType::BOSS), .duration = 500};
  Note watched(rival, PlayType::Bf);
  watched.RoleAnimationType = Roles::Both;
  StepFrame(0.2);
  stage->UpdateAnimation(500);
  EXPECT_EQ(Judge(watched), "....");
  int times = 0;
  for (int i = 0; i < 100; ++i) {
    StepFrame(0.01);
    stage->UpdateAnimation(1000 + i * 10);
    const Animator boss(FindObject("BOSS_A"));
    if (boss.State() == "rightSuccess" && boss.Time() == 0) ++times;
  }
  EXPECT_EQ(times, 4) << "at once and every 0.15 s, for as long as the note lasts";
}

TEST_F(SoloStages, ChangesWithTheSong) {
  Open(120);
  EXPECT_EQ(camera->object.Position(), (Vec2{0.5f, 1}));
  const auto shown = [] {
    std::string names;
    for (const char* name : {"BF_A", "BF_B", "GF_A", "BG_A", "BG_default", "BG_B", "Other_A", "Other_B"})
      if (FindObject(name)) names += std::string(name) + ' ';
    return names;
  };
  EXPECT_EQ(shown(), "BF_A GF_A BG_A Other_A ");
  stage->ChangeStage({.BfIndex = 1, .BackgroundIndex = 1});
  EXPECT_EQ(shown(), "BF_A GF_A BG_default Other_A ") << "characters change only when all three are named";
  stage->ChangeStage({.BfIndex = 1, .GfIndex = 0, .BossIndex = 0, .BackgroundIndex = 2, .OtherInts = {0, 1}});
  EXPECT_EQ(shown(), "BF_B GF_A BG_B Other_B ");
  stage->ChangeStage({.BfIndex = 7, .GfIndex = 7, .BossIndex = 7, .BackgroundIndex = 7, .OtherInts = {5, -1, 3}});
  EXPECT_EQ(shown(), "BF_B GF_A BG_B ");
}

// Its film is ready before the song asks for it, and stands still with the song.
TEST_F(SoloStages, HasFilmsBehindIt) {
  films["flight"] = ContentDirectory() + "/videos/lantern_flight_1.mp4";
  Open(120, {.BgList = {"BG_A", "flight"}});
  const VideoPlayer* film = FindObject("BG_film").Find("film").Get<VideoPlayer>();
  while (!film->Prepared()) StepFrame(0.01);
  EXPECT_FALSE(FindVisible("film"));
  stage->ChangeStage({.BackgroundIndex = 1});
  EXPECT_TRUE(FindVisible("film") && film->Playing());
  EXPECT_FALSE(FindObject("BG_A"));
  stage->SetPlaying(false);
  EXPECT_FALSE(film->Playing());
  stage->SetPlaying(true);
  EXPECT_TRUE(film->Playing());
  stage->ChangeStage({.BackgroundIndex = 0});
  EXPECT_FALSE(FindVisible("film") || film->Playing());
}

TEST_F(SoloStages, FillsInWhereTheBundleLacksAName) {
  Open(120, {.BfList = {"nobody"}, .GfList = {"NoAnimation"}, .BossList = {}, .BgList = {"../BG_A"}});
  EXPECT_TRUE(FindObject("BF_selfmade"));
  EXPECT_TRUE(FindObject("BOSS_selfmade"));
  EXPECT_FALSE(FindObject("GF_selfmade"));
  EXPECT_TRUE(FindObject("BG_default"));
}

TEST_F(SoloStages, ShowsThePlayersOwnWhereTheSongAllowsIt) {
  OwnRolesManager& own = OwnRolesManager::Instance();
  own.roleObject = Template::Take(Figures(), "bf_play");
  own.gfObject = Template::Take(Figures(), "GF_A");
  const struct {
    int flags;
    const char *shown, *missing;
  } cases[] = {{StageMetaModel::Default, "BF_selfmade", "bf_play"},
               {StageMetaModel::SupportCustomBF, "bf_play", "GF_A"},
               {StageMetaModel::SupportCustomGF, "GF_A", "bf_play"}};
  for (const auto& c : cases) {
    Open(120, {}, c.flags);
    EXPECT_TRUE(FindObject(c.shown)) << c.flags;
    EXPECT_FALSE(FindObject(c.missing)) << c.flags;
    stage.reset(), ClearWorld();
  }
  OwnRolesManager::DestroyImmediate();
}

TEST_F(SoloStages, HoldsAChallengeBetweenItsTwo) {
  Open(120, {.BfList = {"BF_A"}, .BossList = {"BOSS_A"}}, 0, PlayMode::RoleChallenge);
  EXPECT_TRUE(FindObject("BF_A") && FindObject("BOSS_A"));
  stage.reset(), ClearWorld();
  Open(120, {}, 0, PlayMode::RoleChallenge);
  EXPECT_TRUE(FindObject("bf_play"));
  const Object enemy = FindObject("BF_B");
  EXPECT_EQ(enemy.WorldPosition().x, -1) << "on the other side, looking the other way";
  EXPECT_LT(enemy.WorldScale().x, 0);
}

}  // namespace
}  // namespace game
