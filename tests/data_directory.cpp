// Every run of the tests keeps its files in a directory of its own, never in the player's.

#include <gtest/gtest.h>

#include "platform/files.h"

namespace {

struct DataDirectory : testing::Environment {
  const std::string directory = platform::PrivateName(testing::TempDir() + "game_tests");
  void SetUp() override { platform::SetDataDirectory(directory); }
  void TearDown() override { platform::DeleteDirectory(directory); }
};
[[maybe_unused]] const auto* environment = testing::AddGlobalTestEnvironment(new DataDirectory);

}  // namespace
