#include "meta/shop/shop_manager.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "net/network_helper.h"
#include "shell/boot.h"
#include "shell/widgets/items.h"

namespace game {
namespace {

constexpr auto kGoods = "/korvandel/shop/goods", kPurchase = "/korvandel/shop/goods/purchase",
               kDiscount = "/korvandel/shop/goods/discount", kDraw = "/korvandel/shop/goods/lottery";
constexpr int64_t kLasts = 12 * 60 * 60 * 1000;  // ms

const BootStep kFirst(BootPhase::Player, [] {
  ShopManager::Instance().Fetch();
  return Task<>();
});
const Scope kUnsure = Purse::Doubt.On(0, [] { ShopManager::Instance().Fetch(); });

Task<ShopConfigModel> Ask(Params query) {
  ShopConfigModel shop = (co_await NetworkHelper::SimpleGetRequestAsync<ShopConfigModel>(kGoods, query)).OrThrow();
  if (!shop.LotteryZone) throw NoResponseException();
  co_return shop;
}

std::vector<std::string> Ids(const auto& list, auto id) {
  std::vector<std::string> ids;
  for (const auto& one : list) ids.push_back(one.*id);
  return ids;
}

// Calls with each moment at which something of the shop ends.
void ForEachEnd(const ShopConfigModel& shop, auto tell) {
  for (const ShopBannerModel& banner : shop.banners)
    if (banner.expiration >= 0) tell(banner.expiration);
  for (const auto* zone :
       {&shop.LotteryZone.value(), &shop.ThemedLotteryZone, &shop.VSLegacyZone, &shop.VSLegacyPremiumZone})
    for (const LotteryModelV2& pool : *zone) {
      if (pool.Expiration) tell(*pool.Expiration);
      if (pool.Rotate && pool.Type == LotteryModelV2::LotteryType::VSLegacyPremium) tell(pool.Rotate->Expiration);
    }
}

Task<bool> Agreed(int price, ItemLook look) {
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogTool::ShowConfirmPurchaseDialog(price, look.name, [=] { *agreed = true; });
  const Object thing = dialog->object.FindBelow("thing");
  thing.DestroyChildren();
  look.name = "";  // it is the title
  Open<ItemSlot>(thing)->Show(look);
  co_await dialog->WaitForDismiss();
  co_return *agreed;
}

Json BodyOf(const Purchase& wanted) {
  Json body = Json::Object{{"type", static_cast<int>(wanted.type)}};
  const auto add = [&](const char* name, const std::vector<std::string>& ids, bool even_empty) {
    if (even_empty || !ids.empty()) body.Set(name, platform::WriteJson(ids));
  };
  const GoodsType type = wanted.type;
  const bool bundle = type == GoodsType::Banner || type == GoodsType::EmoticonBanner;
  if (bundle || type == GoodsType::BF) body.Set("id", wanted.id);
  if (bundle || type == GoodsType::BF) add("rids", wanted.rids, type == GoodsType::BF);
  if (bundle || type == GoodsType::Decor) add("dids", wanted.dids, type == GoodsType::Decor);
  if (bundle || type == GoodsType::Emoticon) add("eids", wanted.eids, type == GoodsType::Emoticon);
  if (type == GoodsType::EntryEffect) add("efids", wanted.efids, true);
  body.Set("diamond", wanted.price);
  if (wanted.off) body.Set("off", *wanted.off);
  return body;
}

struct DiscountReply {
  std::optional<DiscountModel> discount;
  void Json(JsonFields& f) { f("discount", discount); }
};

int FullPrice(const ShopConfigModel& shop, const Purchase& wanted) {
  for (const auto& good : shop.bfStore.value_or(BFStoreModel()).roles)
    if (good.item && good.item->Rid == wanted.id) return good.originalPrice;
  return wanted.price;
}

std::vector<Won> WonIn(const Json& reply) {
  std::vector<Won> won;
  const auto add = [&](const Json& reward, const std::string& prize) {
    Guarded([&] { won.push_back({prize, platform::FromJson<RewardModel>(reward)}); });
  };
  for (const auto& [draws, id] : {std::pair("pid_rewards", "pid"), std::pair("rotate_rewards", "reward_id")})
    for (const Json& draw : reply[draws].Items()) add(draw["reward"], draw[id].String());
  if (won.empty())
    for (const Json& reward : reply["rewards"].Items()) add(reward, "");
  return won;
}

}  // namespace

ShopManager::ShopManager() : Config(std::make_shared<ShopConfigModel>()) {
  Purse::Took.Subscribe(this, [this](const RewardModel& won) { outdated_ |= !IsPureQuantity(won.Type); });
}

// --- what there is ---

std::optional<int64_t> ShopManager::Ended() const {
  std::optional<int64_t> first;
  const int64_t now = AppState::ServerTime();
  if (Config.Get()->LotteryZone)
    ForEachEnd(*Config.Get(), [&](int64_t end) {
      if (end >= fetched_ && end < now) first = std::min(end, first.value_or(end));
    });
  return first;
}

bool ShopManager::Stale() const {
  return !Config.Get()->LotteryZone || outdated_ || AppState::ServerTime() - fetched_ > kLasts || Ended();
}

Task<> ShopManager::Fetch() {
  if (loading_.Ended()) loading_ = Load();
  return loading_;
}

Task<> ShopManager::Load() {
  const int64_t begun = AppState::ServerTime();
  const auto ended = Ended();
  const bool was_outdated = std::exchange(outdated_, false);
  try {
    const Params query = ended ? Params{{"refresh_ts", std::to_string(*ended)}} : Params();
    auto shop = std::make_shared<ShopConfigModel>(co_await Purse::Steady([=] { return Ask(query); }));
    fetched_ = begun;
    Config = std::move(shop);
  } catch (...) {
    outdated_ = outdated_ || was_outdated;
    throw;
  }
  Preload();
}

Task<> ShopManager::Renew() {
  co_await Delay(TimeLeft::kClockError);
  co_await Fetch();
}

Task<bool> ShopManager::Refresh() {
  return ExceptionHelper::ManualRetryWithServerExceptionHandling([this] { return Fetch(); });
}

void ShopManager::Preload() {
  const ShopConfigModel& shop = *Config.Get();
  std::vector<RemoteBundleItemModel> wanted;
  const auto add = [&](const std::optional<RemoteLocationModel>& bundle, const char* name) {
    if (!bundle) return;
    wanted.emplace_back().Android = bundle;
    wanted.back().Name = name;
  };
  for (const LotteryModelV2& pool : shop.ThemedLotteryZone) add(pool.ResourcePack, "MainDialog");
  for (const LotteryModelV2& pool : shop.VSLegacyZone) add(pool.CoverPack, "RoleExhibition");
  Downloads.RefreshAndStartPreloadForNewModels(wanted);
  HintTagHelper::RefreshPoolsIfNeeded(Ids(shop.banners, &ShopBannerModel::id),
                                      Ids(*shop.LotteryZone, &LotteryModelV2::ID),
                                      Ids(shop.ThemedLotteryZone, &LotteryModelV2::ID));
}

LotteryModelV2* ShopManager::Pool(const std::string& id) {
  ShopConfigModel& shop = *Config.Get();
  if (!shop.LotteryZone) return nullptr;
  for (auto* zone : {&*shop.LotteryZone, &shop.ThemedLotteryZone, &shop.VSLegacyZone, &shop.VSLegacyPremiumZone})
    if (const auto found = std::ranges::find(*zone, id, &LotteryModelV2::ID); found != zone->end()) return &*found;
  return nullptr;
}

const DiscountModel* ShopManager::Discount() const {
  const auto& store = Config.Get()->bfStore;
  const bool applies =
      store && !store->discountDisable && store->discount && store->discount->Applies(AppState::ServerTime());
  return applies ? &*store->discount : nullptr;
}

// --- orders ---

Task<bool> ShopManager::AskForDiscount() {
  const auto got = co_await Purse::Instance().Post({.path = kDiscount});
  if (!got) co_return false;
  if (auto& store = Config.Get()->bfStore) store->discount = platform::FromJson<DiscountReply>(got->data).discount;
  co_return true;
}

void ShopManager::MarkOwned(const Purchase& bought) {
  ShopConfigModel& shop = *Config.Get();
  const auto mark = [](auto& goods, const std::vector<std::string>& ids, auto id) {
    for (auto& good : goods)
      good.owned = good.owned || (good.item && std::ranges::find(ids, (*good.item).*id) != ids.end());
  };
  for (ShopBannerModel& banner : shop.banners) {
    mark(banner.roles, bought.rids, &RoleModel::Rid);
    mark(banner.decors, bought.dids, &DecorModel::Did);
    mark(banner.emoticons, bought.eids, &EmoticonInfoModel::EID);
  }
  if (!shop.bfStore) return;
  mark(shop.bfStore->roles, bought.rids, &RoleModel::Rid);
  if (auto& discount = shop.bfStore->discount; bought.off && discount && discount->available > 0) --discount->available;
}

Task<std::optional<Rewards>> ShopManager::Buy(Purchase wanted) {
  while (true) {
    if (!Purse::CanPay({PType::Diamond, wanted.price})) co_return std::nullopt;
    if (!co_await Agreed(wanted.price, wanted.look)) co_return std::nullopt;
    if (!wanted.off || Discount()) break;
    wanted.price = FullPrice(*Config.Get(), wanted);  // the discount has ended meanwhile: asked anew
    wanted.off.reset();
  }
  auto got = co_await Purse::Instance().Post(
      {.path = kPurchase, .body = BodyOf(wanted), .price = {PType::Diamond, wanted.price}, .must_tell = true});
  if (!got) co_return std::nullopt;
  SEPlayer::Instance().PlayOneShot("SE_Purchase");
  MarkOwned(wanted);
  if (got->rewards.empty()) Purse::Doubt();  // it is the player's, though the reply doesn't say so
  co_return std::move(got->rewards);
}

Task<std::vector<Won>> ShopManager::Draw(std::string id, PaymentModel payment) {
  const Json body = Json::Object{{"id", id}, {"guess", payment.Guess}, {"ptype", static_cast<int>(payment.PType)}};
  const auto got = co_await Purse::Instance().Post(
      {.path = kDraw, .body = body, .price = {payment.PType, payment.Quantity}, .must_tell = true});
  if (!got) co_return std::vector<Won>();
  outdated_ = outdated_ || got->data["need_refresh"].Bool();
  HintTagHelper::CurrentModel.lotteryLastADShownTs[id] = UnixTimeMs();
  if (LotteryModelV2* pool = Pool(id)) {
    Guarded([&] { pool->Take(platform::FromJson<DrawnModel>(got->data)); });
    for (PaymentModel& way : pool->Payments)
      if (way.PType == PType::VIPFree && payment.PType == way.PType) way.LastTs = AppState::ServerTime();
  }
  std::vector<Won> won = WonIn(got->data);
  if (won.empty()) DialogTool::ShowSimpleErrorDialog(std::make_exception_ptr(NoResponseException()));
  co_return won;
}

}  // namespace game
