// What the shop tells at home: bundles and lotteries that the player hasn't seen yet, one at a time.

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/utilities.h"
#include "meta/shop/banners.h"
#include "meta/shop/pool_view.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"
#include "shell/places.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using PopUpType = LotteryModelV2::PopUpType;
constexpr int64_t kHalfADay = 12 * 60 * 60 * 1000;  // ms
constexpr int kPlays = 11;

// Leads into the shop, unless the player closes it.
class OfferDialog : public BaseDialog {
 public:
  bool accepted = false;

 protected:
  void Created() override {
    doneButton.SetCaption(I18N::Text("pool_open"));
    doneButton.SetClick([this] {
      accepted = true;
      DismissWithOKSE();
    });
  }
};

// A lottery or a bundle, as the shop's page shows it.
class ShopOfferDialog : public OfferDialog {
 public:
  void Load(const LotteryModelV2& pool) {
    const Object band = MakeLayout(PoolKind::Of(pool.Type)->panel, ui("stage"));
    band.Add<PoolView>()->Show(pool.ID);
    band.FindBelow("openButton").SetActive(false);
  }
  void Load(const ShopBannerModel& bundle) {
    auto* cell = Open<BannerCell>(ui("bundle"));
    cell->Show(bundle);
    cell->object.SetTakesTouches(false);
  }
};

class NewSingerDialog : public OfferDialog {
 public:
  void Load(const ProbabilitiesModel& prize) {
    ItemLook look = LookOf(prize.Rewards.front());
    if (prize.Cover) look.cover = prize.Cover;
    SetTitle(prize.Title.empty() ? look.name : prize.Title);
    const bool owned = OwnRolesManager::Instance().GetCustomBFModel(prize.Rewards.front().Role->Rid) != nullptr;
    SetMessage(I18N::Text(owned ? TextKey("ex_title") : TextKey("offer_singer")));
    look.name = "";
    Open<ItemSlot>(ui("singer"))->Show(look);
    RotateTo(ui("rays"), 360, 60, Ease::Linear).Repeat().Unscaled();
    Trace("show");
    OnDismissAction([this] { Trace(accepted ? "click_to_page" : "close"); });
  }

 private:
  static void Trace(const char* what) { Tracker::Send("v2_character_bf_promote_window", what); }
};

struct Offer {
  std::string id;
  std::function<OfferDialog*()> open;
  TagList* seen = nullptr;  // where it is noted
};

template <class Dialog>
OfferDialog* Make(const auto& offer) {
  auto* dialog = DialogManager::GetDialog<Dialog>();
  dialog->ShowWithOKSE();  // before its pool: hidden views don't begin
  dialog->Load(offer);
  return dialog;
}

bool MayShow(int64_t pause = 0) {  // since the last one
  return ShopManager::Instance().Config.Get()->LotteryZone &&
         BaseUtilities::GetTimeStamp() - HintTagHelper::CurrentModel.latestShowPanelTs >= pause;
}

std::optional<Offer> NewBundle() {
  TagList& seen = HintTagHelper::CurrentModel.shownBannerPools;
  if (!MayShow()) return std::nullopt;
  for (const ShopBannerModel& banner : ShopManager::Instance().Config.Get()->banners)
    if (banner.CurrentVersionSupported() && !banner.IsOwned() && !seen.Has(banner.id))
      return Offer{banner.id, [banner] { return Make<ShopOfferDialog>(banner); }, &seen};
  return std::nullopt;
}

std::optional<Offer> NewSinger() {
  TagList& seen = HintTagHelper::CurrentModel.shownLotteryPools;
  if (!MayShow()) return std::nullopt;
  for (const LotteryModelV2& pool : *ShopManager::Instance().Config.Get()->LotteryZone) {
    if (pool.PopType != PopUpType::SBF || seen.Has(pool.ID)) continue;
    for (const ProbabilitiesModel& prize : pool.Probabilities)
      if (!prize.Rewards.empty() && prize.Rewards.front().Role)
        return Offer{pool.ID, [prize] { return Make<NewSingerDialog>(prize); }, &seen};
  }
  return std::nullopt;
}

template <ShopConfigModel::Pools ShopConfigModel::* zone, PopUpType type>
std::optional<Offer> Timed() {
  if (!MayShow(2 * kHalfADay)) return std::nullopt;
  TagList* seen = type == PopUpType::ThemedLottery ? &HintTagHelper::CurrentModel.shownThemedLotteryPools : nullptr;
  for (const LotteryModelV2& pool : (*ShopManager::Instance().Config.Get()).*zone) {
    const bool over = pool.IsExpired(AppState::ServerTime()) || (pool.Rotate && pool.Rotate->HasObtainedAll());
    if (pool.PopType == type && pool.IsTimed() && !over)
      return Offer{pool.ID, [pool] { return Make<ShopOfferDialog>(pool); }, seen};
  }
  return std::nullopt;
}

Task<bool> Show(std::optional<Offer> offer) {
  if (!offer) co_return true;
  OfferDialog* dialog = offer->open();
  if (offer->seen) offer->seen->Add(offer->id);
  HintTagHelper::CurrentModel.latestShowPanelTs = BaseUtilities::GetTimeStamp();
  const auto accepted = std::make_shared<bool>(false);
  dialog->OnDismissAction([=] { *accepted = dialog->accepted; });
  co_await dialog->WaitForDismiss();
  if (*accepted) Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToShop, .QueryParams = {{"id", offer->id}}});
  co_return !*accepted;
}

template <std::optional<Offer> (*find)()>
Popup::Entry Telling(int plays, int64_t age) {
  return {.due = [] { return find().has_value(); },
          .show = [] { return Show(find()); },
          .once = true,
          .plays = plays,
          .age = age,
          .after_songs = false};
}
const Popup kOffers[] = {
    {Popup::Home, 1, Telling<Timed<&ShopConfigModel::ThemedLotteryZone, PopUpType::ThemedLottery>>(0, kHalfADay)},
    {Popup::Home, 2, Telling<NewBundle>(kPlays, kHalfADay)},
    {Popup::Home, 3, Telling<Timed<&ShopConfigModel::VSLegacyZone, PopUpType::VSLegacy>>(0, kHalfADay)},
    {Popup::Home, 4, Telling<Timed<&ShopConfigModel::VSLegacyPremiumZone, PopUpType::VSLegacyPremium>>(0, kHalfADay)},
    {Popup::Home, 5, Telling<NewSinger>(1, 0)},
};

}  // namespace
}  // namespace game
