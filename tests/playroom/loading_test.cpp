#include <gtest/gtest.h>

#include "net/udid_manager.h"
#include "platform/data/bundle.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "playroom/play_load.h"
#include "shell/scene_helper.h"
#include "songs/cipher.h"
#include "songs/songs_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {
using namespace platform;

const std::string kFolder = PrivateName(testing::TempDir() + "loading");

// As a content host would serve it.
RemoteLocationModel Served(const std::string& name, const std::string& bytes) {
  const std::string sealed = Encipher(name, bytes);
  WriteFile(kFolder + "/" + name, sealed);
  return {"file://" + kFolder + "/" + name, Md5(sealed)};
}

void Do(const std::string& steps) { Await(RunSteps(steps)); }

TEST(Loading, BringsAStageToThePlayRoomOrOffersToRetry) {
  MakeDirectory(kFolder);
  static int loads = 0;
  auto others = std::exchange(PlayLoad::All(), {});
  static bool has_bundle = true;
  const auto spoilt = [](StageMetaModel stage, auto) -> Task<> {
    EXPECT_EQ(stage.Sid, "s");
    ++loads;
    throw std::runtime_error("spoilt");
    co_return;
  };
  const PlayLoad ornament(spoilt, PlayLoad::Ornament);
  const PlayLoad bundle([](auto...) -> Task<> {
    if (!has_bundle) throw std::runtime_error("no bundle");
    co_return;
  });
  StageModel stage;
  stage.MetaModel.Sid = "s";
  stage.MetaModel.Hp = 50;
  stage.MetaModel.PlayTypeValue = 1;
  stage.MetaModel.Beatmap =
      Served("chart", R"({"bpm": 120, "total_time": 3000, "actions": [{"ts": 9}, {"ts": 9}, {"ts": 9}]})");
  stage.MetaModel.BeatmapData = Served("music", ReadFile(ContentDirectory() + "/sounds/SE_Tap.wav"));

  const struct {
    const char* what;
    std::function<void(StageModel&)> harm;
  } failures[] = {
      {"a damaged chart", [](StageModel& s) { s.MetaModel.Beatmap.MD5 = "0"; }},
      {"no music", [](StageModel& s) { s.MetaModel.BeatmapData = {}; }},
      {"no bundle of the stage", [](StageModel&) { has_bundle = false; }},
      {"a chart that can't be played", [](StageModel& s) { s.MetaModel.Beatmap = Served("slow", R"({"bpm": 0})"); }},
  };
  for (const auto& failure : failures) {
    StageModel harmed = stage;
    has_bundle = true;
    failure.harm(harmed);
    ClearWorld();
    Play::Begin({harmed, "s"});
    LoadScene("Loading");
    Do("wait ErrorDialog");
    EXPECT_EQ(ActiveScene(), "Loading") << failure.what;
  }
  Do("tap doneButton; sleep 0.1; wait ErrorDialog");
  Play::Begin({stage, "s"});
  LoadScene("Loading");
  Do("wait PlayRoom");  // without the ornament
  const Play& play = *Play::Latest;
  EXPECT_EQ(play.hp, 50);
  EXPECT_GT(play.assets->music.Length(), 0);
  EXPECT_EQ(play.assets->chart.Actions.size(), 3u);
  EXPECT_EQ(loads, 6);
  ClearWorld();
  Play::Latest = std::make_shared<Play>();
  DeleteDirectory(kFolder);
  PlayLoad::All() = std::move(others);
}

using SongOfTheServer = LocalGame;
TEST_F(SongOfTheServer, Loads) {
  ClearWorld();
  Await(UDIDManager::TryFetchAsync());
  ASSERT_TRUE(Await(SongsManager::Instance().Fetch()));
  const StageModel song = *SongsManager::Instance().mainStageModels.at(0);
  SceneHelper::TryShowPlayRoomWithLoading(song, song.MetaModel.Sid);
  Do("wait PlayRoom");
  EXPECT_FALSE(Play::Latest->assets->chart.Actions.empty());
  EXPECT_TRUE(Play::Latest->assets->Of<Bundle>()->Has("BF_selfmade.txt"));
  ClearWorld();
  SingletonHelper::DestroyAllInstance();
  FreeTheDead();
}

}  // namespace
}  // namespace game
