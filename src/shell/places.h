#pragma once
// Where a feature shows itself without anyone knowing it: each of these is a line in the feature's own file.
//
//   const MainRoomPage kShop(NavigationType::Shop, [](Object parent) { return Open<ShopPage>(parent); });
//   const AddOn kPassBar(AddOn::Name, 10, [](Object row) { Open<PassBar>(row); });
//   const Popup kFreeSong(Popup::Tasks, 0, {.due = FreeSongDue, .show = ShowFreeSong});

#include <functional>
#include <vector>

#include "foundation/notifications.h"
#include "foundation/singleton.h"
#include "platform/run/registry.h"
#include "platform/tree/view.h"

namespace game {

// --- the five tabs of the main room ---

enum class NavigationType { Home, Shop, Versus, Custom, Adventure };

struct LatestTab : Singleton<LatestTab> {  // survives every scene change
  NavigationType type = NavigationType::Home;
  std::optional<BusEvent> jump;  // for the next main room, in place of the tab
};
void JumpHome(BusEvent jump);  // from any screen that the player may leave

// Made on the first visit, stays until the player leaves the main room. Others jump to it, and say what for:
//   Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToShop});
class NavigationPage : public View {
 public:
  // On each visit, whether by its tab or by a jump. False when it has nothing to show: the player goes back.
  virtual Task<bool> Enter(BusEvent /*jump*/) { co_return true; }
  virtual Task<> LayGround() { return {}; }  // before it is first seen; the tab before stays so long
  bool covered = false;                      // by a curtain that opens by itself
};

struct MainRoomPage : Registered<MainRoomPage, NavigationType> {  // a tab without one can't be entered
  std::function<NavigationPage*(Object parent)> open;
};

// --- widgets in others' screens ---

struct AddOn {  // in order of the places; hides itself while it has nothing to show
  // Beside the stage at home; below the player's name there; the season's panel, and what a tap on the singers beside it
  // offers; rooms before a game; the settings; where gods are called.
  enum Screen { Home, Name, Versus, Singers, Prepare, Settings, Gods };
  AddOn(Screen screen, int place, std::function<void(Object row)> open);
};
void OpenAddOns(AddOn::Screen screen, Object row);

// --- dialogs that come by themselves ---

// All conditions are asked first, then those that are due show, the lowest place first. Who has just come out of a room,
// or out of a battle that he chose, is left alone by all but those whose place is below 0.
struct Popup {
  enum Queue { Home, Tasks, Versus, Tab };  // Tab: when a button leads to one that has no queue of its own
  struct Entry {
    std::function<bool()> due;
    std::function<Task<bool>()> show;  // false: the player went elsewhere, and the run ends
    bool once = false;                 // in each run of the game
    // Whom it spares:
    int plays = 0;            // who has finished fewer songs
    int64_t age = 0;          // ms: who installed the game later than that
    bool after_songs = true;  // no: who has just come out of one
  };
  Popup(Queue queue, int place, Entry entry);
};

// Ends with the screen, when another tab hides it, and as soon as the player goes to sing. One run at a time; one more
// waits. The step "home" waits for the main room, and lets nothing more come by itself.
Task<> ShowPopups(Component& screen, std::vector<Popup::Queue> queues, int last_place = 99);

bool Sings();                    // the player, or is about to
bool AtATab();                   // where the player chooses what to do
bool AtATab(const Object& tab);  // at this one
Task<> UntilNoDialog();  // what comes by itself covers nothing: no open settings, no challenge by another player

}  // namespace game
