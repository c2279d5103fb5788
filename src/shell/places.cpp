#include "shell/places.h"

#include <algorithm>
#include <climits>
#include <map>

namespace game {
namespace {

using OpenPage = std::function<NavigationPage*(Object)>;
OpenPage& PageFor(NavigationType type) {
  static std::map<NavigationType, OpenPage> pages;
  return pages[type];
}

using AddOns = std::map<int, std::function<void(Object)>>;  // by place
AddOns& AddOnsOf(AddOn::Screen screen) {
  static std::map<AddOn::Screen, AddOns> all;
  return all[screen];
}

struct KnownPopup : Popup::Entry {
  bool shown = false;
};
using Popups = std::map<int, KnownPopup>;
Popups& PopupsOf(Popup::Queue queue) {
  static std::map<Popup::Queue, Popups> all;
  return all[queue];
}
constexpr int kMost[] = {3, 2, INT_MAX};  // of each queue in one run

std::vector<KnownPopup*> DuePopups(Popup::Queue queue, int last_place) {
  std::vector<KnownPopup*> due;
  for (auto& [place, popup] : PopupsOf(queue))
    if (place <= last_place && !(popup.once && popup.shown) && popup.due()) due.push_back(&popup);
  return due;
}

}  // namespace

MainRoomPage::MainRoomPage(NavigationType type, OpenPage open)
    : type_(type), before_(std::exchange(PageFor(type), std::move(open))) {}
MainRoomPage::~MainRoomPage() { PageFor(type_) = std::move(before_); }
const OpenPage& MainRoomPage::Of(NavigationType type) { return PageFor(type); }

AddOn::AddOn(Screen screen, int place, std::function<void(Object)> open) {
  AddOnsOf(screen).emplace(place, std::move(open));
}
void OpenAddOns(AddOn::Screen screen, Object row) {
  for (const auto& [place, open] : AddOnsOf(screen)) open(row);
}

Popup::Popup(Queue queue, int place, Entry entry) { PopupsOf(queue).emplace(place, KnownPopup{std::move(entry)}); }

Task<> ShowPopups(Component& screen, std::vector<Popup::Queue> queues, int last_place) {
  std::vector<std::vector<KnownPopup*>> due;
  for (const Popup::Queue queue : queues) due.push_back(DuePopups(queue, last_place));
  for (size_t i = 0; i < queues.size(); ++i) {
    for (int shown = 0; shown < std::min(kMost[queues[i]], static_cast<int>(due[i].size())); ++shown) {
      if (!screen.object.ActiveInTree()) co_return;
      due[i][shown]->shown = true;
      if (!co_await due[i][shown]->show()) co_return;
    }
  }
}

}  // namespace game
