/*
 * Holds digests, encodings, gzip and sealing to known values and round trips, and checks that bad
 * input ends in nullopt or an exception.
 */
#include "platform/data/digest.h"

#include <gtest/gtest.h>

#include "platform/data/files.h"

using namespace platform;

namespace {

TEST(Digests, KnownValues) {
  EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  const std::string file = PrivateName(testing::TempDir() + "digest"), long_text(200'001, 'x');
  WriteFile(file, long_text);
  EXPECT_EQ(Md5OfFile(file), Md5(long_text));
  DeleteFile(file);
  EXPECT_THROW(Md5OfFile(file), FileError);
  EXPECT_EQ(Base64("ab"), "YWI=");
  // A blank becomes a plus, so a real plus has to be escaped; é is two bytes in UTF-8.
  EXPECT_EQ(EscapeQuery("a b&c=é+"), "a+b%26c%3d%c3%a9%2b");
  // Hex digits are read in either case, and a lone % at the end stands for itself.
  EXPECT_EQ(UnescapeQuery("a+b%26c%3D%c3%a9%2b%"), "a b&c=é+%");
}

TEST(Digests, GunzipIsBounded) {
  const std::string text(1'000'000, 'x'), zipped = Gzip(text);
  EXPECT_EQ(Gunzip(zipped, text.size()), text);
  // The limit is inclusive: the exact size passes, one byte less gives nothing.
  EXPECT_EQ(Gunzip(zipped, text.size() - 1), std::nullopt);
  // Gzip ends in eight bytes of checksum and length, so cutting nine reaches into the compressed
  // data.
  EXPECT_EQ(Gunzip(zipped.substr(0, zipped.size() - 9), text.size()), std::nullopt);
  EXPECT_EQ(Gunzip("no gzip", 100), std::nullopt);
}

TEST(Digests, SealedBytesNoticeDamage) {
  for (const std::string& plain : {std::string(), std::string("a chart")}) {
    const std::string sealed = Seal(plain, "song.bpm");
    EXPECT_EQ(Unseal(sealed, "song.bpm"), plain);
    EXPECT_EQ(Unseal(sealed, "other.bpm"), std::nullopt);
    // Flips one bit of each byte in turn and cuts at each length; no part of the seal may go
    // unchecked.
    for (size_t i = 0; i < sealed.size(); ++i) {
      std::string damaged = sealed;
      damaged[i] ^= 1;
      EXPECT_EQ(Unseal(damaged, "song.bpm"), std::nullopt) << i;
      EXPECT_EQ(Unseal(sealed.substr(0, i), "song.bpm"), std::nullopt) << i;
    }
  }
}

}  // namespace
