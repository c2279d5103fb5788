// The singers of a season: who of them sings with the player, and how the others are won. Whoever has nearly all of them
// gets the rest.

#include <algorithm>

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "models/season.h"
#include "net/app_dynamic_config_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/ui/list.h"
#include "roles/own_roles_manager.h"
#include "shell/links.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/widgets/items.h"
#include "shell/widgets/rewards.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"
#include "versus/seasons/collection_dialog.h"

namespace game {
namespace {

std::string Id() { return AppState::Season ? AppState::Season->CollectionID : ""; }

struct Progress {
  int owned = -1, of = -1;  // -1: unknown
  int given_away = 0;       // so many at the end
  std::string Text() const { return of > 0 ? std::to_string(owned) + "/" + std::to_string(of) : ""; }
};
Progress Now() {
  const auto known = AppDynamicConfigManager::TryGetDynamicCollectionListModel(Id());
  if (!known || !known->CollectionDescriptor) return {};
  const auto [owned, of] = OwnRolesManager::Instance().GetOwnedAndMaxCount(*known->CollectionDescriptor);
  return {owned, of, known->CollectionDescriptor->AutoUnlockCount};
}
bool Owned(const CollectionModel& singer) {
  return OwnRolesManager::Instance().GetCustomBFModel(singer.Role.Rid) != nullptr;
}

class SeasonSingerRow : public View {
 public:
  void Show(const CollectionModel& singer, std::function<void()> get) {
    const bool owned = Owned(singer);
    slot->Show(RewardModel{.Type = RewardType::Role, .Role = singer.Role});
    name = singer.Role.Title;
    how = owned ? I18N::Text("already_obtained") : singer.Desc;
    mark.SetActive(owned);
    way.SetActive(!owned && !singer.OpenUrl.empty() &&
                  singer.Type != CollectionModel::CollectionType::CollectCharacters);
    way.SetClick(std::move(get));
  }

 private:
  ItemSlot* slot = Open<ItemSlot>(ui("singer"));
  Text name = ui("name"), how = ui("how");
  Object mark = ui("mark");
  Button way = ui("way");
};

class SeasonSingersDialog : public BaseDialog {
 public:
  void Fill(std::vector<CollectionModel> all) {
    singers = std::move(all);
    std::ranges::stable_partition(singers, [](const auto& singer) { return !Owned(singer); });
    count = std::to_string(std::ranges::count_if(singers, Owned)) + "/" + std::to_string(singers.size());
    rows.Rows<SeasonSingerRow>(
        232, [this] { return singers.size(); },
        [this](SeasonSingerRow& row, int i) { row.Show(singers[size_t(i)], [this, i] { Lead(singers[size_t(i)]); }); });
    rows.Reload();
    for (const Object& place : cells.Children()) ShowAt(place);
  }

 private:
  void ShowAt(Object place) {  // dim until he is won
    const auto singer = std::ranges::find(singers, place.Name(), [](const auto& one) { return one.Role.Rid; });
    place.SetActive(singer != singers.end());
    if (!place.Active()) return;
    const Image figure(place.FindBelow("figure"));
    Pictures::Load(figure, singer->Role.Icon);
    figure.SetColor(Owned(*singer) ? Color() : Color::Hex(0x6C629A));
    place.FindBelow("light").SetActive(Owned(*singer));
  }
  void Lead(const CollectionModel& singer) {
    const FollowedLink link = FollowLink(singer.OpenUrl, {{"rid", singer.Role.Rid}});
    if (link.result == FollowedLink::Result::Success) Dismiss();
    if (link.result == FollowedLink::Result::CurrentStateInvalid) Prompt::Alert(I18N::Text("battle_closed"));
  }

  std::vector<CollectionModel> singers;  // the missing ones first
  Text count = ui("count");
  List rows = ui("rows");
  Object cells = ui_if("cells");  // in a season's own dialog: places by the names of the singers
};

Task<> ShowSingers() {
  Tracker::Send("v2_battle_mode_home", "s" + std::to_string(AppState::SeasonID()) + "_character_window_enter");
  const auto all = co_await ExceptionHelper::ManualRetry([] {
    return NetworkHelper::TrySimpleGetRequestAsync<CollectionRolesModel>("/korvandel/role/collection",
                                                                         {{"collection_id", Id()}});
  });
  if (!all) co_return;
  auto* dialog = co_await MakeCollectionDialog<SeasonSingersDialog>(Id());
  if (!dialog) co_return;
  dialog->closeButton.SetClick([dialog] { dialog->DismissWithOKSE(); });
  dialog->Fill(all->collectionRoles);
  dialog->ShowWithOKSE();
}

// --- the last ones ---

bool FewAreMissing() {
  const Progress now = Now();
  return now.of > now.owned && now.of - now.owned <= now.given_away;
}
// They are the player's, also if he has left the tab or the app meanwhile.
Task<> WinLast(Purse& purse) {
  const auto got = co_await purse.Post({.path = "/korvandel/role/unlocking/v2",
                                        .body = Json::Object{{"reason", "collection"}, {"collection_id", Id()}}});
  if (!got) co_return;
  Rewards singers;
  for (const auto& [rid, state] : got->data["roles"].Members()) {
    auto singer = FromJson<RewardModel>(state);  // it has the members of one
    singer.Type = RewardType::Role;
    singers.push_back(std::move(singer));
  }
  Take(singers);
  if (AtATab()) co_await ShowRewards(singers);
}
Task<bool> Join() {
  co_await WinLast(Purse::Instance());
  co_return true;
}
constexpr int kLastPlace = -2;
const Popup kLast(Popup::Versus, kLastPlace, {.due = FewAreMissing, .show = Join});

// --- the button ---

class SeasonSingersButton : public View {
  Text count = ui("count"), sign = ui("SignName");

  void Created() override {
    Button(object).SetTask(ShowSingers);
    Seasons::Changed.Subscribe(this, [this] { Refresh(); });
    NotificationCenter::RoleAdded.Subscribe(this, [this](int) {
      Refresh();
      if (FewAreMissing()) ShowPopups(*this, {Popup::Versus}, kLastPlace);
    });
    Refresh();
  }
  void Refresh() {
    object.SetActive(!Id().empty());
    count = Now().Text();
    const auto known = AppDynamicConfigManager::TryGetDynamicCollectionListModel(Id());
    if (known && !known->Description.empty()) sign = known->Description;
  }
};
const AddOn kButton(AddOn::Versus, 30, [](Object row) { Open<SeasonSingersButton>(row); });

}  // namespace
}  // namespace game
