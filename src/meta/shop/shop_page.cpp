// The tab Shop: bundles, singers, lotteries, and at the end where diamonds come from.

#include <algorithm>

#include "meta/shop/banners.h"
#include "meta/shop/character_store.h"
#include "meta/shop/pool_view.h"
#include "meta/tasks/periodic_tasks.h"
#include "platform/tree/tween.h"
#include "shell/places.h"
#include "shell/user_info_manager.h"
#include "shell/widgets/diamond_bar.h"

namespace game {
namespace {

constexpr int kPreview = 3;  // singers of the store
constexpr float kBar = 168;  // above the page

class ShopPage : public NavigationPage {
  void Created() override {
    Open<DiamondBar>(ui("diamonds"));
    UserInfoManager::Instance().bfTicket.Subscribe(this, [this](int count) {
      tickets = std::to_string(count);
      tickets.Parent().SetActive(count > 0);
    });
    allButton.OnClick(ShowCharacterStore);
    tasksButton.OnClick(ShowTasks);
    ShopManager::Instance().Config.Subscribe(this, [this](const auto&) { Refresh(); });
    ShopManager::Instance().Seen.Subscribe(this, [this] {
      Refresh();
      if (ShopManager::Instance().Stale()) ShopManager::Instance().Fetch();
      ShowPopups(*this, {Popup::Home}, -3);  // lanes that came with a purchase
    });
  }

  // An old shop shows while the new one comes.
  Task<bool> Enter(BusEvent jump) override {
    ShopManager& shop = ShopManager::Instance();
    if (!shop.Config.Get()->LotteryZone && !co_await shop.Refresh()) co_return false;
    if (shop.Stale()) shop.Fetch();
    for (int frame = 0; frame < 2; ++frame) co_await NextFrame();  // new panels fill themselves, and get their places
    JumpTo(std::move(jump));
    co_return true;
  }

  void Refresh() {
    const ShopConfigModel& shop = *ShopManager::Instance().Config.Get();
    content.SetActive(shop.LotteryZone.has_value());
    if (!content.Active()) return;
    banners->Refresh();
    banners->object.Parent().SetActive(banners->object.Active());
    ShowStore(shop.bfStore.value_or(BFStoreModel()).roles);
    ShowPools(raffles, *shop.LotteryZone);
    ShowPools(themed, shop.ThemedLotteryZone);
    ShowPools(legacy, shop.VSLegacyZone);
    ShowPools(premium, shop.VSLegacyPremiumZone);
  }

  void ShowStore(const std::vector<Goods<RoleModel>>& goods) {
    store.SetActive(!goods.empty());
    discount->Refresh();
    discount->object.Parent().SetActive(discount->object.Active());
    for (int i = 0; i < kPreview; ++i) {
      if (i == preview.ChildCount()) Open<StoreCell>(preview);
      const Object cell = preview.Child(i);
      cell.SetSize({320, 500});
      cell.SetActive(i < static_cast<int>(goods.size()));
      if (cell.Active()) cell.Get<StoreCell>()->Show(goods[i], "v2_market_bf_store_entrance");
    }
  }

  // The panels stay where they are, whatever they show: one may be in the middle of a draw.
  void ShowPools(Object zone, const std::vector<LotteryModelV2>& pools) {
    std::vector<std::string> shown;
    for (const LotteryModelV2& pool : pools) {
      const bool shows = !PoolKind::Of(pool.Type)->dialog || pool.IsTimed();
      if (shows && std::ranges::find(shown, pool.ID) == shown.end()) shown.push_back(pool.ID);
    }
    zone.SetActive(!shown.empty());
    for (size_t i = 0; i < std::max<size_t>(shown.size(), zone.ChildCount()); ++i) {
      if (i == static_cast<size_t>(zone.ChildCount()))
        MakeLayout(PoolKind::Of(pools.front().Type)->panel, zone).Add<PoolView>();
      const Object panel = zone.Child(static_cast<int>(i));
      panel.Get<PoolView>()->Show(i < shown.size() ? shown[i] : "");
      panel.SetName(i < shown.size() ? shown[i] : "none");
    }
  }

  void JumpTo(BusEvent jump) {
    const std::string &type = jump.QueryParams["type"], &id = jump.QueryParams["id"],
                      &banner = jump.QueryParams["banner_id"];
    const Object panel = id.empty() ? Object() : content.FindBelow(id);
    if (jump.Code == BusEventCode::JumpToDiamondStore) return Glide(diamondEnd);
    if (banners->JumpTo(banner) || banners->JumpTo(id)) return Glide(banners->object);
    if (type == "bf_shop") return Glide(store);
    if (panel) {
      Glide(panel);
      ShowPool(id);
    } else if (type == "lottery") {
      Glide(raffles);
    }
  }
  void Glide(Object to) {
    ScrollPart* scroll = page.part();
    LayOut(content);
    const Vec2 top = content.ToWorld().Inverse() * (to.ToWorld() * Vec2{0, to.LocalRect().Top()});
    KillTweens(scroll);
    scroll->speed = 0;
    TweenTo(
        scroll, [=] { return scroll->Offset(); }, [=](float offset) { scroll->Move(offset); },
        std::clamp(-top.y - kBar, 0.f, scroll->Room()), 0.3, Ease::OutCubic);
  }

  Scroll page = ui("page");
  Object content = page.Content(), store = ui("store"), preview = ui("preview"), diamondEnd = ui("diamondEnd");
  Object raffles = ui("raffles"), themed = ui("themed"), legacy = ui("legacy"), premium = ui("premium");
  Text tickets = ui("tickets");
  Button allButton = ui("allButton"), tasksButton = ui("tasksButton");
  BannerCarousel* banners = Open<BannerCarousel>(ui("banners"));
  DiscountBar* discount = Open<DiscountBar>(ui("discount"));
};
const MainRoomPage kShop{NavigationType::Shop, [](Object parent) { return Open<ShopPage>(parent); }};

}  // namespace
}  // namespace game
