// Every run of the tests keeps its files in a directory of its own, never in the player's.

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/data/files.h"

namespace {

struct DataDirectory : testing::Environment {
  const std::string directory = platform::PrivateName(testing::TempDir() + "game_tests");
  void SetUp() override { platform::SetDataDirectory(directory); }
  void TearDown() override {
    for (std::error_code busy; std::filesystem::remove_all(directory, busy), busy;);  // by work that is still at it
  }
};
[[maybe_unused]] const auto* environment = testing::AddGlobalTestEnvironment(new DataDirectory);

}  // namespace
