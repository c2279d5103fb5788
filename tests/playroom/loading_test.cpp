#include <gtest/gtest.h>

#include "net/udid_manager.h"
#include "platform/data/bundle.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "platform/tree/scene.h"
#include "platform/run/steps.h"
#include "playroom/play_load.h"
#include "shell/scene_helper.h"
#include "songs/cipher.h"
#include "songs/play_room_center.h"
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

bool Do(const std::string& steps) {
  const auto task = RunSteps(steps);
  return FramesUntil([&] { return task.Ended(); });
}

TEST(Loading, BringsAStageToThePlayRoomOrOffersToRetry) {
  MakeDirectory(kFolder);
  static int loads = 0;
  static bool fails = false;
  auto others = std::exchange(PlayLoad::All(), {});
  const PlayLoad own([](StageMetaModel stage) -> Task<> {
    EXPECT_EQ(stage.Sid, "s");
    ++loads;
    if (fails) throw std::runtime_error("no roles");
    co_return;
  });
  StageModel stage;
  stage.MetaModel.Sid = "s";
  stage.MetaModel.Hp = 50;
  stage.MetaModel.PlayTypeValue = 1;
  stage.MetaModel.Beatmap =
      Served("chart", R"({"bpm": 120, "total_time": 3000, "actions": [{"ts": 9}, {"ts": 9}, {"ts": 9}]})");
  stage.MetaModel.BeatmapData = Served("music", ReadFile(ContentDirectory() + "/sounds/SE_Tap.wav"));
  PlayRoomCenter& center = PlayRoomCenter::Instance();

  const struct {
    const char* what;
    std::function<void(StageModel&)> harm;
  } failures[] = {
      {"a damaged chart", [](StageModel& s) { s.MetaModel.Beatmap.MD5 = "0"; }},
      {"no music", [](StageModel& s) { s.MetaModel.BeatmapData = {}; }},
      {"a chart that can't be played", [](StageModel& s) { s.MetaModel.Beatmap = Served("slow", R"({"bpm": 0})"); }},
      {"another folder's load", [](StageModel&) { fails = true; }},
  };
  for (const auto& failure : failures) {
    StageModel harmed = stage;
    failure.harm(harmed);
    ClearWorld();
    center.PrepareLoadingStage(harmed, "s");
    LoadScene("Loading");
    EXPECT_TRUE(Do("wait ErrorDialog")) << failure.what;
    EXPECT_EQ(ActiveScene(), "Loading") << failure.what;
  }
  fails = false;
  ASSERT_TRUE(Do("tap doneButton; wait PlayRoom"));
  EXPECT_EQ(center.Hp, 50);
  EXPECT_EQ(center.GameType, PlayType::Bf);
  EXPECT_GT(center.Resources->music.Length(), 0);
  EXPECT_EQ(center.Resources->beatmapModel.Actions.at(2).nodeID, 2);
  EXPECT_EQ(loads, 5);
  ClearWorld();
  PlayRoomCenter::DestroyImmediate();
  FreeTheDead();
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
  EXPECT_TRUE(Do("wait PlayRoom"));
  EXPECT_FALSE(PlayRoomCenter::Instance().Resources->beatmapModel.Actions.empty());
  EXPECT_TRUE(PlayRoomCenter::Instance().Asset<Bundle>()->Has("BF_selfmade.txt"));
  ClearWorld();
  SingletonHelper::DestroyAllInstance();
  FreeTheDead();
}

}  // namespace
}  // namespace game
