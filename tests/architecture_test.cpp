// Holds the folders to the order in which docs/architecture.md tells them.

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>

#include "platform/data/files.h"

namespace platform {
namespace {

std::vector<std::string> Matches(const std::string& text, const char* pattern) {
  const std::regex regex(pattern);
  std::vector<std::string> found;
  for (std::sregex_iterator match(text.begin(), text.end(), regex), end; match != end; ++match)
    found.push_back((*match)[1]);
  return found;
}

TEST(Architecture, FoldersIncludeOnlyLowerOnes) {
  const std::string root = PackageDirectory();
  std::vector<std::string> lower;
  for (const std::string& folder : Matches(ReadFile(root + "/docs/architecture.md"), "`(src/[a-z]+|devserver)/`")) {
    lower.push_back(folder.substr(folder.rfind('/') + 1));
    for (const std::string& file : ListFiles(root + "/" + folder, true))
      for (const std::string& included : Matches(ReadFile(file), "#include \"([a-z]+)/"))
        EXPECT_NE(std::ranges::find(lower, included), lower.end()) << file << " includes " << included;
  }
  EXPECT_EQ(lower.size(), ListDirectories(root + "/src").size() + 1);
}

}  // namespace
}  // namespace platform
