#include "content/remote_resource.h"

#include "content/memory_cacher.h"
#include "devserver/content.h"
#include "platform/net/http.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class RemoteResources : public LocalGame {
 protected:
  RemoteBundleItemInfo Publish(const std::string& bundle, const std::string& item) {
    RemoteBundleItemInfo info{.Name = item};
    server.Do([&] {
      info.Model = devserver::Published({.server = &server}, bundle,
                                        [] { return PackBundle({{"cover.txt", "object cover\n"}}); });
    });
    return info;
  }
  size_t Transfers() { return server.Served("/content/*").size(); }
  const std::string directory = AssetPathCenter::SeasonDialogDirectory;
};

struct RemoteDialog : BaseDialog {};
Task<bool> Answer(bool again) { co_return again; }

TEST_F(RemoteResources, AreTakenOutOfBundles) {
  const TemplatePtr cover = Await(GetItem(Publish("first", "cover"), directory));
  EXPECT_EQ(cover->Name(), "cover");
  EXPECT_TRUE(Await(CreateDialog<RemoteDialog>(Publish("first", "cover"), directory)));
  EXPECT_THROW(Await(GetItem(Publish("first", "other"), directory)), UnexpectedException);
  EXPECT_FALSE(Await(DropError(GetItem({}, directory))));
  ClearWorld();
}

TEST_F(RemoteResources, ReplaceTheOneBefore) {
  const RemoteBundleItemInfo first = Publish("first", "cover"), second = Publish("second", "cover");
  Await(GetItem(first, directory));
  Await(GetItem(second, directory));
  const size_t all = ListFiles(directory).size();
  KeepOneInDirectory({.URLStr = "http://none"}, directory);
  EXPECT_EQ(ListFiles(directory).size(), all);
  KeepOneInDirectory(second.Model, directory);
  EXPECT_EQ(ListFiles(directory), std::vector{AssetUtils::GetAssetFilePath(second.Model, directory)});
}

TEST_F(RemoteResources, AreTriedAgainAsThePlayerWishes) {
  int asked = 0, masks = 0;
  const auto retry = std::exchange(Prompt::Retry, [&](auto) { return Answer(++asked < 3); });
  const auto mask = [&] { return ++masks, Scope([&] { --masks; }); };
  const auto attempt = [item = Publish("first", "other"), this] { return GetItem(item, directory); };
  EXPECT_FALSE(Await(WithRetry(attempt, mask)));
  EXPECT_EQ(asked, 3);
  EXPECT_FALSE(Await(WithRetry(attempt, mask, [](auto) { return true; })));
  EXPECT_EQ(asked, 3);
  EXPECT_EQ(masks, 0);
  Prompt::Retry = retry;
}

TEST_F(RemoteResources, ArePreloadedOnceForAll) {
  RemoteBundleItemInfo wanted = Publish("preloaded", "cover");
  PreloadRequest<> request([&] { return wanted; }, [this](auto item) { return GetItem(item, directory); });
  server.Fail("/content/*", {.status = 500});
  request.StartPreload();
  EXPECT_THROW(Await(request.LoadRemote()), HttpError);

  auto first = request.LoadRemote(), second = request.LoadRemote();
  EXPECT_EQ(Await(first), Await(second));
  EXPECT_EQ(Transfers(), 2);
  EXPECT_TRUE(request.HasFinished());
  EXPECT_EQ(Await(request.LoadRemote()), request.GetResult());

  wanted = Publish("next season", "cover");
  EXPECT_FALSE(request.HasFinished());
  EXPECT_NE(Await(request.LoadRemote()), Await(first));
  EXPECT_EQ(Transfers(), 2);  // the same file under another address is there already
}

TEST_F(RemoteResources, FollowTheListOfTheServer) {
  const auto model = [&](const std::string& bundle) {
    RemoteBundleItemModel one;
    one.Android = Publish(bundle, "").Model;
    one.Name = "cover";
    return one;
  };
  const RemoteBundleItemModel a = model("a"), b = model("b");
  PreloadableRemoteGameObjectRequests covers;
  covers.RefreshAndStartPreloadForNewModels({a, b, {}});
  PreloadRequest<>* request = covers.Find(a.Android->URLStr);
  const PreloadRequest<>* dropped = covers.Find(b.Android->URLStr);
  ASSERT_TRUE(request && dropped);
  ASSERT_TRUE(FramesUntil([&] { return request->HasFinished() && dropped->HasFinished(); }));
  covers.RefreshAndStartPreloadForNewModels({a});
  EXPECT_EQ(covers.Find(a.Android->URLStr), request);
  EXPECT_FALSE(covers.Find(b.Android->URLStr));
}

TEST(MemoryCachers, KeepTheLatest) {
  MemoryCacher<std::string, int> cacher(2);
  for (const auto& [key, value] : std::vector<std::pair<std::string, int>>{{"a", 1}, {"b", 2}, {"a", 3}, {"c", 4}})
    cacher.Add(key, value);
  EXPECT_EQ(cacher.CheckCacheIfHas("a"), std::nullopt);
  EXPECT_EQ(cacher.CheckCacheIfHas("b"), 2);
  EXPECT_EQ(cacher.CheckCacheIfHas("c"), 4);
}

}  // namespace
}  // namespace game
