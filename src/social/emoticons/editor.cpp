#include "social/emoticons/editor.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "meta/shop/banners.h"
#include "net/exception_helper.h"
#include "online/personal_buttons.h"
#include "platform/ui/controls.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/rewards.h"
#include "social/emoticons/bubble.h"
#include "social/emoticons/bundle_dialog.h"
#include "social/emoticons/drawer.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using State = EmoticonInfoModel::EmoticonState;
using EmoticonGoods = Goods<EmoticonInfoModel>;

constexpr float kBannerWidth = 1000, kSide = 40;
constexpr double kBannerPause = 4;  // s

void Track(const char* label) { Tracker::Send("v2_battle_mode_sticker_store", label); }

class EmoticonGoodsCell : public View {
 public:
  void Show(const EmoticonGoods& good) {
    Pictures::Show(cover, good.item->Cover);
    owned.SetActive(good.owned);
    offer.SetActive(!good.owned);
    price->Show(PType::Diamond, good.Price(), good.originalPrice);
  }

 private:
  Image cover = ui("cover");
  Object owned = ui("owned"), offer = ui("offer");
  PriceTag* price = Open<PriceTag>(ui("price"));
};

// The chosen emoticon plays above both lists, with what can be done with it.
class EmoticonEditorDialog : public BaseDialog {
 public:
  Task<> Fill() {
    Emoticons::Instance().Fetch();
    co_await Refresh();
  }

 private:
  void Created() override {
    Open<DiamondBar>(ui("diamonds"));
    grid->ShowAll();
    grid->Chosen = [this](const EmoticonInfoModel& emoticon) {
      Track("click_my_sticker");
      if (HintTagHelper::CurrentModel.newEids.Remove(emoticon.EID)) grid->Refresh();
      LookAt(emoticon);
    };
    goods.Cells<EmoticonGoodsCell>(
        4, 232, [this] { return shop_.items.size(); },
        [this](EmoticonGoodsCell& cell, int i) {
          cell.Show(shop_.items[i]);
          Button(cell.object).SetClick([this, good = shop_.items[i]] {
            Track("click_store_sticker");
            LookAt(*good.item, good);
          });
        });
    banners.Rows<BannerCell>(
        kBannerWidth, [this] { return shop_.banners.size(); },
        [this](BannerCell& cell, int i) {
          cell.Show(shop_.banners[i]);
          Button(cell.object).SetTask([this, banner = shop_.banners[i]] { return OpenBundle(banner); });
        });
    banners.Snap(kBannerPause);
    PairTabs(ui("tabs"), ui("pages"));
    pin.OnClick([this] { Pin(); });
    hide.OnClick([this] { Hide(); });
    buy.SetTask([this] { return Buy(); });
    replay.OnClick([this] { bubble->PlaySound(); });
    OnDismissAction([] { Emoticons::Instance().Sync(); });
    Emoticons::Instance().Changed.Subscribe(this, [this] { Follow(); });
    Follow();
  }
  void Follow() {
    if (!shown_.EID.empty()) return ShowChoice(shown_, good_);
    const auto& all = Emoticons::Instance().All;
    if (all.empty()) return;
    bubble->Show(all.front(), {.stays = true, .silent = true, .bare = true, .offered = true});
    ShowChoice(all.front(), {});
  }

  Task<> Refresh() {
    auto shop = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(FetchEmoticonShop);
    if (shop) Take(std::move(*shop));
  }
  Task<> Renew() { Take(co_await FetchEmoticonShop()); }
  void Take(EmoticonShopModel shop) {
    shop_ = std::move(shop);
    std::erase_if(shop_.items, [](const EmoticonGoods& good) { return !good.item; });
    std::ranges::stable_sort(shop_.banners, {}, &ShopBannerModel::IsOwned);
    banners.SetActive(!shop_.banners.empty());
    if (shop_.banners.empty()) goods.SetEdges(kSide, 0, kSide, 0);
    banners.Reload();
    goods.Reload(1 - goods.Position());
    if (!good_) return;
    const auto good = std::ranges::find(shop_.items, shown_.EID, [](const auto& sold) { return sold.item->EID; });
    ShowChoice(shown_, good == shop_.items.end() ? std::nullopt : std::optional(*good));  // it may be sold no more
  }

  void LookAt(const EmoticonInfoModel& emoticon, std::optional<EmoticonGoods> good = {}) {
    if (shown_.EID != emoticon.EID) bubble->Show(emoticon, {.stays = true, .bare = true, .offered = true});
    else bubble->PlaySound();
    ShowChoice(emoticon, std::move(good));
  }
  void ShowChoice(const EmoticonInfoModel& emoticon, std::optional<EmoticonGoods> good) {
    shown_ = emoticon;
    good_ = std::move(good);
    const EmoticonInfoModel* own = Emoticons::Instance().Find(emoticon.EID);
    pin.SetActive(own);
    hide.SetActive(own);
    buy.SetActive(!own && good_ && !good_->owned);
    if (own) pin.SetCaption(I18N::Text(own->State == State::Pinned ? "emoticon_unpin" : "emoticon_pin"));
    if (own) hide.SetCaption(I18N::Text(own->State == State::Hidden ? "emoticon_show" : "emoticon_hide"));
    if (good_) price->Show(PType::Diamond, good_->Price(), good_->originalPrice);
  }

  void Pin() {
    const EmoticonInfoModel* own = Emoticons::Instance().Find(shown_.EID);
    const bool pinned = own && own->State == State::Pinned;
    Track(pinned ? "my_sticker_unpinned" : "my_sticker_pinned");
    if (!pinned && Emoticons::Instance().Pinned() >= Emoticons::kMostPinned)
      return ToastManager::Show(I18N::TextWithArgs("top_num_limit", {std::to_string(Emoticons::kMostPinned)}));
    Emoticons::Instance().File(shown_.EID, pinned ? State::Default : State::Pinned);
  }
  void Hide() {
    const EmoticonInfoModel* own = Emoticons::Instance().Find(shown_.EID);
    const bool hidden = own && own->State == State::Hidden;
    Track(hidden ? "my_sticker_cancel_hide" : "my_sticker_hide");
    Emoticons::Instance().File(shown_.EID, hidden ? State::Default : State::Hidden);
  }

  Task<> Buy() {
    const EmoticonGoods good = *good_;
    const auto bought =
        co_await ShopManager::Instance().Buy({.type = GoodsType::Emoticon,
                                              .look = {.name = I18N::Text("emoticon"), .cover = good.item->Cover},
                                              .eids = {good.item->EID},
                                              .price = good.Price()});
    if (!bought) co_return;
    Track("store_sticker_purchased");
    co_await Celebrate(*bought);
  }
  Task<> OpenBundle(ShopBannerModel banner) {
    if (!banner.IsPurchaseAvailable()) co_return;
    Track("click_banner");
    const auto bought = co_await ShowEmoticonBundle(std::move(banner));
    if (!bought) co_return;
    Track("banner_purchased");
    co_await Celebrate(*bought);
  }
  Task<> Celebrate(Rewards won) {
    co_await ShowRewardsTogether(std::move(won));
    co_await Refresh();
  }

  const Scope unsure = Purse::Doubt.On(0, [this] { Renew(); });

  EmoticonBubble* bubble = Open<EmoticonBubble>(ui("bubble"));
  EmoticonGrid* grid = Open<EmoticonGrid>(ui("grid"));
  PriceTag* price = Open<PriceTag>(ui("price"));
  Button pin = ui("pin"), hide = ui("hide"), buy = ui("buy"), replay = ui("replay");
  List goods = ui("goods"), banners = ui("banners");
  EmoticonShopModel shop_;
  EmoticonInfoModel shown_;
  std::optional<EmoticonGoods> good_;
};

}  // namespace

Task<> ShowEmoticonEditor() {
  Tracker::Send("v2_battle_mode_sticker_store", "enter", {}, PlaceInTraces());
  auto* dialog = DialogManager::GetDialog<EmoticonEditorDialog>();
  dialog->ShowWithOKSE();
  dialog->Fill();
  return dialog->WaitForDismiss();
}

}  // namespace game
