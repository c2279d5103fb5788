/*
 * Lets the player try, buy and wear the effects with which the singer arrives. ShowEntryEffects
 * asks the server for the goods, loads the dialog and waits until it is dismissed. Fill builds the
 * list as it came and Sort makes the shown order from it, while looked_at is an index into the
 * shown one. Wear and Buy change only the local pair of worn effects; the profile hears of it
 * once, on dismissal, and only if the pair differs from the one at the start.
 */
#include "meta/characters/entry_effects.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "meta/characters/cast_cell.h"
#include "meta/characters/figure_stage.h"
#include "meta/shop/shop_manager.h"
#include "models/season.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "online/personal_buttons.h"
#include "platform/ui/list.h"
#include "roles/role_look.h"
#include "roles/team_roles.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/players.h"
#include "stage/entry_effects.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kColumns = 3;
constexpr float kCellHeight = 362;

using Effect = std::optional<EntryEffectModel>;
using Worn = std::array<Effect, 2>;  // one to arrive with, and one on top of it

struct EffectsOnSale {
  std::vector<Goods<EntryEffectModel>> effects;
  std::string description;
  void Json(JsonFields& f) { f("effects", effects)("description", description); }
};

// The defaults suit the entries that are not goods: they are owned and have no price. Only goods
// from the server fill in the last three fields.
struct Offer {
  Effect effect;  // none: he just walks in
  ItemLook look;
  bool on_top = false;
  bool owned = true;
  int price = 0, before = 0;  // before: without the reduction
};

// Gives none an id as well, so it can be compared and searched for like an effect.
std::string IdOf(const Effect& effect) { return effect ? effect->EFID : ""; }
bool Same(const Worn& a, const Worn& b) { return IdOf(a[0]) == IdOf(b[0]) && IdOf(a[1]) == IdOf(b[1]); }

// None if the season, its record or the rank in it is missing.
Ranks OwnRank() {
  const auto& season = AppState::Season;
  const auto rank = season && season->Record ? season->Record->RankInfo : std::nullopt;
  return rank ? rank->GetRank() : Ranks::None;
}

// The limits belong to the upper step: Platinum itself is already Super, and Master is Ultra.
RarityV2Type RarityOf(Ranks rank) {
  if (rank < Ranks::Platinum) return RarityV2Type::Rare;
  return rank < Ranks::Master ? RarityV2Type::Super : RarityV2Type::Ultra;
}

// Copies two effects at most. A profile with one entry leaves the place on top empty, and without
// a user both stay empty.
Worn WornNow() {
  Worn worn;
  if (const UserModel* user = UserProfileManager::Instance().User())
    std::copy_n(user->EntryEffects.begin(), std::min(worn.size(), user->EntryEffects.size()), worn.begin());
  return worn;
}

Task<EffectsOnSale> Ask() {
  // A failed answer becomes an exception here, so callers get either the goods or a throw.
  co_return (co_await NetworkHelper::SimpleGetRequestAsync<EffectsOnSale>("/korvandel/shop/goods/entryeffect"))
      .OrThrow();
}

// Takes copies, because it runs on after the dialog was dismissed. Both places are sent even when
// empty, since the position tells which is which.
Task<> Tell(Worn worn, std::string room) {
  const std::vector<Effect> effects(worn.begin(), worn.end());
  const bool told = co_await ExceptionHelper::ManualRetry(
      [=] { return UserProfileManager::Instance().UpdateEntryEffectAsync(effects, room); });
  // The user is fetched after the wait, and his local profile changes only if the server was told.
  if (UserModel* user = UserProfileManager::Instance().User(); told && user) user->EntryEffects = effects;
}

void Trace(const char* label) { Tracker::Send("v2_battle_mode_entry_effect", label); }

class EntryEffectCell : public View {
 public:
  void Show(const Offer& offer, bool looked_at, bool worn) {
    card->Show(offer.look, {.looked_at = looked_at, .place = worn ? 0 : -1});
    priceTag.SetActive(!offer.owned);
    if (!offer.owned) price->Show(PType::Diamond, offer.price, offer.before);
  }

 private:
  CastCell* card = Open<CastCell>(ui("card"));
  Object priceTag = ui("priceTag");
  PriceTag* price = Open<PriceTag>(ui("price"));
};

class EntryEffectsDialog : public BaseDialog {
 public:
  EntryEffectsDialog() {
    Open<DiamondBar>(ui("diamonds"));
    doneButton.OnClick([this] { DismissWithOKSE(); });
    wearButton.OnClick([this] { Wear(); });
    buyButton.SetTask([this] { return Buy(); });
    sortButton.OnClick([this] {
      Trace("click_change_sort");
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      by_rarity = !by_rarity;
      Sort();
    });
    grid.Cells<EntryEffectCell>(
        kColumns, kCellHeight, [this] { return offers.size(); },
        [this](EntryEffectCell& cell, int i) {
          const Offer& offer = offers[size_t(i)];
          cell.Show(offer, i == looked_at, IsWorn(offer));
          Button(cell.object).SetClick([=, this] {
            if (offer.effect) Trace("click_select_effect");
            SEPlayer::Instance().PlayOneShot("SE_Tap");
            LookAt(i);
          });
        });
  }

  // The worn pair has to be read first: Fill draws cells that compare with it, and the dismiss
  // action keeps a copy of it. LookAt needs the offers that Fill makes.
  void Load(const EffectsOnSale& on_sale, const std::string& room) {
    worn = WornNow();
    stage->Show(TeamRoles::Instance().Now()[0], AniTypes::BF);
    detailButton.SetActive(!on_sale.description.empty());
    detailButton.SetClick([text = on_sale.description] {
      Trace("show_introduction");
      DialogTool::CreateAlertDialog({.title = I18N::Text("entry_title"), .message = text})->ShowWithOKSE();
    });
    Fill(on_sale);
    LookAt(PlaceOf(IdOf(worn[0])));
    OnDismissAction([this, room, before = worn] {
      // An effect taken off and put on again leaves the pair equal, and nothing is sent.
      if (!Same(worn, before)) Tell(worn, room);
    });
  }

 private:
  // Fetches the goods again while the dialog is open. Sort finds the entry looked at by its id, so
  // the selection survives even if the list has changed.
  Task<> Renew() {
    Fill(co_await Ask());
    Refresh();
  }

  void Fill(const EffectsOnSale& on_sale) {
    const Ranks rank = OwnRank();
    const EntryEffectModel top{.EFID = EntryEffectModel::VIP_EFID}, own{.EFID = EntryEffectModel::RANK_EFID};
    // The order is fixed: index 0 is the effect on top and index 1 is none, which PlaceOf relies
    // on when it finds nothing. The rank's effect at index 2 is sorted along with the goods.
    listed = {{.effect = top, .look = {.name = I18N::Text("entry_top"), .drawing = "DrawnStars"}, .on_top = true},
              {.look = {.name = I18N::Text("entry_none"), .drawing = "DrawnNothing"}},
              {.effect = own,
               .look = {.name = I18N::Text("entry_rank"), .drawing = LightOf(rank), .rarity = RarityOf(rank)}}};
    for (const Goods<EntryEffectModel>& good : on_sale.effects)
      if (good.item)
        listed.push_back({.effect = good.item,
                          .look = LookOf(*good.item),
                          .owned = good.owned,
                          .price = good.Price(),
                          .before = good.originalPrice});
    Sort();
  }

  // The first two stay where they are.
  void Sort() {
    // The id is kept rather than the index, which means another entry after sorting. On the first
    // call there are no offers yet, and the selection falls to none at index 1.
    const std::string seen = offers.empty() ? "" : IdOf(offers[size_t(looked_at)].effect);
    offers = listed;
    // Higher rarities come first and equal ones keep the order in which they came: rarities 1, 2,
    // 1 become 2, 1, 1 with the two ones in their old order. Without this step the list as it came
    // is shown.
    if (by_rarity)
      std::stable_sort(offers.begin() + 2, offers.end(),
                       [](const Offer& a, const Offer& b) { return a.look.rarity > b.look.rarity; });
    looked_at = PlaceOf(seen);
    sortButton.SetCaption(I18N::Text(by_rarity ? "order_by_rarity" : "order_by_default"));
    grid.Reload(1 - grid.Position());
  }

  int PlaceOf(const std::string& id) const {  // of one that is no longer there: that of none
    const auto found = std::ranges::find(offers, id, [](const Offer& offer) { return IdOf(offer.effect); });
    return found == offers.end() ? 1 : int(found - offers.begin());
  }
  // The flag serves as the index: false is the effect to arrive with, true the one on top. The
  // entry for none therefore counts as worn while the first is empty.
  bool IsWorn(const Offer& offer) const { return IdOf(worn[offer.on_top]) == IdOf(offer.effect); }
  Offer& LookedAt() { return offers[size_t(looked_at)]; }

  void LookAt(int offer) {
    looked_at = offer;
    Refresh();
    // The running arrival is cancelled before the next one starts, so two never move the same
    // figure. Pressing the same card again plays it anew.
    playing.Cancel();
    playing = Play(LookedAt().effect);
  }

  void Refresh() {
    const Offer& offer = LookedAt();
    const bool is_worn = IsWorn(offer);
    name = offer.look.name;
    // One of the three shows at a time: inUse, the wear button or the buy button. The effect on
    // top keeps its wear button while worn, because there the button takes it off.
    inUse.SetActive(offer.owned && is_worn && !offer.on_top);
    wearButton.SetActive(offer.owned && (!is_worn || offer.on_top));
    const char* add = is_worn ? TextKey("entry_take_off") : TextKey("entry_add");
    wearButton.SetCaption(I18N::Text(offer.on_top ? add : "cast_choose"));
    buyButton.SetActive(!offer.owned);
    if (!offer.owned) price->Show(PType::Diamond, offer.price, offer.before);
    grid.Refresh();
  }

  Task<> Play(Effect effect) {
    co_await NextFrame();  // the one before has ended
    // Other sounds are muted as long as this local lives, thus until the arrival ends or is
    // cancelled.
    const Scope silence = SoundManager::Instance().AcquireMuteSection();
    const StageEffectPtr loaded = co_await LoadEntryEffect(effect, OwnRank());
    co_await Arrive(stage->figure, {loaded}, false);
  }

  void Wear() {
    Trace("click_equip_effect");
    SEPlayer::Instance().PlayOneShot("SE_Select");
    const Offer& offer = LookedAt();
    // Wearing a worn effect empties its place. The button allows that only for the one on top; an
    // arrival effect is taken off by choosing none.
    worn[offer.on_top] = IsWorn(offer) ? std::nullopt : offer.effect;
    Refresh();
  }

  Task<> Buy() {
    Trace("click_purchase_effect");
    // A copy, because the lists can be sorted or fetched anew while the purchase runs. The effect
    // is there for sure: the entry for none is owned and shows no buy button.
    const Offer offer = LookedAt();
    const std::string id = offer.effect->EFID;
    const auto bought = co_await ShopManager::Instance().Buy(
        {.type = GoodsType::EntryEffect, .id = id, .look = offer.look, .efids = {id}, .price = offer.price});
    if (!bought) co_return;
    Trace("puchase_effect_success");
    // Both lists need the mark. In offers alone it would be lost with the next Sort, which copies
    // listed over it.
    for (auto* list : {&listed, &offers})
      for (Offer& other : *list)
        if (IdOf(other.effect) == id) other.owned = true;
    // A bought effect is worn at once, in the first place, as goods are never on top. It is looked
    // up by id, since its index may have changed meanwhile.
    worn[0] = offer.effect;
    LookAt(PlaceOf(id));
  }

  Worn worn;
  std::vector<Offer> listed, offers;  // as they came, as they show
  int looked_at = 0;
  bool by_rarity = false;
  Task<> playing;
  const Scope unsure = Purse::Doubt.On(0, [this] { Renew(); });

  FigureStage* stage = Object(ui("stage")).Add<FigureStage>();
  Text name = ui("name");
  Object inUse = ui("inUse");
  Button wearButton = ui("wearButton"), buyButton = ui("buyButton"), sortButton = ui("sortButton"),
         detailButton = ui("detailButton");
  PriceTag* price = Open<PriceTag>(ui("price"));
  List grid = ui("grid");
};

}  // namespace

Task<> ShowEntryEffects(std::string room) {
  Trace("enter");
  const auto on_sale = co_await ExceptionHelper::ManualRetry(Ask);
  // Without an answer no dialog opens, and the task ends here.
  if (!on_sale) co_return;
  auto* dialog = DialogManager::GetDialog<EntryEffectsDialog>();
  dialog->Load(*on_sale, room);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
}
const PersonalButton kButton(2, "ArrivalButton", ShowEntryEffects);

}  // namespace game
