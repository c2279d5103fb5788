#include "meta/characters/role_editor.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/toast.h"
#include "net/app_config_manager.h"
#include "platform/ui/controls.h"
#include "roles/role_look.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/items.h"
#include "telemetry/tracker.h"

namespace game {

using State = ArrangeStateInfoModel::ArrangeStateType;

class RoleCell : public View {
 public:
  // `place` counts from 1; 0 when there is only one, -1 for who stands nowhere.
  void Show(const CustomBfModel& role, const RoleModel& look, bool looked_at, int place) {
    const State state = role.ArrangeInfo ? role.ArrangeInfo->State : State::Default;
    ItemLook card = LookOf(look);
    card.badge = LookOf(role.Role).badge;
    slot->Show(card);
    lookedAt.SetActive(looked_at);
    isNew.SetActive(HintTagHelper::IsRoleNew(look.GetRoleType(), look.Rid));
    pinned.SetActive(state == State::Pinned);
    away.SetActive(state == State::Hidden);
    inUse.SetActive(place >= 0);
    check.SetActive(place == 0);
    number = place > 0 ? std::to_string(place) : "";
    ShowOne(false);
  }
  void ShowMore() { ShowOne(true); }

 private:
  void ShowOne(bool more_of_them) {
    one.SetActive(!more_of_them);
    more.SetActive(more_of_them);
  }

  Object one = ui("one"), more = ui("more");
  ItemSlot* slot = platform::Open<ItemSlot>(ui("slot"));
  Object lookedAt = ui("lookedAt"), isNew = ui("isNew"), pinned = ui("pinned"), away = ui("away"),
         inUse = ui("inUse"), check = ui("check");
  Text number = ui("number");
};

namespace {

constexpr int kColumns = 3;
constexpr float kCellHeight = 362;

RoleType TypeOf(AniTypes use) {
  return use == AniTypes::BF ? RoleType::Bf : use == AniTypes::Gf ? RoleType::Gf : RoleType::Revive;
}

const char* OrderText() {
  static constexpr const char* kOrders[] = {TextKey("order_by_default"), TextKey("order_by_rarity"),
                                            TextKey("order_by_time"), TextKey("order_by_all")};
  const auto order = static_cast<size_t>(OwnRolesHelper::RarityOrder.Get());
  return kOrders[order < std::size(kOrders) ? order : 0];
}

}  // namespace

void RoleEditor::Created() {
  tapArea.OnClick([this] {
    Trace("tap_" + std::string(use.places[size_t(place)].name));
    stage->React();
  });
  chooseButton.OnClick([this] { Choose(); });
  pinButton.OnClick([this] { Arrange(State::Pinned); });
  hideButton.OnClick([this] { Arrange(State::Hidden); });
  sortButton.OnClick([this] {
    Trace("change_sort");
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    OwnRolesHelper::RarityOrder = (OwnRolesHelper::RarityOrder + 1) % 4;
    ListRoles(shown->Role.Rid);
  });
  helpButton.SetActive(!AppConfigManager::SHMS());
  helpButton.OnClick([this] {
    const RolePlace& here = use.places[size_t(place)];
    DialogTool::CreateAlertDialog({.title = I18N::Text(here.caption), .message = I18N::Text(here.help)})->ShowWithOKSE();
  });
  list.Cells<RoleCell>(kColumns, kCellHeight, [this] { return roles.size() + (find_more ? 1 : 0); },
                       [this](RoleCell& cell, int i) { Fill(cell, size_t(i)); });
}

void RoleEditor::Edit(RoleEditorUse new_use, int first) {
  use = std::move(new_use);
  tabs.DestroyChildren();
  for (int tab = 0; tab < std::ssize(use.places); ++tab) {
    const Toggle toggle(MakeLayout("RoleTab", tabs));
    toggle.SetCaption(I18N::Text(use.places[size_t(tab)].caption));
    toggle.OnChange([=, this](bool on) { if (on) Open(tab); });
  }
  Toggle(tabs.Child(first)).SetQuietly(true);
  Open(first);
}

void RoleEditor::Open(int new_place) {
  place = new_place;
  const RolePlace& here = use.places[size_t(place)];
  HintTagHelper::UpdateNewTabTip(TypeOf(here.type), false);
  for (int tab = 0; tab < tabs.ChildCount(); ++tab) {
    const Object toggle = tabs.Child(tab);
    Text(toggle.Find("caption")).SetColor(StyleColor(tab == place ? "on_accent" : "ink"));
    toggle.Find("isNew").SetActive(HintTagHelper::IsNeedNewTabTip(TypeOf(use.places[size_t(tab)].type)));
  }
  sortButton.SetActive(here.type == AniTypes::BF);
  SEPlayer::Instance().StopPlay();
  if (use.opened) use.opened(place);

  const std::string rid = use.chosen(place);
  ListRoles(rid);
  const auto stands = std::ranges::find(roles, rid, [](const OwnRole& role) { return role->Role.Rid; });
  shown = nullptr;
  Show(stands == roles.end() ? roles.front() : *stands);
}

void RoleEditor::Look(const std::string& rid) {
  const OwnRole role = OwnRolesManager::Instance().GetCustomBFModel(rid);
  if (!role) return;
  if (role->ArrangeInfo && role->ArrangeInfo->State == State::Hidden) OwnRolesHelper::RarityOrder = 3;
  ListRoles(rid);
  Show(role);
}

void RoleEditor::Show(OwnRole role) {
  if (role == shown) return;
  shown = std::move(role);
  const AniTypes type = use.places[size_t(place)].type;
  const RoleModel look = shown->ConstructPreviewingBF().value_or(shown->Role);
  stage->Show(look, type);
  name = look.Title;
  const char* const of_song = use.places[size_t(place)].of_song;
  note.SetActive(of_song && shown->Role.Rid == roles.front()->Role.Rid && UserProfileManager::Instance().MatchUserTs());
  if (of_song) note = I18N::Text(of_song);
  Refresh();
}

void RoleEditor::Refresh() {
  const std::string& rid = shown->Role.Rid;
  const bool in_use = PlaceOf(rid) >= 0, arranged = shown->ArrangeInfo && use.places[size_t(place)].type == AniTypes::BF;
  const State state = arranged ? shown->ArrangeInfo->State : State::Default;
  inUse.SetActive(in_use);
  chooseButton.SetActive(!in_use);
  pinButton.SetActive(arranged);
  hideButton.SetActive(arranged && !in_use);
  pinButton.Find("on").SetActive(state == State::Pinned);
  hideButton.Find("on").SetActive(state == State::Hidden);
  list.Refresh();
}

// --- who could stand here ---

void RoleEditor::ListRoles(const std::string& in_sight) {
  roles = OwnRolesManager::Instance().GetAniListByType(use.places[size_t(place)].type);
  find_more = use.find_more(place);
  sortButton.SetCaption(I18N::Text(OrderText()));
  const auto seen = std::ranges::find(roles, in_sight, [](const OwnRole& role) { return role->Role.Rid; });
  list.Reload();
  if (seen != roles.end()) list.JumpTo(int(seen - roles.begin()) / kColumns, 0, 0.15f);
}

void RoleEditor::Fill(RoleCell& cell, size_t index) {
  Button button(cell.object);
  if (index >= roles.size()) {
    cell.ShowMore();
    return button.SetClick(find_more);
  }
  const OwnRole& role = roles[index];
  const int stands = PlaceOf(role->Role.Rid);
  const bool several = use.type == BFEditType::BattleBFTeamDialog;
  cell.Show(*role, role->ConstructPreviewingBF().value_or(role->Role), role == shown,
            stands >= 0 && !several ? 0 : stands + several);
  button.SetClick([=, this] {
    HintTagHelper::RemoveNewRole(role->Role.GetRoleType(), role->Role.Rid);
    if (role != shown) {
      Trace("click_view_" + std::string(use.places[size_t(place)].name));
      SEPlayer::Instance().PlayOneShot("SE_Tap");
    }
    Show(role);
  });
}

int RoleEditor::PlaceOf(const std::string& rid) const {
  for (int at = 0; at < std::ssize(use.places); ++at)
    if (use.chosen(at) == rid) return at;
  return -1;
}

// --- what the player does with the one he looks at ---

Task<> RoleEditor::Choose() {
  Trace("click_choose_" + std::string(use.places[size_t(place)].name));
  SEPlayer::Instance().PlayOneShot("SE_Select");
  stage->React();
  if (shown->ArrangeInfo && shown->ArrangeInfo->State == State::Hidden)
    OwnRolesManager::Instance().Arrange(shown->Role.Rid, State::Default);
  Task<> told = use.choose(place, shown);
  Refresh();
  co_await told;
}

// A second press takes it back.
void RoleEditor::Arrange(State state) {
  const bool back = shown->ArrangeInfo->State == state, pin = state == State::Pinned;
  SEPlayer::Instance().PlayOneShot("SE_Tap");
  Tracker::V2_Send("character", "bf_animation", std::string(back ? "cancel_" : "click_") + (pin ? "pin" : "hide"));
  OwnRolesManager::Instance().Arrange(shown->Role.Rid, back ? State::Default : state);
  if (!back && !pin) ToastManager::Show(I18N::Text("order_hidden_tip"), 3);
  ListRoles(shown->Role.Rid);
  Refresh();
}

void RoleEditor::Trace(const std::string& label) const {
  Tracker::V2_Send(use.category, use.places[size_t(place)].event, label);
}

}  // namespace game
