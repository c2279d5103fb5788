#include <gtest/gtest.h>

#include "content/directories.h"
#include "foundation/app_state.h"

namespace game {
namespace {

TEST(DialogCaches, KeepWhatWasSeenLast) {
  const std::string directory = AssetPathCenter::ThemedLotteryDialogDirectory;
  platform::MakeDirectory(directory);
  for (int i = 0; i < 4; ++i) {
    const std::string file = directory + "/" + std::to_string(i);
    platform::WriteFile(file, "dialog");
    platform::StampAccess(file, 1'000'000 * (i == 1 ? 9 : i + 1));
  }
  AppEvents::Pause();
  EXPECT_EQ(platform::ListFiles(directory), (std::vector{directory + "/1", directory + "/3"}));
  AppEvents::Pause();
  EXPECT_EQ(platform::ListFiles(directory).size(), 2u);
}

}  // namespace
}  // namespace game
