#include "songs/song_files.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "songs/cipher.h"

using namespace game;
using namespace platform;

namespace {

class SongFiles : public testing::Test {
 protected:
  ~SongFiles() override { DeleteDirectory(directory); }

  RemoteLocationModel Publish(const std::string& name, const std::string& plain, const std::string& sealed_for) {
    const std::string sealed = Encipher(sealed_for, plain);
    WriteFile(directory + "/host/" + name, sealed);
    return {.URLStr = "file://" + directory + "/host/" + name, .MD5 = Md5(sealed)};
  }
  template <class T>
  static Task<> Keep(Task<T> task, std::string* end) {
    try {
      const T value = co_await std::move(task);
      if constexpr (std::is_same_v<T, std::string>)
        *end = value.empty() ? "preloaded" : "played " + ReadFile(value.substr(7));
      else *end = "played " + std::to_string(value.TotalTime);
    } catch (const std::exception&) {
      *end = "failed";
    }
  }
  template <class T>
  static std::string End(Task<T> task) {
    std::string end;
    Keep(std::move(task), &end);
    for (int i = 0; i < 5000 && end.empty(); ++i) {
      AdvanceTime(0.016);
      RunPosted();
      RunWaits();
      FreeTheDead();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return end;
  }
  static Task<std::string> BringAhead(StageMetaModel stage) {
    ChapterModel song;
    song.Stage.MetaModel = std::move(stage);
    co_await Preload(std::move(song));
    co_return "";
  }
  std::string Stored(const RemoteLocationModel& file) { return PersistentDirectory() + "/asset/" + Md5(file.MD5); }

  const std::string directory = PrivateName(testing::TempDir() + "songs");
};

TEST_F(SongFiles, AreFetchedCheckedAndDeciphered) {
  const std::string chart = R"({"bpm":120,"total_time":7,"actions":[],"ambients":[]})";
  for (const bool music : {false, true}) {
    const std::string name = music ? "music" : "chart", plain = music ? "song" : chart;
    StageMetaModel stage;
    RemoteLocationModel& file = music ? stage.BeatmapData : stage.Beatmap;
    const auto fetch = [&] { return music ? End(FetchBPMDAsync(stage)) : End(FetchBPMAsync(stage)); };
    const std::string played = music ? "played song" : "played 7";

    EXPECT_EQ(fetch(), "failed") << name;  // without an address
    file = Publish(name, plain, name);
    EXPECT_EQ(fetch(), played);
    DeleteDirectory(directory + "/host");
    EXPECT_EQ(fetch(), played);  // from the device alone
    WriteFile(Stored(file), "damaged");
    EXPECT_EQ(fetch(), "failed");
    file = Publish(name, plain, name);
    WriteFile(Stored(file), "damaged");
    EXPECT_EQ(fetch(), played);
    file = Publish(name, plain, "another name");
    EXPECT_EQ(fetch(), "failed");
    EXPECT_FALSE(FileExists(Stored(file)));
    file.MD5 = Md5("another file");
    EXPECT_EQ(fetch(), "failed");
    EXPECT_FALSE(FileExists(Stored(file)));
  }
}

TEST_F(SongFiles, APreloadLeavesThePlayingSongAlone) {
  StageMetaModel now, next;
  now.BeatmapData = Publish("now", "playing", "now");
  next.BeatmapData = Publish("next", "next", "next");
  EXPECT_EQ(End(FetchBPMDAsync(now)), "played playing");
  EXPECT_EQ(End(BringAhead(next)), "preloaded");
  EXPECT_TRUE(FileExists(Stored(next.BeatmapData)));
  EXPECT_EQ(ReadFile(PlayingBPMDPath()), "playing");
}

}  // namespace
