#include "foundation/entry_icon_helper.h"

#include <gtest/gtest.h>

#include <thread>

#include "platform/data/files.h"
#include "platform/net/http.h"
#include "platform/tree/scene.h"

namespace game {
namespace {

void Finish(const Task<>& task) {
  for (int i = 0; i < 2000 && !task.Ended(); ++i) {
    StepFrame(0.001);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  ASSERT_TRUE(task.Ended());
}

TEST(EntryIcons, AreLoadedOnceAndTriedAgainAfterAFailure) {
  const std::string file = PersistentDirectory() + "/icon.png", url = "file://" + file;
  SetErrorSink([](auto) {});
  Finish(EntryIconHelper::LoadIcon({url}));
  EXPECT_FALSE(EntryIconHelper::GetIconByUrl(url));
  MakeDirectory(PersistentDirectory());
  SavePicture(Texture(1, 1, {255, 0, 0, 255}), file);
  Finish(EntryIconHelper::LoadIcon({"", url, url}));
  const TexturePtr icon = EntryIconHelper::GetIconByUrl(url);
  ASSERT_TRUE(icon);
  Finish(EntryIconHelper::LoadIcon({url}));
  EXPECT_EQ(EntryIconHelper::GetIconByUrl(url), icon);
  icon->Destroy();
  EXPECT_FALSE(EntryIconHelper::GetIconByUrl(url));
  SetErrorSink(nullptr);
}

}  // namespace
}  // namespace game
