#include "platform/data/bundle.h"

#include <gtest/gtest.h>

#include "platform/data/files.h"

using namespace platform;

namespace {

TEST(Bundles, GiveWhatWasPacked) {
  const std::string directory = PrivateName(testing::TempDir() + "bundle"), file = directory + "/bundle";
  WriteFile(directory + "/in/layouts/role", "text name");
  WriteFile(directory + "/in/empty", "");
  WriteFile(file, PackDirectory(directory + "/in"));
  auto bundle = Bundle::Open(file);
  ASSERT_TRUE(bundle);
  EXPECT_EQ(bundle->Names(), (std::vector<std::string>{"empty", "layouts/role"}));
  EXPECT_EQ(bundle->Take("empty"), "");
  EXPECT_EQ(bundle->Take("role"), std::nullopt);
  const auto taken = bundle->Take("layouts/role");
  bundle.reset();
  EXPECT_EQ(taken, "text name");
  EXPECT_FALSE(Bundle::Open(directory + "/missing"));
  EXPECT_FALSE(Bundle::Open(directory));
  DeleteDirectory(directory);

  EXPECT_TRUE(Bundle::Read(PackBundle({})));
}

TEST(Bundles, NothingElseIsOne) {
  const std::string whole = PackBundle({{"a", "12345"}, {"b", "\n\n"}});
  for (size_t length = 0; length < whole.size(); ++length)
    EXPECT_FALSE(Bundle::Read(whole.substr(0, length))) << length;
  for (const char* text :
       {"\n\n", "bundle 1\n99999999999999999999 a\n\n", "bundle 1\n-1 a\n\n", "bundle 1\n1\n\nx", "bundle 1\n1 \n\nx",
        "bundle 1\n1 a\n\nxy", "bundle 1\n0 a\n0 a\n\n", "bundle 1\n18446744073709551615 a\n2 b\n\nx"})
    EXPECT_FALSE(Bundle::Read(text)) << text;
}

}  // namespace
