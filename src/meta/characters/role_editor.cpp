#include "meta/characters/role_editor.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/toast.h"
#include "meta/characters/challenge.h"
#include "meta/characters/looks_dialog.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "platform/ui/controls.h"
#include "roles/role_look.h"
#include "roles/team_roles.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/items.h"
#include "telemetry/tracker.h"

namespace game {

using State = ArrangeStateInfoModel::ArrangeStateType;

namespace {

Task<CustomBfModel> WithAllLooks(OwnRole role) {
  if (role->Role.IsFullEX()) co_return *role;
  CustomBfModel full = co_await OwnRolesManager::GetBFInfoAsync(role->Role.Rid);
  if (!full.Role.IsFullEX()) throw NoResponseException("a character without its looks");
  role->Role = full.Role;
  OwnRolesManager::Instance().FillBFInfo(full);
  co_return full;
}

// Whom nobody puts away: he sings, or he fights.
bool IsNeeded(const std::string& rid) {
  const auto is = [&](const std::optional<RoleModel>& member) { return member && member->Rid == rid; };
  return rid == OwnRolesManager::SelectedRoleRid.Get() || std::ranges::any_of(TeamRoles::Instance().Now(), is);
}

// By the buttons that lead there.
constexpr DecorLocation kLocations[] = {DecorLocation::CenterTop, DecorLocation::LeftBottom,
                                        DecorLocation::RightBottom};
constexpr int kColumns = 3;
constexpr float kCellHeight = 362;

RoleType TypeOf(AniTypes use) {
  if (use == AniTypes::BF) return RoleType::Bf;
  return use == AniTypes::Gf ? RoleType::Gf : RoleType::Revive;
}

const char* OrderText() {
  static constexpr const char* kOrders[] = {TextKey("order_by_default"), TextKey("order_by_rarity"),
                                            TextKey("order_by_time"), TextKey("order_by_all")};
  const auto order = static_cast<size_t>(OwnRolesHelper::RarityOrder.Get());
  return kOrders[order < std::size(kOrders) ? order : 0];
}

}  // namespace

RoleEditor::RoleEditor() {
  tapArea.OnClick([this] {
    Tracker::Send(use.places[size_t(place)].tap_event, use.places[size_t(place)].tap);
    stage->React();
  });
  chooseButton.OnClick([this] { Choose(); });
  pinButton.OnClick([this] { Arrange(State::Pinned); });
  hideButton.OnClick([this] { Arrange(State::Hidden); });
  looksButton.SetTask([this] { return ChangeLook(); });
  challengeButton.OnClick([this] { ShowChallenge(shown, use.type); });
  sortButton.OnClick([this] {
    Trace("change_sort");
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    OwnRolesHelper::RarityOrder = (OwnRolesHelper::RarityOrder + 1) % 4;
    ListRoles(shown->Role.Rid);
  });
  helpButton.SetActive(!AppConfigManager::Plain());
  helpButton.OnClick([this] { Explain(); });
  for (int i = 0; i < std::ssize(kLocations); ++i)
    Button(decorButtons.Child(i)).OnClick([=, this] { OpenDecors(kLocations[i]); });
  decors->Tried.Subscribe(this, [this] {
    ShowFigure();
    Refresh();
  });
  decors->Closed.Subscribe(this, [this] {
    ShowFigure();
    Refresh();
  });
  OwnRolesManager::Instance().Changed.Subscribe(this, [this] {
    if (shown && object.ActiveInTree()) ListAnew(shown->Role.Rid);
  });
  list.Cells<CastCell>(
      kColumns, kCellHeight, [this] { return roles.size() + strangers.size() + (find_more ? 1 : 0); },
      [this](CastCell& cell, int i) { Fill(cell, size_t(i)); });
}

void RoleEditor::Edit(RoleEditorUse new_use, int first) {
  use = std::move(new_use);
  tabs.DestroyChildren();
  for (int tab = 0; tab < std::ssize(use.places); ++tab) {
    const Toggle toggle(MakeLayout("RoleTab", tabs));
    toggle.SetCaption(I18N::Text(use.places[size_t(tab)].caption));
    toggle.OnChange([=, this](bool on) {
      if (!on) return;
      if (IsTeam()) Trace("change_number_tab");
      Open(tab);
    });
  }
  Toggle(tabs.Child(first)).SetQuietly(true);
  Open(first);
}

void RoleEditor::Explain() const {
  const RolePlace& here = use.places[size_t(place)];
  DialogTool::CreateAlertDialog(
      {.title = I18N::Text(IsTeam() ? "team_title" : here.caption), .message = I18N::Text(here.help)})
      ->ShowWithOKSE();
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
  decors->Close();
  ListAnew(rid);
}

void RoleEditor::ListAnew(const std::string& rid) {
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
  ShowFigure();
  const char* const of_song = use.places[size_t(place)].of_song;
  note.SetActive(of_song && shown->Role.Rid == roles.front()->Role.Rid && UserProfileManager::Instance().MatchUserTs());
  if (of_song) note = I18N::Text(of_song);
  Refresh();
}

RoleModel RoleEditor::LookOfHere(const OwnRole& role) const {
  const OwnRolesManager& own = OwnRolesManager::Instance();
  const auto& stands_in = use.places[size_t(place)].type == AniTypes::Gf ? own.GfPreview.Model : own.BfPreview.Model;
  const std::string& rid = role->Role.Rid;
  if (!IsTeam() && stands_in && (rid == own.DEFAULT_BF_RID || rid == own.DEFAULT_GF_RID)) return *stands_in;
  return (IsTeam() ? role->ConstructPreviewingBattleBF() : role->ConstructPreviewingBF()).value_or(role->Role);
}

void RoleEditor::ShowFigure() {
  const RoleModel look = LookOfHere(shown);
  name = look.Title;
  stage->Show(look, use.places[size_t(place)].type, Fitting(look, Wardrobe::Instance().Tried(Singer())));
}

void RoleEditor::OpenDecors(DecorLocation location) {
  const RolePlace& here = use.places[size_t(place)];
  const auto wear = [=, this](DecorLocation at, RoleDecorModel thing) { return use.wear(place, shown, at, thing); };
  const std::string stands = use.chosen(place);
  const bool chosen = stands == shown->Role.Rid, empty = IsTeam() && OwnRolesManager::IsDefaultRid(stands);
  decors->Open(location, {Singer(), LookOfHere(shown), chosen, !chosen && !empty, wear, here.event});
  Refresh();
}

void RoleEditor::Refresh() {
  const std::string& rid = shown->Role.Rid;
  const bool in_use = PlaceOf(rid) >= 0,
             arranged = shown->ArrangeInfo && use.places[size_t(place)].type == AniTypes::BF;
  const State state = arranged ? shown->ArrangeInfo->State : State::Default;
  const bool empty = IsTeam() && place > 0 && rid == roles.front()->Role.Rid;
  inUse.SetActive(in_use && !empty);  // which needs no praise
  standing = I18N::Text(IsTeam() ? "team_in" : "cast_in_use");
  chooseButton.SetActive(!in_use);
  pinButton.SetActive(arranged);
  hideButton.SetActive(arranged && !in_use && !IsNeeded(rid));
  const auto mark = [](Object button, bool on, const char* done, const char* offer) {
    button.Find("on").SetActive(on);
    Text(button.Find("word")).SetText(I18N::Text(on ? done : offer));
  };
  mark(pinButton, state == State::Pinned, TextKey("order_topped"), TextKey("order_top"));
  mark(hideButton, state == State::Hidden, TextKey("order_hidden"), TextKey("order_hide"));
  const auto level = LookOfHere(shown).EXLevel;
  looksButton.SetActive(level && (!in_use || PlaceOf(rid) == place));
  challengeButton.SetActive(shown->Challenge && !use.in_room);
  challengeButton.Find("won").SetActive(shown->Challenge && shown->Challenge->State == RoleChallengeState::Complete);
  looksButton.SetCaption("EX" + std::to_string(level.value_or(0)));
  RefreshDecors();
  list.Refresh();
}

void RoleEditor::RefreshDecors() {
  const bool decorating = decors->Location() != DecorLocation::None;
  roleSheet.SetActive(!decorating);
  const int stands = PlaceOf(shown->Role.Rid);
  const bool singer = use.places[size_t(place)].type == AniTypes::BF;
  const bool free = stands < 0 || stands == place;
  decorButtons.SetActive(!use.in_room && singer && free && AppConfigManager::DecorEnable());
  const auto places = LookOfHere(shown).RoleLocationDecorInfoDict.value_or(RoleModel::DecorDict());
  for (int i = 0; i < std::ssize(kLocations); ++i) {
    const Object button = decorButtons.Child(i);
    button.SetActive(places.contains(kLocations[i]));
    button.Find("on").SetActive(decors->Location() == kLocations[i]);
    button.Find("dressed").SetActive(Wardrobe::Instance().Worn(Singer()).contains(kLocations[i]));
  }
}

// --- who could stand here ---

void RoleEditor::ListRoles(const std::string& in_sight) {
  roles = use.candidates(place);
  strangers = use.strangers(place);
  find_more = use.find_more(place);
  sortButton.SetCaption(I18N::Text(OrderText()));
  const auto seen = std::ranges::find(roles, in_sight, [](const OwnRole& role) { return role->Role.Rid; });
  list.Reload();
  if (seen != roles.end()) list.JumpTo(int(seen - roles.begin()) / kColumns, 0, 0.15f);
}

void RoleEditor::Fill(CastCell& cell, size_t index) {
  Button button(cell.object);
  if (index >= roles.size() + strangers.size()) {
    cell.ShowMore();
    return button.SetClick(find_more);
  }
  if (index >= roles.size()) {
    cell.Show(LookOf(strangers[index - roles.size()]), {.dim = true});
    return button.SetClick(use.meet);
  }
  const OwnRole& role = roles[index];
  const int stands = PlaceOf(role->Role.Rid);
  const State state = role->ArrangeInfo ? role->ArrangeInfo->State : State::Default;
  ItemLook card = LookOf(LookOfHere(role));
  card.badge = LookOf(role->Role).badge;
  if (role->Role.Icon.Urls.empty()) card.drawing = "DrawnNothing";  // an empty place
  cell.Show(card, {.looked_at = shown && role->Role.Rid == shown->Role.Rid,
                   .is_new = HintTagHelper::IsRoleNew(role->Role.GetRoleType(), role->Role.Rid),
                   .pinned = state == State::Pinned,
                   .away = state == State::Hidden,
                   .place = stands < 0 ? -1 : IsTeam() * (stands + 1),
                   .challenge = role->Challenge ? std::optional(role->Challenge->State) : std::nullopt});
  button.SetClick([=, this] {
    HintTagHelper::RemoveNewRole(role->Role.GetRoleType(), role->Role.Rid);
    if (role != shown) {
      if (!IsTeam()) Trace("click_view_" + std::string(use.places[size_t(place)].name));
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
  Trace((IsTeam() ? "click_select_" : "click_choose_") + std::string(use.places[size_t(place)].name));
  SEPlayer::Instance().PlayOneShot("SE_Select");
  stage->React();
  if (shown->ArrangeInfo && shown->ArrangeInfo->State == State::Hidden) {
    OwnRolesManager::Instance().Arrange(shown->Role.Rid, State::Default);
    ListRoles(shown->Role.Rid);
  }
  Task<> told = use.choose(place, shown);
  Refresh();
  co_await told;
}

Task<> RoleEditor::ChangeLook() {
  Tracker::Send("v2_character_bf_animation", "click_change_ex_bf_status");
  const OwnRole role = shown;
  const auto full = co_await ExceptionHelper::ManualRetry([=] { return WithAllLooks(role); });
  if (!full) co_return;
  const int level = co_await ChooseLook(*full, LookOfHere(role).EXLevel.value_or(1));
  if (level < 1) co_return;
  const auto told = [rid = role->Role.Rid, level, type = use.type] {
    return OwnRolesManager::Instance().UpdateBFPreviewStateAsync(rid, level, type);
  };
  if (!co_await ExceptionHelper::ManualRetry(told)) co_return;
  if (PlaceOf(role->Role.Rid) == place) use.choose(place, role);
  if (role != shown) co_return;
  ShowFigure();
  Refresh();
}

// A second press takes it back.
void RoleEditor::Arrange(State state) {
  const bool back = shown->ArrangeInfo->State == state, pin = state == State::Pinned;
  SEPlayer::Instance().PlayOneShot("SE_Tap");
  Tracker::Send("v2_character_bf_animation", std::string(back ? "cancel_" : "click_") + (pin ? "pin" : "hide"));
  OwnRolesManager::Instance().Arrange(shown->Role.Rid, back ? State::Default : state);
  if (!back && !pin) ToastManager::Show(I18N::Text("order_hidden_tip"), 3);
  ListRoles(shown->Role.Rid);
  Refresh();
}

void RoleEditor::Trace(const std::string& label) const { Tracker::Send(use.places[size_t(place)].event, label); }

}  // namespace game
