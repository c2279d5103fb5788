// What the shop tells at home: bundles and lotteries that the player hasn't seen yet, one at a time.

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "foundation/utilities.h"
#include "meta/shop/shop_manager.h"
#include "net/app_run_helper.h"
#include "shell/places.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"
#include "songs/storaged_sprites_manager.h"

namespace game {
namespace {

using PopUpType = LotteryModelV2::PopUpType;
constexpr int64_t kHalfADay = 12 * 60 * 60 * 1000;  // ms
constexpr int kPlays = 11;

struct Offer {
  std::string id, title, about;
  CoverModel cover;
  int64_t end = -1;          // below 0: none
  TagList* seen = nullptr;   // where it is noted
};

// Time since the last one, and since the game was installed; finished plays.
bool MayShow(int64_t pause, int64_t age, int plays) {
  const int64_t now = BaseUtilities::GetTimeStamp();
  const std::string& before = SceneHelper::GetPrevSceneName();
  return ShopManager::Instance().Config.Get()->LotteryZone && before != "EndRoom" && before != "RoleChallengeEndRoom" &&
         now - HintTagHelper::CurrentModel.latestShowPanelTs >= pause && AppRunHelper::InstallTime >= 0 &&
         now - AppRunHelper::InstallTime >= age &&
         UserInfoManager::GamePlayCount >= plays;
}

std::optional<Offer> NewBundle() {
  TagList& seen = HintTagHelper::CurrentModel.shownBannerPools;
  if (!MayShow(0, kHalfADay, kPlays)) return std::nullopt;
  for (const ShopBannerModel& banner : ShopManager::Instance().Config.Get()->banners)
    if (banner.CurrentVersionSupported() && !banner.IsOwned() && !seen.Has(banner.id))
      return Offer{banner.id, banner.title, "", banner.background, banner.expiration, &seen};
  return std::nullopt;
}

std::optional<Offer> PoolOf(const ShopConfigModel::Pools& zone, PopUpType type, TagList* seen = nullptr, bool only_new = false) {
  for (const LotteryModelV2& pool : zone) {
    const bool over = pool.IsExpired(AppState::ServerTime()) || (pool.Rotate && pool.Rotate->HasObtainedAll());
    if (pool.PopType != type || over || (only_new && seen->Has(pool.ID))) continue;
    return Offer{pool.ID, pool.Title, pool.Description, pool.CoverImage.value_or(CoverModel()), pool.Expiration.value_or(-1), seen};
  }
  return std::nullopt;
}

std::optional<Offer> NewSingers() {  // newcomers sing first
  if (!MayShow(0, 0, 1)) return std::nullopt;
  return PoolOf(*ShopManager::Instance().Config.Get()->LotteryZone, PopUpType::SBF,
                &HintTagHelper::CurrentModel.shownLotteryPools, true);
}

template <ShopConfigModel::Pools ShopConfigModel::*zone, PopUpType type>
std::optional<Offer> Timed() {
  if (!MayShow(2 * kHalfADay, kHalfADay, 0)) return std::nullopt;
  TagList* seen = type == PopUpType::ThemedLottery ? &HintTagHelper::CurrentModel.shownThemedLotteryPools : nullptr;
  return PoolOf((*ShopManager::Instance().Config.Get()).*zone, type, seen);
}

class ShopOfferDialog : public BaseDialog {
 public:
  bool accepted = false;

  void Load(const Offer& offer) {
    SetTitle(offer.title);
    SetMessage(offer.about);
    StoragedSpritesManager::LoadTextureCommon(cover, offer.cover);
    left.SetActive(offer.end >= 0);
    if (left.Active()) left.Until(offer.end, TextKey("ends_in"), TextKey("draw_over"));
    doneButton.SetCaption(I18N::Text("pool_open"));
    doneButton.SetClick([this] {
      accepted = true;
      DismissWithOKSE();
    });
    cancelButton.SetActive(false);
  }

 private:
  Image cover = ui("cover");
  TimeLeft left = ui("left");
};

Task<bool> Show(std::optional<Offer> offer) {
  if (!offer) co_return true;
  auto* dialog = DialogManager::GetDialog<ShopOfferDialog>();
  dialog->Load(*offer);
  dialog->ShowWithOKSE();
  if (offer->seen) offer->seen->Add(offer->id);
  HintTagHelper::CurrentModel.latestShowPanelTs = BaseUtilities::GetTimeStamp();
  const auto accepted = std::make_shared<bool>(false);
  dialog->OnDismissAction([=] { *accepted = dialog->accepted; });
  co_await dialog->WaitForDismiss();
  if (*accepted) Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToShop, .QueryParams = {{"id", offer->id}}});
  co_return !*accepted;
}

template <std::optional<Offer> (*find)()>
Popup::Entry Telling() {
  return {.due = [] { return find().has_value(); }, .show = [] { return Show(find()); }, .once = true};
}
const Popup kOffers[] = {
    {Popup::Home, 1, Telling<Timed<&ShopConfigModel::ThemedLotteryZone, PopUpType::ThemedLottery>>()},
    {Popup::Home, 2, Telling<NewBundle>()},
    {Popup::Home, 3, Telling<Timed<&ShopConfigModel::VSLegacyZone, PopUpType::VSLegacy>>()},
    {Popup::Home, 4, Telling<Timed<&ShopConfigModel::VSLegacyPremiumZone, PopUpType::VSLegacyPremium>>()},
    {Popup::Home, 5, Telling<NewSingers>()},
};

}  // namespace
}  // namespace game
