#include "shell/places.h"

#include <algorithm>
#include <cstdint>
#include <map>

#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "net/app_run_helper.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"

namespace game {
namespace {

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
// Before the first song there is nothing but songs.
bool Spares(const Popup::Entry& popup) {
  const std::string& before = SceneHelper::GetPrevSceneName();
  const bool sang = before == "EndRoom" || before == "RoleChallengeEndRoom";
  const int64_t age = AppRunHelper::InstallTime < 0 ? 0 : UnixTimeMs() - AppRunHelper::InstallTime;
  return UserInfoManager::GamePlayCount < popup.plays || age < popup.age || (sang && !popup.after_songs);
}

bool IsNoDialogOpen() { return std::ranges::none_of(DialogManager::DialogParent().Children(), &Object::Active); }

constexpr size_t kMost[] = {3, 2, SIZE_MAX, SIZE_MAX};  // of each queue in one run

std::vector<KnownPopup*> DuePopups(const std::vector<Popup::Queue>& queues, int last_place) {
  std::vector<KnownPopup*> all;
  for (const Popup::Queue queue : queues) {
    std::vector<KnownPopup*> due;
    for (auto& [place, popup] : PopupsOf(queue))
      if (place <= last_place && !(popup.once && popup.shown) && !Spares(popup) && popup.due()) due.push_back(&popup);
    due.resize(std::min(due.size(), kMost[queue]));
    all.insert(all.end(), due.begin(), due.end());
  }
  return all;
}

bool quiet = false;                // until the next start
constexpr double kHomeLimit = 60;  // s
const Scope kStart = SceneShown.Subscribe([](const std::string& scene) { quiet &= scene != "Splash"; });
const Step kHome("home", 0, [](Step::Words) -> Task<> {
  co_await UntilWithin(240'000, [] { return SceneHelper::IsInScene("MainRoom"); });
  quiet = true;
  const Task<> free = UntilNoDialog();
  const double limit = RunningTime() + kHomeLimit;
  while (!free.Ended()) {  // one may bring the next
    if (RunningTime() > limit) throw StepError("not in time");
    for (const Object& left : DialogManager::DialogParent().Children())
      if (auto* dialog = left.Get<BaseDialog>()) dialog->Dismiss();
    co_await NextFrame();
  }
});

}  // namespace

void JumpHome(BusEvent jump) {
  if (SceneHelper::IsInScene("MainRoom")) return Eventbus::Instance().SendEvent(jump);
  SceneHelper::ShowMainList();
  LatestTab::Instance().jump = std::move(jump);
}

AddOn::AddOn(Screen screen, int place, std::function<void(Object)> open) {
  if (!AddOnsOf(screen).emplace(place, std::move(open)).second) EndForSecondEntry("AddOn", std::to_string(place));
}
void OpenAddOns(AddOn::Screen screen, Object row) {
  for (const auto& [place, open] : AddOnsOf(screen)) Guarded([&] { open(row); });  // the screen works without it
}

Popup::Popup(Queue queue, int place, Entry entry) {
  if (!PopupsOf(queue).emplace(place, KnownPopup{std::move(entry)}).second)
    EndForSecondEntry("Popup", std::to_string(place));
}

Task<> ShowPopups(Component& screen, std::vector<Popup::Queue> queues, int last_place) {
  static bool running = false, waiting = false;
  if (waiting) co_return;
  if (running) {
    waiting = true;
    const Scope done([] { waiting = false; });
    co_await Until([] { return !running; });
  }
  running = true;
  const Scope done([] { running = false; });
  co_await NextFrame();  // the main room may yet lead to another tab

  const auto away = [&screen] { return quiet || !AtATab(screen.object); };
  const auto ready = [&] { return IsNoDialogOpen() || away(); };
  co_await Until(ready);  // one that is still open from the last run may answer what is asked now
  if (away()) co_return;
  if (SceneHelper::ShouldIgnoreShowPopup()) last_place = std::min(last_place, -1);
  for (KnownPopup* popup : DuePopups(queues, last_place)) {
    co_await Until(ready);
    if (away()) co_return;
    popup->shown = true;
    Task<bool> seen = popup->show();
    const Scope ends([&] { seen.Cancel(); });  // it may still be waiting for what it wants to show
    co_await Until([&] { return seen.Ended() || away(); });
    if (away() || !co_await seen) co_return;
  }
}

bool Sings() {  // at a tab the place in the last game may still stand there
  return !AtATab() && (AppState::Game == GameLocation::Loading || AppState::Game == GameLocation::PlayRoom);
}
bool AtATab() { return static_cast<int>(AppState::App.Get()) < 0; }
bool AtATab(const Object& tab) { return AtATab() && tab.ActiveInTree(); }

Task<> UntilNoDialog() { co_await Until(IsNoDialogOpen); }

}  // namespace game
