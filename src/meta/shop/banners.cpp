#include "meta/shop/banners.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "platform/draw/screen.h"
#include "shell/widgets/rewards.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kWidth = 1000;
constexpr double kPause = 4;  // s

struct Thing {
  RewardModel reward;
  bool owned = false;
};
std::vector<Thing> ThingsIn(const ShopBannerModel& banner) {
  std::vector<Thing> things;
  for (const auto& good : banner.roles)
    if (good.item) things.push_back({{.Type = RewardType::Role, .Role = good.item}, good.owned});
  for (const auto& good : banner.decors)
    if (good.item) things.push_back({{.Type = RewardType::Decor, .Decor = good.item}, good.owned});
  for (const auto& good : banner.emoticons)
    if (good.item) things.push_back({{.Type = RewardType::Emoticon, .Emoticon = good.item}, good.owned});
  return things;
}

Purchase PurchaseOf(const ShopBannerModel& banner) {
  Purchase all{.type = GoodsType::Banner,
               .id = banner.id,
               .look = {.name = banner.title, .cover = banner.background},
               .price = banner.Price()};
  for (const auto& [thing, owned] : ThingsIn(banner)) {
    if (thing.Role) all.rids.push_back(thing.Role->Rid);
    if (banner.kind == ShopBannerModel::Kind::OnlyRole) continue;
    if (thing.Decor) all.dids.push_back(thing.Decor->Did);
    if (thing.Emoticon) all.eids.push_back(thing.Emoticon->EID);
  }
  return all;
}

Task<> Open(ShopBannerModel banner) {
  Tracker::Send("v2_market_banner_bundle", "click_purchase");
  if (!banner.IsPurchaseAvailable()) {
    if (!banner.roles.empty()) ShowRolesOf(banner.roles);
    co_return;
  }
  const auto bought = co_await ShopManager::Instance().Buy(PurchaseOf(banner));
  if (!bought) co_return;
  Tracker::Send("v2_market_banner_bundle", "purchase_success");
  co_await ShowRewards(*bought);
  ShopManager::Instance().Seen();
}

}  // namespace

void BannerCell::Show(const ShopBannerModel& banner) {
  title = banner.title;
  Pictures::Load(cover, banner.background);
  left.SetActive(banner.expiration >= 0);
  if (left.Active())
    left.Until(banner.expiration, TextKey("ends_in"), TextKey("draw_over"), [] { ShopManager::Instance().Renew(); });

  const std::vector<Thing> inside = ThingsIn(banner);
  for (int i = 0; i < things.ChildCount(); ++i) {
    const Object place = things.Child(i);
    place.SetActive(i < static_cast<int>(inside.size()));
    if (!place.Active()) continue;
    ItemLook look = LookOf(inside[i].reward);
    look.name = "";
    const auto slots = place.AllBelow<ItemSlot>();
    ItemSlot* slot = slots.empty() ? platform::Open<ItemSlot>(place) : slots.front();
    slot->Show(look);
    slot->ShowState(inside[i].owned ? "owned" : "");
  }
  owned.SetActive(banner.IsOwned());
  offer.SetActive(!banner.IsOwned());
  price->Show(PType::Diamond, banner.Price(), banner.OriginalPrice());
  Button(object).SetTask([=] { return Open(banner); });
}

void BannerCarousel::Created() {
  banners.Rows<BannerCell>(
      kWidth, [this] { return shown_.size(); }, [this](BannerCell& cell, int i) { cell.Show(shown_[i]); });
  banners.Snap();
}

void BannerCarousel::Frame() {
  const bool busy =
      !Fingers().empty() || std::ranges::any_of(DialogManager::DialogParent().Children(), &Object::Active);
  rests_ = busy ? 0 : rests_ + FrameTime();  // a dialog may be about the one that shows
  if (rests_ < kPause || shown_.empty()) return;
  rests_ = 0;
  const int now = banners.RowAt(banners.part()->Offset() + banners.part()->ViewLength() / 2);
  banners.Glide((now + 1) % static_cast<int>(shown_.size()));
}

void BannerCarousel::Refresh() {
  shown_.clear();
  std::ranges::copy_if(ShopManager::Instance().Config.Get()->banners, std::back_inserter(shown_),
                       &ShopBannerModel::CurrentVersionSupported);
  object.SetActive(!shown_.empty());
  banners.Reload(banners.Position());
}

bool BannerCarousel::JumpTo(const std::string& id) {
  const auto found = std::ranges::find(shown_, id, &ShopBannerModel::id);
  if (found == shown_.end()) return false;
  banners.Glide(static_cast<int>(found - shown_.begin()));
  return true;
}

}  // namespace game
