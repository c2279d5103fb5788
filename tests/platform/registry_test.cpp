#include "platform/run/registry.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

struct Fruit : Registered<Fruit> {
  int price;
};
const Fruit kFruit[] = {{"pear", 3}, {"apple", 2}};

TEST(Registries, FindWhatBroughtItself) {
  ASSERT_TRUE(Fruit::Find("apple"));
  EXPECT_EQ(Fruit::Find("apple")->price, 2);
  EXPECT_FALSE(Fruit::Find("plum"));
  EXPECT_EQ(Fruit::All().begin()->first, "apple");
  {
    const Scope none = Fruit::Hide("apple");
    const Fruit other{"apple", 9};
    EXPECT_EQ(Fruit::Find("apple")->price, 9);
  }
  EXPECT_EQ(Fruit::Find("apple")->price, 2);
}

TEST(Registries, EndTheProgramForASecondOfOneName) {
  EXPECT_EXIT((void)(Fruit{"pear", 4}), testing::ExitedWithCode(1), "two of Fruit 'pear'");
}

}  // namespace
}  // namespace platform
