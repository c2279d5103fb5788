// A place whose content is downloaded.

#include "content/net_prefab.h"

#include "devserver/content.h"
#include "platform/data/bundle.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using NetPrefabs = LocalGame;

TEST_F(NetPrefabs, ShowWhatWasAskedForLast) {
  const auto published = [&](const std::string& bundle) {
    RemoteLocationModel location;
    server.Do([&] {
      location = devserver::Published({.server = &server}, bundle, [&] {
        return PackBundle({{"Image.txt", "object cover\n  object " + bundle + "\n"}});
      });
    });
    return location;
  };
  auto* place = Object::Make("place").Add<NetPrefab>();
  place->Load(published("first"), "Image");
  EXPECT_TRUE(Await(place->Load(published("second"), "Image")));
  EXPECT_EQ(place->object.ChildCount(), 1);
  EXPECT_TRUE(place->object.FindBelow("second"));

  EXPECT_FALSE(Await(place->Load(std::nullopt, "Image")));
  EXPECT_TRUE(place->object.FindBelow("second"));
  EXPECT_FALSE(Await(place->Load(published("second"), "Other")));
  EXPECT_EQ(place->object.ChildCount(), 0);
  ClearWorld();
}

}  // namespace
}  // namespace game
