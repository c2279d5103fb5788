#include "foundation/preferences.h"

#include <gtest/gtest.h>

#include "platform/data/preferences.h"

namespace game {
namespace {

using Store = PlayerPrefsSaveManager;

class GamePreferences : public testing::Test {
 protected:
  void SetUp() override { Store::DeleteAll(); }
  void TearDown() override { Store::DeleteAll(); }
  static void Restart() {
    ReopenPrefs();
    Store::ReadData();
  }
};

TEST_F(GamePreferences, KeepEachTypeThroughARestart) {
  Prefs().SetInt("old.entry", 4);
  const PlayerPrefNormalBool flag{"flag", false};
  const PlayerPrefNormalLong time{"time", 0};
  const PlayerPrefNormalFloat volume{"volume", 1};
  flag = true;
  time = -5;
  volume = 0.25f;
  EXPECT_EQ(Store::GetInt("old.entry"), 4);
  EXPECT_EQ(Store::GetInt("fresh", 5), 5);
  EXPECT_EQ(Store::GetInt("fresh", 7), 5);
  Store::Save();
  EXPECT_EQ(Prefs().GetText("PPSM.SID"), R"({"flag":1,"fresh":5,"old.entry":4})");
  EXPECT_EQ(Prefs().GetText("PPSM.SSD"), R"({"time":"-5"})");

  Store::SetInt("unsaved", 1);
  Restart();
  EXPECT_TRUE(flag);
  EXPECT_EQ(time, -5);
  EXPECT_EQ(volume, 0.25f);
  EXPECT_FALSE(Store::HasIntKey("unsaved"));
  Store::SetString("time", "soon");
  EXPECT_EQ(Store::GetLong("time", 9), 9);
}

TEST_F(GamePreferences, ForgetADeletedKeyEvenWhenItWasTheLastOne) {
  Store::SetString("account", "a");
  Store::Save();
  Store::DeleteKey("account");
  Store::Save();
  Restart();
  EXPECT_EQ(Store::GetString("account"), "");
}

TEST_F(GamePreferences, StartWithOneDamagedDictionary) {
  Store::SetString("name", "Nova");
  Store::SetInt("level", 3);
  Store::SetFloat("volume", 0.5f);
  Store::Save();
  Prefs().SetText("PPSM.SSD", "{\"name\":");
  int errors = 0;
  SetErrorSink([&](auto) { ++errors; });
  Store::ReadData();
  SetErrorSink(nullptr);
  EXPECT_EQ(errors, 1);
  EXPECT_EQ(Store::GetString("name", "?"), "?");
  EXPECT_EQ(Store::GetInt("level"), 3);
  EXPECT_EQ(Store::GetFloat("volume"), 0.5f);
}

}  // namespace
}  // namespace game
