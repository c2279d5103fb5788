/*
 * Checks UtcOffset under several TZ values, and that the memory figures are positive.
 */
#include "platform/system/device.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace platform;

TEST(Device, TheOffsetIgnoresDaylightSaving) {
  const char* old = std::getenv("TZ");
  const std::string before = old ? old : "";
  // POSIX counts hours west of Greenwich as positive, so XYZ-8 means 480 minutes east. The last
  // zone has summer time nearly all year and still gives 60.
  const std::pair<const char*, int> zones[] = {
      {"XYZ-8", 480}, {"XYZ-5:30", 330}, {"XYZ5", -300}, {"XYZ-1ABC,0,364", 60}};
  for (const auto& [zone, minutes] : zones) {
    ::setenv("TZ", zone, 1);
    EXPECT_EQ(UtcOffset(), minutes) << zone;
  }
  if (old) ::setenv("TZ", before.c_str(), 1);
  else ::unsetenv("TZ");
  EXPECT_GT(Device().memory_mb, 0);
  EXPECT_GT(UsedMemoryMB(), 0);
}
