#include "social/emoticons/bundle_dialog.h"

#include "foundation/dialog.h"
#include "meta/shop/shop_manager.h"
#include "shell/widgets/items.h"
#include "social/emoticons/bubble.h"
#include "social/emoticons/drawer.h"

namespace game {
namespace {

constexpr int kMostInRow = 4;

class EmoticonBundleDialog : public BaseDialog {
 public:
  const std::shared_ptr<std::optional<Rewards>> bought = std::make_shared<std::optional<Rewards>>();

  void Fill(const ShopBannerModel& bundle) {
    SetTitle(bundle.title);
    emoticons_ = bundle.emoticons;
    price->Show(PType::Diamond, bundle.Price(), bundle.OriginalPrice());
    buy.SetTask([this, bundle] { return Buy(bundle); });
    Object row;
    for (const auto& good : bundle.emoticons) {
      if (!good.item) continue;
      if (!row || row.ChildCount() == kMostInRow) row = MakeLayout("EmoticonBundleRow", rows);
      auto* cell = Open<EmoticonCell>(row);
      cell->object.SetSize({196, 196});
      cell->Show(*good.item, false);
      Button(cell->object).OnClick([this, emoticon = *good.item] {
        bubble->Show(emoticon, {.stays = true, .bare = true, .offered = true});
      });
      if (row.ChildCount() == 1 && rows.ChildCount() == 1)
        bubble->Show(*good.item, {.stays = true, .silent = true, .bare = true, .offered = true});
    }
  }

 private:
  Task<> Buy(ShopBannerModel bundle) {
    Purchase wanted{.type = GoodsType::EmoticonBanner,
                    .id = bundle.id,
                    .look = {.name = bundle.title, .cover = bundle.background},
                    .price = bundle.Price()};
    if (bundle.kind != ShopBannerModel::Kind::OnlyRole)
      for (const auto& good : bundle.emoticons)
        if (good.item) wanted.eids.push_back(good.item->EID);
    *bought = co_await ShopManager::Instance().Buy(std::move(wanted));
    if (*bought) Dismiss();
  }
  Task<> CloseIfOwned() {  // an order that was given up may have gone through
    co_await Emoticons::Instance().Fetch();
    const auto owned = [](const auto& good) { return !good.item || Emoticons::Instance().Find(good.item->EID); };
    if (std::ranges::all_of(emoticons_, owned)) Dismiss();
  }

  Object rows = ui("rows");
  EmoticonBubble* bubble = Open<EmoticonBubble>(ui("bubble"));
  PriceTag* price = Open<PriceTag>(ui("price"));
  Button buy = ui("buy");
  std::vector<Goods<EmoticonInfoModel>> emoticons_;
  const Scope unsure_ = Purse::Doubt.On(0, [this] { CloseIfOwned(); });
};

}  // namespace

Task<std::optional<Rewards>> ShowEmoticonBundle(ShopBannerModel bundle) {
  auto* dialog = DialogManager::GetDialog<EmoticonBundleDialog>();
  const auto bought = dialog->bought;
  dialog->Fill(bundle);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return *bought;
}

}  // namespace game
