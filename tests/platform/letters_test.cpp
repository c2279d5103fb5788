#include "platform/data/letters.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(Letters, HaveSmallOnesInEachAlphabet) {
  const std::pair<const char*, const char*> cases[] = {{"Neon TIDE 3", "neon tide 3"}, {"Ночь Ёлка", "ночь ёлка"},
                                                       {"ÇÃO × Ÿ Ž", "ção × ÿ ž"},     {"ΑΆΩ", "αάω"},
                                                       {"夜の歌", "夜の歌"},           {"cut \xD0", "cut \xD0"}};
  for (const auto& [text, small] : cases) EXPECT_EQ(LowerCase(text), small);
}

}  // namespace
}  // namespace platform
