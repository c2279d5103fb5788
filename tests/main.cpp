// Every test process keeps its files in a directory of its own, which goes with it.

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

#include "platform/files.h"

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  std::string directory = (std::filesystem::temp_directory_path() / "game-tests-XXXXXX").string();
  if (!mkdtemp(directory.data())) return 1;
  platform::SetDataDirectory(directory);
  const int status = RUN_ALL_TESTS();
  std::filesystem::remove_all(directory);
  return status;
}
