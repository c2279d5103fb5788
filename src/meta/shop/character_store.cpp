#include "meta/shop/character_store.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "platform/ui/list.h"
#include "roles/role_look.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

const BFStoreModel& Store() {
  static const BFStoreModel none;
  const auto& store = ShopManager::Instance().Config.Get()->bfStore;
  return store ? *store : none;
}

Task<> BuyRole(Goods<RoleModel> good, const char* place) {
  Tracker::Send(place, "click_purchase");
  const DiscountModel* discount = ShopManager::Instance().Discount();
  const auto bought = co_await ShopManager::Instance().Buy({
      .type = GoodsType::BF,
      .id = good.item->Rid,
      .look = LookOf(*good.item),
      .rids = {good.item->Rid},
      .price = discount ? discount->PriceOf(good.originalPrice) : good.originalPrice,
      .off = discount ? std::optional(discount->off) : std::nullopt,
  });
  if (!bought) co_return;
  Tracker::Send(place, "purchase_success");
  co_await ShowRewards(*bought);
  ShopManager::Instance().Seen();
}

Task<> AskForDiscount() {
  Tracker::Send("v2_market_bf_store", "click_get_discount");
  if (co_await ShopManager::Instance().AskForDiscount()) ShopManager::Instance().Seen();
}

class CharacterStoreDialog : public BaseDialog {
  void Created() override {
    Tracker::Send("v2_market_bf_store_detail", "enter");
    Open<DiamondBar>(ui("diamonds"));
    singers.Cells<StoreCell>(
        3, 500, [] { return Store().roles.size(); },
        [](StoreCell& cell, int i) { cell.Show(Store().roles[i], "v2_market_bf_store_detail"); });
    Refresh();
    ShopManager::Instance().Seen.Subscribe(this, [this] { Refresh(); });
    ShopManager::Instance().Config.Subscribe(this, [this](const auto&) { Refresh(); });
  }
  void Refresh() {
    discount->Refresh();
    singers.SetEdges(40, 140, 40, discount->object.Active() ? 312 : 168);
    singers.Reload(1 - singers.Position());
  }

  DiscountBar* discount = Open<DiscountBar>(ui("discount"));
  List singers = ui("singers");
};

}  // namespace

void DiscountBar::Created() {
  getButton.SetTask(AskForDiscount);
  Refresh();
}

void DiscountBar::Refresh() {
  const auto& discount = Store().discount;
  const int64_t now = AppState::ServerTime();
  const bool sells = !std::ranges::all_of(Store().roles, &Goods<RoleModel>::owned);
  const bool can_ask = sells && !Store().discountDisable && (!discount || discount->CanRefresh(now));
  const bool runs = sells && !can_ask && ShopManager::Instance().Discount();
  getButton.SetActive(can_ask);
  running.SetActive(runs);
  object.SetActive(can_ask || runs);
  if (!runs) return;
  info = I18N::TextWithArgs("discount_left", {std::to_string(discount->off), std::to_string(discount->available)});
  left.Until(discount->expiration, TextKey("ends_in"), "", [] { ShopManager::Instance().Seen(); });
}

void StoreCell::Show(const Goods<RoleModel>& good, const char* place) {
  object.SetActive(good.item.has_value());
  if (!good.item) return;
  slot->Show(LookOf(*good.item));
  slot->ShowState(good.owned ? "owned" : "");
  const DiscountModel* discount = good.owned ? nullptr : ShopManager::Instance().Discount();
  off.SetActive(discount);
  price->object.Parent().Parent().SetActive(!good.owned);
  if (discount) offText = "-" + std::to_string(discount->off) + "%";
  price->Show(PType::Diamond, discount ? discount->PriceOf(good.originalPrice) : good.originalPrice,
              good.originalPrice);
  const Button button(object);
  button.SetEnabled(!good.owned);
  button.SetTask([=] { return BuyRole(good, place); });
}

void ShowCharacterStore() { DialogManager::GetDialog<CharacterStoreDialog>()->ShowWithOKSE(); }

}  // namespace game
