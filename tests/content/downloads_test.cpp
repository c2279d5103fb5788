#include "content/play_room_bundles.h"

#include "devserver/content.h"
#include "platform/data/digest.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class Downloads : public LocalGame {
 protected:
  RemoteLocationModel Publish(const std::string& name) {
    RemoteLocationModel file;
    server.Do([&] { file = devserver::Published({.server = &server}, name, [&] { return "bytes of " + name; }); });
    return file;
  }
  size_t Transfers() { return server.Served("/content/*").size(); }
  const std::string directory = AssetPathCenter::DecorDirectory;
};

TEST_F(Downloads, AreCheckedAndKept) {
  const RemoteLocationModel file = Publish("decor");
  const std::string path = Await(AssetUtils::LoadBundleAsPathAsync(file, directory));
  EXPECT_EQ(ReadFile(path), "bytes of decor");
  EXPECT_EQ(Await(AssetUtils::LoadBundleAsPathAsync(file, directory)), path);
  EXPECT_EQ(Transfers(), 1);

  WriteFile(path, "damaged");
  EXPECT_EQ(ReadFile(Await(AssetUtils::LoadBundleAsPathAsync(file, directory))), "bytes of decor");
  EXPECT_THROW(Await(AssetUtils::LoadBundleAsync(file, directory)), BundleNotFoundException);

  RemoteLocationModel changed = file;
  changed.MD5 = Md5("another file");
  EXPECT_THROW(Await(AssetUtils::LoadBundleAsPathAsync(changed, directory)), MD5Exception);
  changed.MD5 = "";
  EXPECT_THROW(Await(AssetUtils::LoadBundleAsPathAsync(changed, directory)), std::invalid_argument);
  EXPECT_EQ(ListFiles(directory), std::vector{path});  // and nothing half done beside it
}

TEST_F(Downloads, OfOneFileAreShared) {
  server.Fail("/content/*", {.delay = 0.05});
  const RemoteLocationModel file = Publish("shared");
  std::stop_source impatient;
  auto given_up = AssetUtils::LoadBundleAsPathAsync(file, directory, impatient.get_token());
  auto first = AssetUtils::LoadBundleAsPathAsync(file, directory);
  auto second = AssetUtils::LoadBundleAsPathAsync(file, directory);
  StepFrame(0.016);
  impatient.request_stop();
  EXPECT_THROW(Await(given_up), Cancelled);
  EXPECT_EQ(Await(first), Await(second));
  EXPECT_EQ(Transfers(), 1);
}

TEST_F(Downloads, BringTheBundleOfAStage) {
  StageMetaModel stage;
  EXPECT_FALSE(Await(SimpleAssetBundleManager::LoadStage(stage)));
  stage.GameConfig.emplace();
  server.Do([&] { stage.GameConfig->NormalAsset = devserver::BundleOf({.server = &server}, "stage"); });
  const auto bundle = Await(SimpleAssetBundleManager::LoadStage(stage));
  ASSERT_TRUE(bundle);
  EXPECT_TRUE(bundle->Has("BF_selfmade.txt"));
}

TEST_F(Downloads, GiveTheVideosOfBackgrounds) {
  const auto bundle = Bundle::Read(PackBundle({{"BG_1_video", "film"}, {"../x_video", "film"}, {"BG_3_video", ""}}));
  const std::string path = Await(SimpleAssetBundleManager::GetVideoPath(*bundle, "BG_1"));
  EXPECT_EQ(ReadFile(path), "film");
  const auto other = Bundle::Read(PackBundle({{"BG_1_video", "another film"}}));
  EXPECT_EQ(ReadFile(Await(SimpleAssetBundleManager::GetVideoPath(*other, "BG_1"))), "another film");
  for (const char* name : {"BG_2", "BG_3", "../x"})
    EXPECT_EQ(Await(SimpleAssetBundleManager::GetVideoPath(*bundle, name)), "");
  SimpleAssetBundleManager::CleanBgVideo();
  EXPECT_FALSE(FileExists(path));
}

TEST(CacheOfPlayRooms, KeepsWhatTheRulesSay) {
  struct Case {
    bool by_space, by_count;
    int most, free, files, kept;
  };
  for (const auto& [by_space, by_count, most, free, files, kept] : std::vector<Case>{
           {true, false, 40, 300, 50, 50},  // room enough
           {true, false, 40, 299, 10, 8},
           {true, false, 40, 299, 5, 5},
           {false, true, 40, 0, 40, 40},
           {false, true, 40, 0, 41, 25},
           {false, true, 10, 0, 11, 1},
           {true, true, 40, 301, 41, 25},
           {true, true, 40, 300, 41, 8},
           {false, false, 40, 0, 99, 99},
       }) {
    const AssetCacheConfig rules{by_space, by_count, 300, most};
    EXPECT_EQ(rules.FilesKept(free, files), kept) << free << " MB, " << files << " files";
  }
}

TEST_F(Downloads, LeaveTheirPlaceToNewerOnes) {
  const std::string directory = AssetPathCenter::DefaultDownloadAssetsDirectory;
  DeleteDirectory(directory);
  for (const char* name : {"/b", "/a", "/d", "/c"}) {
    WriteFile(directory + name, "");
    StampAccess(directory + name, 1000 * name[1]);
  }
  Await(SimpleAssetBundleManager::TryClean({.IsCleanAssetCacheWithSpace = false,
                                            .IsCleanAssetCacheWithFileCount = true,
                                            .CleanAssetBundleFileMaxCount = 3,
                                            .OnceCleanNum = 1}));
  EXPECT_EQ(ListFiles(directory), (std::vector{directory + "/c", directory + "/d"}));
}

}  // namespace
}  // namespace game
