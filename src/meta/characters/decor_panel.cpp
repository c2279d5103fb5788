/*
 * Lists what can stand at one place around a singer and lets the player try it and wear it. Open
 * sets place and wearer, picks the kind to list and fills the list through ThingsFor; StateOf then
 * decides how each card looks and whether it can be pressed. A press goes to LookAt, which only
 * tries the thing in the Wardrobe, and Wear makes the choice last through the wearer's callback.
 * Both send Tried, and Close ends the trying. The place doubles as the open state: None means
 * closed.
 */
#include "meta/characters/decor_panel.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "roles/role_look.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kColumns = 3;
constexpr float kCellHeight = 362;

// Whatever is not a partner is read as a decoration, so StateOf handles the empty entry before it
// asks here.
bool Fits(const RoleDecorModel& thing, DecorLocation place) {
  return thing.Type == RoleDecorType::GF ? thing.Role->HasLocation(place) : thing.Decor->HasLocation(place);
}

ItemLook LookOf(const RoleDecorModel& thing) {
  return thing.Type == RoleDecorType::GF ? LookOf(*thing.Role) : LookOf(*thing.Decor);
}

bool IsNew(const RoleDecorModel& thing) {
  const std::string id = thing.UniqueID();
  return thing.Type == RoleDecorType::GF ? HintTagHelper::IsRoleNew(RoleType::Gf, id)
                                         : HintTagHelper::CurrentModel.newDids.Has(id);
}

void NoLongerNew(const RoleDecorModel& thing) {
  if (thing.Type == RoleDecorType::GF) HintTagHelper::RemoveNewRole(RoleType::Gf, thing.UniqueID());
  else HintTagHelper::CurrentModel.newDids.Remove(thing.UniqueID());
}

// A place that is missing from the map gives a shared empty thing. Otherwise the result points
// into the map, so callers copy what they need at once.
const RoleDecorModel& At(const Wardrobe::Things& things, DecorLocation place) {
  static const RoleDecorModel kNothing;
  const auto found = things.find(place);
  return found == things.end() ? kNothing : found->second;
}

}  // namespace

std::vector<RoleDecorModel> ThingsFor(DecorLocation place, RoleDecorType type) {
  const OwnRolesManager& own = OwnRolesManager::Instance();
  std::vector<RoleDecorModel> things;
  if (type == RoleDecorType::Decor) {
    for (const DecorInfoModel& entry : own.GetOwnDecors(place))
      if (entry.Decor.BelongingType == DecorBelongingType::BF && entry.Decor.Did != OwnRolesManager::NO_ORNAMENTS)
        things.push_back({.Type = type, .Decor = entry.Decor});
  } else {
    // Unlike the decorations, partners are listed even if they do not fit the place; they come
    // last and their cards are dimmed.
    for (const OwnRole& entry : own.GetAniListByType(AniTypes::Gf))
      if (entry->Role.AsDecorInfo) things.push_back({.Type = type, .Role = std::make_shared<RoleModel>(entry->Role)});
    // The order is reversed before the partition, which keeps it within both groups. If A and C
    // fit and B does not, A B C becomes C B A and then C A B.
    if (OwnRolesHelper::SortUseDecor == 1) std::ranges::reverse(things);
    std::ranges::stable_partition(things, [&](const RoleDecorModel& thing) { return Fits(thing, place); });
  }
  // Goes in after the sorting, so the empty entry is first in either order.
  things.insert(things.begin(), RoleDecorModel());
  return things;
}

// The order of the tests matters. The empty entry has no role or decoration to ask, so it comes
// first and counts as worn while nothing stands at the place. A thing that does not fit is Unfit
// even if it is worn elsewhere. After that, another singer counts before another place.
DecorState StateOf(const RoleDecorModel& thing, DecorLocation place, int singer) {
  const Wardrobe& wardrobe = Wardrobe::Instance();
  if (!thing.IsValidRoleDecorType()) return wardrobe.Worn(singer).contains(place) ? DecorState::Free : DecorState::Worn;
  if (!Fits(thing, place)) return DecorState::Unfit;
  const auto worn = wardrobe.WhereWorn(singer, thing.UniqueID());
  if (!worn) return DecorState::Free;
  if (worn->singer != singer) return DecorState::OtherSinger;
  return worn->location == place ? DecorState::Worn : DecorState::OtherPlace;
}

DecorPanel::DecorPanel() {
  object.SetActive(false);
  wearButton.SetTask([this] { return Wear(); });
  backButton.OnClick([this] {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    Close();
  });
  orderButton.OnClick([this] {
    Trace("change_accessories_sort");
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    // Switches between 0 and 1; whatever is not 0 becomes 0.
    OwnRolesHelper::SortUseDecor = OwnRolesHelper::SortUseDecor == 0;
    ListThings(type);
  });
  const auto list_type = [this](RoleDecorType wanted) {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    ListThings(wanted);
  };
  decorsButton.OnClick([=] { list_type(RoleDecorType::Decor); });
  partnersButton.OnClick([=] { list_type(RoleDecorType::GF); });
  list.Cells<CastCell>(
      kColumns, kCellHeight, [this] { return things.size(); },
      [this](CastCell& cell, int i) { Fill(cell, things[size_t(i)]); });
}

void DecorPanel::Open(DecorLocation new_place, DecorWearer new_wearer) {
  wearer = std::move(new_wearer);
  Trace("bf_open_accessories");
  SEPlayer::Instance().PlayOneShot("SE_Tap");
  // The new place is stored in any case, but the panel is set up again only if it differs from the
  // old one. A second call for the same place just changes the wearer.
  if (std::exchange(place, new_place) == new_place) return;
  object.SetActive(true);

  const auto places = wearer.role.RoleLocationDecorInfoDict.value_or(RoleModel::DecorDict());
  const auto accepts = [&](RoleDecorType kind) {
    return places.contains(place) && places.at(place).IsSupportDecor(kind);
  };
  // Partners are offered only to a team's singer, and the two tab buttons show only if the place
  // takes both kinds. A place for partners alone opens with partners; one for both opens with
  // decorations, unless a partner is being tried there.
  const bool team = wearer.singer != Wardrobe::kOwn, partners = team && accepts(RoleDecorType::GF);
  const bool both = partners && accepts(RoleDecorType::Decor);
  decorsButton.SetActive(both);
  partnersButton.SetActive(both);
  // Has to be set before ListThings, which scrolls to this thing.
  lookedAt = At(Wardrobe::Instance().Tried(wearer.singer), place);
  const bool partner_there = lookedAt.Type == RoleDecorType::GF;
  ListThings(partners && (partner_there || !both) ? RoleDecorType::GF : RoleDecorType::Decor);
}

void DecorPanel::Close() {
  // A second Close does nothing, so Closed is sent once for each opening. The place is None before
  // that signal goes out, and listeners that ask Location get the closed state.
  if (std::exchange(place, DecorLocation::None) == DecorLocation::None) return;
  object.SetActive(false);
  Wardrobe::Instance().StopTrying();
  Closed();
}

void DecorPanel::ListThings(RoleDecorType new_type) {
  type = new_type;
  things = ThingsFor(place, type);
  decorsButton.SetGraphicColor(StyleColor(type == RoleDecorType::Decor ? "accent" : "pressed"));
  partnersButton.SetGraphicColor(StyleColor(type == RoleDecorType::GF ? "accent" : "pressed"));
  orderButton.SetCaption(I18N::Text(OwnRolesHelper::SortUseDecor == 1 ? "order_by_time" : "order_by_default"));
  const auto seen = std::ranges::find(things, lookedAt.UniqueID(), &RoleDecorModel::UniqueID);
  list.Reload();
  // Turns the index into a row: index 7 in three columns is row 2. If the thing is not in this
  // list, as after a change of kind, no jump is made.
  if (seen != things.end()) list.JumpTo(int(seen - things.begin()) / kColumns, 0, 0.15f);
  Refresh();
}

// The empty place says so when something of the other kind stands there.
ItemLook DecorPanel::LookOfThing(const RoleDecorModel& thing) const {
  if (thing.IsValidRoleDecorType()) return LookOf(thing);
  const RoleDecorType there = At(Wardrobe::Instance().Worn(wearer.singer), place).Type;
  const bool partners = type == RoleDecorType::GF;
  const char* const free = partners ? TextKey("vs_no_gf") : TextKey("vs_room_decor_no_select");
  const char* const taken = partners ? TextKey("normal_decor_using") : TextKey("gf_decor_using");
  const bool is_taken = there == (partners ? RoleDecorType::Decor : RoleDecorType::GF);
  return {.name = I18N::Text(is_taken ? taken : free), .drawing = "DrawnNothing"};
}

void DecorPanel::Fill(CastCell& cell, const RoleDecorModel& thing) {
  const DecorState state = StateOf(thing, place, wearer.singer);
  // In a team the card shows the wearer's number: singer 1 gives 2. For the own singer the product
  // is 0, a check without a number, and the empty entry gets the same while it counts as worn.
  const auto worn = Wardrobe::Instance().WhereWorn(wearer.singer, thing.UniqueID());
  // A thing that another singer wears can still be pressed; Wear asks before it is taken from him.
  const bool usable = state != DecorState::Unfit && state != DecorState::OtherPlace;
  const bool team = wearer.singer != Wardrobe::kOwn;
  cell.Show(LookOfThing(thing), {.looked_at = thing.UniqueID() == lookedAt.UniqueID(),
                                 .is_new = IsNew(thing),
                                 .dim = !usable,
                                 .place = worn                        ? team * (worn->singer + 1)
                                          : state == DecorState::Worn ? 0
                                                                      : -1});
  Button button(cell.object);
  button.SetClickable(usable);
  // The handler keeps its own copy of the thing, because ListThings replaces the vector.
  button.SetClick([=, this] { LookAt(thing); });
}

void DecorPanel::LookAt(const RoleDecorModel& thing) {
  NoLongerNew(thing);
  Trace(type == RoleDecorType::GF ? "accessories_click_view_gf" : "click_view_accessories");
  SEPlayer::Instance().PlayOneShot("SE_Tap");
  lookedAt = thing;
  Wardrobe::Instance().Try(wearer.singer, place, thing);
  Tried();
  Refresh();
}

void DecorPanel::Refresh() {
  // A singer who is not chosen yet keeps the button even for a thing he has on, as pressing it
  // chooses him, too.
  const bool wears = wearer.chosen && StateOf(lookedAt, place, wearer.singer) == DecorState::Worn;
  name = LookOfThing(lookedAt).name;
  worn.SetActive(wears);
  wearButton.SetActive(!wears);
  list.Refresh();
}

Task<> DecorPanel::Wear() {
  Trace(type == RoleDecorType::GF ? "accessories_click_choose_gf" : "click_choose_accessories");
  const bool taken = StateOf(lookedAt, place, wearer.singer) == DecorState::OtherSinger;
  const char* const question = wearer.replaces ? TextKey("vs_replace_decor_and_role") : TextKey("vs_replace_decor");
  // One question covers both cases, and a no leaves everything as it was.
  if ((taken || wearer.replaces) && !co_await DialogTool::Ask({.message = I18N::Text(question)})) co_return;
  SEPlayer::Instance().PlayOneShot("SE_Select");
  co_await wearer.wear(place, lookedAt);
  // Reached only once wear has finished. From now on he has his place, so the next thing is worn
  // without the question about replacing somebody.
  wearer.chosen = true;
  wearer.replaces = false;
  Tried();
  Refresh();
}

void DecorPanel::Trace(const std::string& label) const { Tracker::Send(wearer.event, label); }

}  // namespace game
