#include "platform/video/video.h"

#include <gtest/gtest.h>

#include "platform/data/files.h"
#include "platform/tree/scene.h"
#include "platform/ui/widgets.h"
#include "tools/clips/film_writer.h"

using namespace platform;

namespace {

std::string Film() { return ContentDirectory() + "/videos/last_bowl_1.mp4"; }

class Video : public testing::Test {
 protected:
  Video() {
    SetMachineClock([] { return now; });
  }
  ~Video() override {
    ClearWorld();
    SetMachineClock(nullptr);
  }

  // Frames of the game until it holds; what workers do takes real time, which doesn't count.
  static bool Wait(const std::function<bool()>& holds, double seconds) {
    for (const double end = now + seconds; now < end; now += 1 / 60.0) {
      for (int i = 0; i < 3 && !holds(); ++i) {
        StepFrame(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
      if (holds()) return true;
      StepFrame(1 / 60.0);
    }
    return false;
  }

  static inline double now = 100;
  const Image image{Object::Make("film")};
  VideoPlayer* const video = image.Add<VideoPlayer>();
  int prepared = 0, sought = 0, ended = 0;

  void SetUp() override {
    video->prepared.Subscribe(video, [this] { ++prepared; });
    video->sought.Subscribe(video, [this] { ++sought; });
    video->ended.Subscribe(video, [this] { ++ended; });
  }
};

TEST_F(Video, PlaysFromWhenItIsPreparedToItsEnd) {
  video->SetSource(Film());
  video->Play();
  ASSERT_TRUE(Wait([&] { return prepared == 1; }, 30));
  EXPECT_NEAR(video->Length(), 8, 0.2);
  ASSERT_TRUE(image.Sprite() && image.Sprite()->texture == video->Picture());
  EXPECT_EQ(video->Picture()->Width(), 720);
  const auto first = video->Picture()->Pixels();

  EXPECT_TRUE(Wait([&] { return video->Position() > 4; }, 5));
  EXPECT_NE(video->Picture()->Pixels(), first);
  video->Pause();
  const double paused = video->Position();
  Wait([] { return false; }, 0.5);
  EXPECT_EQ(video->Position(), paused);
  video->Play();
  EXPECT_TRUE(Wait([&] { return ended == 1; }, 6));
  EXPECT_FALSE(video->Playing());
}

TEST_F(Video, MayBeOfAnySize) {
  const std::string file = PrivateName(TemporaryDirectory() + "/film");
  MakeDirectory(TemporaryDirectory());
  {
    FilmWriter film(file, 426, 240, 10);
    for (int i = 0; i < 5; ++i) film.Add(Texture(426, 240, std::vector<uint8_t>(426 * 240 * 4, 255)));
    film.Finish(std::vector<int16_t>(48000));
  }
  video->SetSource(file);
  ASSERT_TRUE(Wait([&] { return prepared == 1; }, 30));
  const auto& pixels = video->Picture()->Pixels();
  EXPECT_EQ(pixels.size(), 426 * 240 * 4u);
  EXPECT_GT(std::ranges::min(pixels), 240) << "white to its edges";
  DeleteFile(file);
}

TEST_F(Video, GoesToAnyPlaceAndRoundInALoop) {
  video->SetLoop(true);
  video->SetSource("file://" + Film());
  ASSERT_TRUE(Wait([&] { return prepared == 1; }, 30));
  const auto first = video->Picture()->Pixels();
  video->SetPosition(7.5);
  ASSERT_TRUE(Wait([&] { return sought == 1; }, 30));
  EXPECT_NE(video->Picture()->Pixels(), first);
  video->Play();
  EXPECT_TRUE(Wait([&] { return video->Position() < 1; }, 1));
  EXPECT_TRUE(Wait([&] { return video->Picture()->Pixels() == first || video->Position() > 2; }, 3));
  EXPECT_EQ(ended, 0);
}

TEST_F(Video, SaysWhatCantBePlayed) {
  std::string told;
  video->failed.Subscribe(video, [&](const std::string& what) { told = what; });
  for (const std::string& source : {PackageDirectory() + "/README.md", std::string("/nowhere.mp4")}) {
    told.clear();
    video->SetSource(source);
    video->Play();
    EXPECT_TRUE(Wait([&] { return !told.empty(); }, 30)) << source;
    EXPECT_FALSE(video->Playing() || video->Prepared());
  }
}

}  // namespace
