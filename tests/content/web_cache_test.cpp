#include "content/web_cache.h"

#include "foundation/app_state.h"
#include "platform/net/http.h"
#include "tests/content/small_picture.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

// Pictures are served with the header that their path names.
const devserver::Route picture("GET", "/picture/*", [](const devserver::Request& request) {
  devserver::Reply reply{.body = SmallPng(), .headers = {{"ETag", "\"1\""}}};
  if (request.path.starts_with("/picture/old") && request.Header("if-none-match").empty())
    reply.headers["Expires"] = "Thu, 01 Jan 2015 00:00:00 GMT";
  if (request.path.starts_with("/picture/fleeting")) reply.headers["Cache-Control"] = "private, No-Store";
  if (request.path.starts_with("/picture/text")) reply.body = "no picture";
  return reply;
});

class WebCache : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    DeleteDirectory(directory);
    WebCacher::DestroyImmediate();
  }
  void TearDown() override {
    WebCacher::DestroyImmediate();
    LocalGame::TearDown();
  }
  Task<TexturePtr> Load(const std::string& name) { return WebCacher::Load(server.Origin() + "/picture/" + name); }
  std::string Statuses(const std::string& name) {
    std::string all;
    for (const auto& exchange : server.Served("/picture/" + name)) all += std::to_string(exchange.status) + ' ';
    return all;
  }
  // The next run of the game has only what is on disk.
  void Restart() {
    const std::string index = directory + "/caches.json";
    DeleteFile(index);
    for (int i = 0; i < 400; ++i) StepFrame(0.016);
    ASSERT_TRUE(FramesUntil([&] { return FileExists(index); }));
    WebCacher::DestroyImmediate();
  }
  const std::string directory = PersistentDirectory() + "/caches";
};

TEST_F(WebCache, KeepsPicturesAndAsksAgainForOldOnes) {
  struct Case {
    const char *name, *second, *after_restart;
  };
  for (const auto& [name, second, after_restart] :
       {Case{"new", "200 ", "200 "}, {"old", "200 304 ", "200 304 "}, {"fleeting", "200 ", "200 200 "}}) {
    const TexturePtr first = Await(Load(name));
    ASSERT_TRUE(first) << name;
    EXPECT_EQ(Await(Load(name)), first);
    EXPECT_EQ(Statuses(name), second);
    Restart();
    EXPECT_TRUE(Await(Load(name)));
    EXPECT_EQ(Statuses(name), after_restart);
  }
}

TEST_F(WebCache, LoadsOnceForAllWhoWait) {
  server.Fail("/picture/*", {.times = 0, .delay = 0.05});
  auto impatient = Load("a"), patient = Load("a"), alone = Load("b");
  StepFrame(0.016);
  impatient.Cancel();
  alone.Cancel();
  StepFrame(0.016);
  auto next = Load("b");
  EXPECT_TRUE(Await(patient));
  EXPECT_TRUE(Await(next));
  EXPECT_EQ(Statuses("a"), "200 ");
}

TEST_F(WebCache, KeepsNothingUnfit) {
  EXPECT_FALSE(Await(Load("text")));
  EXPECT_FALSE(Await(Load("text")));
  EXPECT_EQ(Statuses("text"), "200 200 ");
  server.Fail("/picture/a", {.status = 404});
  EXPECT_THROW(Await(Load("a")), HttpError);
  EXPECT_TRUE(Await(Load("a")));
  Restart();
  for (const std::string& file : ListFiles(directory))
    if (!file.ends_with(".json")) WriteFile(file, "damaged");
  EXPECT_TRUE(Await(Load("a")));
  EXPECT_EQ(Statuses("a"), "404 200 200 ");
}

TEST_F(WebCache, ShowsWhatItCannotKeep) {
  WebCacher::Instance();
  WriteFile(directory, "in the way");
  EXPECT_TRUE(Await(Load("a")));
  DeleteFile(directory);
}

TEST_F(WebCache, LoadsInFullWhatWentMeanwhile) {
  ASSERT_TRUE(Await(Load("old")));
  Restart();
  WebCacher::Instance();
  DeleteDirectory(directory);
  EXPECT_TRUE(Await(Load("old")));
  EXPECT_EQ(Statuses("old"), "200 200 ");
}

TEST_F(WebCache, TakesPathsToo) {
  const std::string path = PersistentDirectory() + "/a picture";
  WriteFile(path, SmallPng());
  EXPECT_TRUE(Await(WebCacher::Load(path)));
  EXPECT_FALSE(Await(WebCacher::Load("/dev/zero")));
}

TEST_F(WebCache, LeavesPlaysAlone) {
  AppState::Game = GameLocation::PlayRoom;
  auto load = Load("a");
  for (int i = 0; i < 20; ++i) StepFrame(0.016);
  EXPECT_EQ(Statuses("a"), "");
  AppState::Game = GameLocation::PlayRoomResult;
  EXPECT_TRUE(Await(load));
}

TEST_F(WebCache, ShedsTheLongestUnused) {
  WebCacher& cacher = WebCacher::Instance();
  const TexturePtr shown = Await(Load("a"));
  std::weak_ptr<Texture> hidden = Await(Load("old"));
  cacher.CollectMemory();
  EXPECT_FALSE(hidden.expired());
  cacher.MaxMemoryCacheSize = 1;
  cacher.CollectMemory();
  EXPECT_TRUE(hidden.expired());
  EXPECT_EQ(Await(Load("a")), shown);

  const size_t all = ListFiles(directory).size();
  cacher.CollectDisk();
  EXPECT_EQ(ListFiles(directory).size(), all);
  cacher.MaxDiskCacheSize = 1;
  cacher.CollectDisk();
  EXPECT_EQ(ListFiles(directory).size(), all - 1);
}

TEST(TaskLimiters, LetSoManyWorkAtOnce) {
  TaskLimiter limiter(2);
  auto a = std::make_unique<TaskLimiter::Turn>(limiter), b = std::make_unique<TaskLimiter::Turn>(limiter),
       c = std::make_unique<TaskLimiter::Turn>(limiter), d = std::make_unique<TaskLimiter::Turn>(limiter);
  EXPECT_TRUE(a->begun.Ended() && b->begun.Ended() && !c->begun.Ended());
  c.reset();
  EXPECT_FALSE(d->begun.Ended());
  a.reset();
  EXPECT_TRUE(d->begun.Ended());
}

}  // namespace
}  // namespace game
