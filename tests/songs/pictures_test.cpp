#include "songs/pictures.h"

#include "devserver/free_song.h"
#include "foundation/singleton.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class SongPictures : public LocalGame {
 protected:
  StageModel Song(size_t index) {
    StageModel song;
    server.Do([&] { song = devserver::FreeSong({.server = &server}); });
    song.MetaModel.Cover.Urls[0] += "?" + std::to_string(index);
    return song;
  }
};

TEST_F(SongPictures, AnImageShowsTheOneAskedForLast) {
  const Image image(Object::Make("image")), other(Object::Make("other"));
  const Object placeholder = Object::Make("placeholder");
  const StageMetaModel first = Song(1).MetaModel, second = Song(2).MetaModel;
  server.Fail("/content/*", {.delay = 0.1});
  std::vector<std::string> arrived;
  Pictures::Load(image, first.Cover, [&](bool) { arrived.push_back("first"); });
  Pictures::Show(image, second.Cover, placeholder);
  Pictures::Show(other, second.Cover);
  EXPECT_FALSE(image.Active());
  EXPECT_TRUE(placeholder.Active());
  ASSERT_TRUE(FramesUntil([&] { return image.Active() && other.Active(); }));
  EXPECT_FALSE(placeholder.Active());
  EXPECT_TRUE(arrived.empty());
  EXPECT_EQ(image.Sprite()->texture, other.Sprite()->texture);
}

TEST_F(SongPictures, FitIntoTheirBox) {
  const Image image(Object::Make("image"));
  struct Case {
    Vec2 picture, box, size;
  };
  for (const auto& [picture, box, size] : std::vector<Case>{
           {{400, 100}, {200, 200}, {200, 50}}, {{100, 400}, {200, 200}, {50, 200}}, {{10, 10}, {0, 200}, {64, 64}}}) {
    image.SetSize({64, 64});
    Pictures::Fit(image, picture, box);
    EXPECT_EQ(image.Size(), size);
  }
}

}  // namespace
}  // namespace game
