// The dialog of a pool. A themed one brings its own look.

#include <algorithm>

#include "foundation/sounds.h"
#include "meta/shop/pool_view.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using Type = LotteryModelV2::LotteryType;

constexpr PoolKind kKinds[] = {
    {Type::Customize, "RafflePanel", nullptr, "v2_market_animation_list", nullptr, "bf_1_draw", "bf_10_draw",
     "bf_view_explain", nullptr},
    {Type::ThemedLottery, "ThemedPanel", "ThemedDialog", "v2_market_theme_draw", "enter", "purchase_1_draw",
     "purchase_10_draw", nullptr, nullptr},
    {Type::VSLegacy, "LegacyPanel", "LegacyDialog", "v2_market_legacy_draw", "enter", "purchase_1_draw",
     "purchase_10_draw", "click_probability", "click_all"},
    {Type::VSLegacyPremium, "PremiumPanel", "PremiumDialog", "v2_market_premium_legacy_draw", "enter",
     "purchase_1_draw", "purchase_10_draw", "click_probability", "click_all"},
};

class PoolDialog : public BaseDialog {
 public:
  void Load(const std::string& pool, bool quiet) {
    if (quiet) silence_ = SoundManager::Instance().AcquireMuteSection();
    view_->Show(pool);
    view_->Over.Subscribe(this, [this] { Dismiss(); });
    ShopManager::Instance().Config.Subscribe(this, [this](const auto&) { view_->Refresh(); });
  }

 private:
  PoolView* view_ = object.Find("panel").Add<PoolView>();
  Scope silence_;
};

Task<PoolDialog*> Make(const PoolKind* kind, std::optional<RemoteLocationModel> look) {
  if (look)
    co_return co_await CreateDialog<PoolDialog>({*look, "MainDialog"}, AssetPathCenter::ThemedLotteryDialogDirectory);
  co_return DialogManager::GetDialogFromPrefab<PoolDialog>(kind->dialog, Layout::Find(kind->dialog));
}

Task<> Open(std::string id) {
  const auto over = [&] {
    const LotteryModelV2* pool = ShopManager::Instance().Pool(id);
    return !pool || pool->IsExpired(AppState::ServerTime());
  };
  if (over() && (!co_await ShopManager::Instance().Refresh() || over())) co_return;
  const LotteryModelV2* pool = ShopManager::Instance().Pool(id);
  const PoolKind* kind = PoolKind::Of(pool->Type);
  if (!kind || !kind->dialog) co_return;
  Tracker::Send(kind->event, kind->enter);
  const auto dialog = co_await WithRetry([=, look = pool->ResourcePack] { return Make(kind, look); });
  if (!dialog || !ShopManager::Instance().Pool(id)) co_return;
  (*dialog)->ShowWithOKSE();
  (*dialog)->Load(id, kind->type == Type::ThemedLottery);
}

}  // namespace

const PoolKind* PoolKind::Of(Type type) {
  const auto found = std::ranges::find(kKinds, type, &PoolKind::type);
  return found == std::end(kKinds) ? nullptr : found;
}

void ShowPool(const std::string& pool) { Open(pool); }

}  // namespace game
