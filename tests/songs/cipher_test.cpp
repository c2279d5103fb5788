#include "songs/cipher.h"

#include <gtest/gtest.h>

using namespace game;

TEST(SongCipher, FileNames) {
  const std::pair<const char*, const char*> cases[] = {{"https://host/a/b.bpm?x=/c#/d", "b.bpm"},
                                                       {"file:///songs/b.bpm", "b.bpm"},
                                                       {"https://host", ""},
                                                       {"https://host/a/", ""}};
  for (const auto& [url, name] : cases) EXPECT_EQ(GetFileName(url), name) << url;
}
