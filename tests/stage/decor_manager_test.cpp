#include "stage/decor_manager.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "platform/data/files.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using Decors = LocalGame;

TEST_F(Decors, TellWhyARoomHasNone) {
  server.Fail("/korvandel/battle/room/config", {.code = 42, .message = "dismissed"});
  EXPECT_THROW(Await(DecorManager::GetRoomConfigAsync("")), UnexpectedException);
  EXPECT_THROW(Await(DecorManager::GetRoomConfigAsync("7")), ServerException);
  EXPECT_EQ(Last("/korvandel/battle/room/config").Query("room_id"), "7");
}

TEST_F(Decors, KeepTheFilesOfLateWhenSpaceIsScarce) {
  const std::string folder = PersistentDirectory() + "/role/decor";
  DeleteDirectory(folder);
  MakeDirectory(folder);
  for (int i = 0; i < 63; ++i) {
    const std::string path = folder + '/' + std::to_string(100 + i);
    WriteFile(path, "x");
    StampAccess(path, 1'000'000 - i * 1000);
  }
  DecorManager::CleanAssetIfNeed(300, 300);
  EXPECT_EQ(ListFiles(folder).size(), 63u);
  DecorManager::CleanAssetIfNeed(299, 300);
  EXPECT_EQ(ListFiles(folder).size(), 60u);
  EXPECT_TRUE(FileExists(folder + "/100") && !FileExists(folder + "/162"));
  DeleteDirectory(folder);
}

}  // namespace
}  // namespace game
