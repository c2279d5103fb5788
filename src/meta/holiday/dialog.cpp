// The festival's dialog, and the popup that invites to it.

#include "content/remote_resource.h"
#include "foundation/hooks.h"
#include "foundation/preferences.h"
#include "foundation/red_dot.h"
#include "foundation/sounds.h"
#include "meta/holiday/holiday.h"
#include "online/room.h"
#include "platform/tree/tween.h"
#include "platform/ui/controls.h"
#include "shell/places.h"
#include "shell/season.h"

namespace game {
namespace {

constexpr ContentPath kDirectory = AssetPathCenter::HolidayDialogDirectory;

class HolidayDialog : public BaseDialog {
 public:
  void Choose(const std::string& page) {  // one that it hasn't: stays where it is
    if (pages_.contains(page)) Toggle(tabs.Child(pages_[page]->object.Index())).Set(true);
  }
  void Keep(std::string_view names) {  // the other pages have nothing to show
    for (int i = pages.ChildCount(); i-- > 0;) {
      const std::string& page = pages.Child(i).Name();
      const bool has = names.find(page) != names.npos;
      tabs.Child(i).SetActive(has);
      if (has) Choose(page);
    }
  }
  void Play(const AudioClip& music) {
    silence_ = SoundManager::Instance().AcquireMuteSection();
    music_.SetGroup(GroupName(MixerGroupType::BGM));
    music_.SetLoop(true);
    music_.SetClip(music);
    music_.Play();
  }

 private:
  void Created() override {
    Holiday().Points.Subscribe(this, [this](int now) { ShowPoints(now); });
    Holiday().Over.Subscribe(this, [this] { Dismiss(); });
    more.OnClick([this] { Choose("tasks"); });
    for (int i = 0; i < pages.ChildCount(); ++i) {
      const Object place = pages.Child(i);
      const HolidayPageKind* kind = HolidayPageKind::Find(place.Name());
      if (kind) pages_[place.Name()] = kind->open(place);
      else tabs.Child(i).SetActive(false);  // a festival may have what only newer games know
    }
  }
  Task<> Start() override {
    PairTabs(tabs, pages, [this](int tab) {
      loading_.Cancel();  // only the latest shows
      loading_ = Open(pages_[pages.Child(tab).Name()]);
    });
    return {};
  }
  Task<> Open(Ref<HolidayPage> page) {
    if (!page) co_return;
    page->object.SetActive(false);
    if (!co_await ExceptionHelper::ManualRetry([page] { return page->Load(); })) co_return Dismiss();
    page->object.SetActive(true);
  }

  void ShowPoints(int now) {
    if (points.Get() == std::to_string(now)) return;
    points = std::to_string(now);
    KillTweens(points);
    points.SetScale(1.35f);
    ScaleTo(points, 1, 0.25, Ease::OutCubic);
  }

  Object tabs = ui("tabs"), pages = ui("pages");
  Text points = ui_if("points");
  Button more = ui_if("more");
  std::map<std::string, HolidayPage*> pages_;
  Task<> loading_;
  AudioSource music_;
  Scope silence_;
};

AudioClip TakeMusic(const Bundle& bundle, const std::string& dialog) {
  const auto music = bundle.Take(dialog + ".mp3");
  return music ? AudioClip(dialog, *music) : AudioClip();
}

// --- the popup ---

constexpr int64_t kDay = 86'400'000;

const PlayerPrefNormalString kShownFor{"Pref.Holiday.last.popup.holiday.id", ""};
const PlayerPrefNormalLong kShownAt{"Pref.Holiday.last.popup.shown.timestamp", -1};

class HolidayPopup : public BaseDialog {  // its button "boss" leads to the boss fight, one named as a page to that
 public:
  std::shared_ptr<bool> left = std::make_shared<bool>(false);  // for a fight

 private:
  void Created() override {
    const ModeType* fight = ModeType::Find(AppLocation::VSBossFight);
    const auto room = fight && fight->today ? fight->today() : std::nullopt;
    boss.SetActive(room.has_value());
    boss.OnClick([this, room] {
      *left = true;
      Rooms::Instance().Enter(*room);
      Dismiss();
    });
    for (const auto& [page, kind] : HolidayPageKind::All())
      if (const Object button = object.FindBelow(page)) Button(button).SetTask([this, page] { return Visit(page); });
  }
  Task<> Visit(std::string page) {
    co_await ShowHoliday(std::move(page));
    Dismiss();
  }
  Button boss = ui("boss");
};

bool Invites() {
  const HolidayTimes now = HolidayTimes::Now();
  return AppState::ServerTime() < now.introduce_close_ts &&
         (kShownFor.Get() != now.id || AppState::ServerTime() - kShownAt > kDay);
}
Task<bool> Invite() {
  const HolidayTimes now = HolidayTimes::Now();
  const auto look = now.Look();
  if (!look || !look->PopupWindow) co_return true;
  const int64_t shown = AppState::ServerTime();
  const auto popup =
      co_await DropError(CreateDialog<HolidayPopup>(look->PopupWindow->ToInfo(), kDirectory), Prompt::LoadingMask);
  if (!popup) co_return true;
  const std::shared_ptr<bool> left = (*popup)->left;
  (*popup)->OnDismissAction([=] {
    kShownFor = now.id;
    kShownAt = shown;
  });
  (*popup)->Show();
  co_await (*popup)->WaitForDismiss();
  co_return !*left;
}
const Popup kInvitation(Popup::Versus, 2, {.due = Invites, .show = Invite});

// So that it opens at once.
const Scope kPreload = Seasons::Fetched.Subscribe([] {
  const auto look = HolidayTimes::Now().Look();
  if (look && look->MainWindow)
    DropError(AssetUtils::LoadBundleAsPathAsync(look->MainWindow->ToInfo().Model, kDirectory));
});

// Of a festival without a look of its own.
std::string_view PagesOf(int type) {
  constexpr int kWheelAndTasks = 1, kStallTasksAndDays = 2;
  if (type == kWheelAndTasks) return "wheel tasks";
  return type == kStallTasksAndDays ? "stall tasks days" : "wheel tasks days";
}

std::string WhereSomethingWaits() {
  const RedDots& dots = RedDots::Instance();
  if (dots.Get("holiday/signin")) return "days";
  return dots.Get("holiday/tasks") ? "tasks" : "";
}

}  // namespace

Task<> ShowHoliday(std::string page) {
  const auto look = HolidayTimes::Now().Look();
  if (!look) co_return;
  const RemoteBundleItemInfo item = look->MainWindow ? look->MainWindow->ToInfo() : RemoteBundleItemInfo();
  Ref<HolidayDialog> dialog;
  if (item.Model.Exists()) {
    dialog = (co_await WithRetry([=] { return CreateDialog<HolidayDialog>(item, kDirectory); })).value_or(nullptr);
  } else {
    dialog = DialogManager::GetDialog<HolidayDialog>();
    dialog->SetTitle(look->EntryTitle);
    dialog->Keep(PagesOf(Holiday().Now.type));
  }
  if (!dialog) co_return;
  dialog->ShowWithOKSE();
  dialog->Choose(page.empty() ? WhereSomethingWaits() : page);
  if (!item.Model.Exists()) co_return co_await dialog->WaitForDismiss();
  const auto music = co_await DropError(GetItem(item, kDirectory, {}, &TakeMusic));
  if (dialog && music) dialog->Play(*music);
  if (dialog) co_await dialog->WaitForDismiss();
}

}  // namespace game
