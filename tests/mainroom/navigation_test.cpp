// The tabs of the main room, with a page that tells what it hears.

#include "mainroom/navigation.h"

#include "platform/tree/scene.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

std::vector<BusEvent> heard;
int opened = 0;
bool has_something = true;

class TestPage : public NavigationPage {
  void Created() override { ++opened; }
  Task<bool> Enter(BusEvent jump) override {
    heard.push_back(jump);
    co_return has_something;
  }
};
NavigationPage* OpenTestPage(Object parent) { return Open<TestPage>(parent); }

class Navigation : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    heard.clear();
    opened = 0;
    has_something = true;
  }
  static void OpenMainRoom() {
    LoadScene("MainRoom");
    Frames();
  }
  static void Frames() {
    for (int i = 0; i < 4; ++i) StepFrame(0.016);
  }
  static void Tap(const char* tab) {
    Button(FindVisible("NavigationBar").Find(tab)).part()->Click();
    Frames();
  }
  static NavigationType Tab() { return LatestTab::Instance().type; }

  // Later tabs have pages of their own; here they have none, or this one.
  const Scope none[4]{MainRoomPage::Hide(NavigationType::Shop), MainRoomPage::Hide(NavigationType::Versus),
                      MainRoomPage::Hide(NavigationType::Custom), MainRoomPage::Hide(NavigationType::Adventure)};
  const MainRoomPage cast{NavigationType::Custom, OpenTestPage};
  const MainRoomPage adventure{NavigationType::Adventure, OpenTestPage};
};

TEST_F(Navigation, OpensAPageOnceAndOnlyWhereThereIsOne) {
  OpenMainRoom();
  Tap("shop");
  EXPECT_EQ(Tab(), NavigationType::Home);
  Tap("custom");
  Tap("custom");  // it is there already
  EXPECT_FALSE(FindVisible("HomePage"));
  Tap("home");
  EXPECT_FALSE(FindVisible("TestPage"));
  Tap("custom");
  EXPECT_EQ(Tab(), NavigationType::Custom);
  EXPECT_TRUE(FindVisible("TestPage"));
  EXPECT_EQ(opened, 1);
  EXPECT_EQ(heard.size(), 2u);
}

TEST_F(Navigation, TellsAPageWhatAJumpIsFor) {
  JumpHome({.Code = BusEventCode::JumpToRole, .Role = JumpToRoleEventArgs{.BFRid = "from afar"}});
  Frames();
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0].Role->BFRid, "from afar");
  heard.clear();
  for (const char* role : {"first", "second"})  // the second one finds the page open
    Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToRole, .Role = JumpToRoleEventArgs{.BFRid = role}});
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[1].Role->BFRid, "second");
  NotificationCenter::NeedMoreDiamonds();  // no shop to go to
  EXPECT_EQ(Tab(), NavigationType::Custom);
}

TEST_F(Navigation, LeadsBackFromAPageThatHasNothingToShow) {
  OpenMainRoom();
  Tap("custom");
  has_something = false;
  Tap("adventure");
  EXPECT_EQ(Tab(), NavigationType::Custom);
}

TEST_F(Navigation, ReopensTheTabThatThePlayerLeft) {
  const struct {
    NavigationType left, found;
  } cases[] = {{NavigationType::Adventure, NavigationType::Adventure},
               {NavigationType::Shop, NavigationType::Home},
               {NavigationType::Versus, NavigationType::Home}};
  for (const auto& [left, found] : cases) {
    LatestTab::Instance().type = left;
    OpenMainRoom();
    EXPECT_EQ(Tab(), found) << int(left);
  }
}

}  // namespace
}  // namespace game
