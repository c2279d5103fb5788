// Buying and drawing, against a server that loses replies and refuses.

#include "meta/shop/shop_manager.h"

#include "devserver/belongings.h"
#include "foundation/hint_tags.h"
#include "meta/shop/pool_view.h"
#include "net/app_run_helper.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "roles/own_roles_manager.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/user_info_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

constexpr const char *kShop = "/korvandel/shop/goods", *kPurchase = "/korvandel/shop/goods/purchase",
                     *kDraw = "/korvandel/shop/goods/lottery";

class ShopOfAPlayer : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    Await(UserInfoManager::Instance().FetchAsync());
    Await(shop().Fetch());
  }
  static ShopManager& shop() { return ShopManager::Instance(); }
  static Value<int>& diamonds() { return UserInfoManager::Instance().diamond; }
  static Goods<RoleModel>& Good() { return shop().Config.Get()->bfStore->roles.front(); }
  static Task<std::optional<Rewards>> Buy() {
    const Goods<RoleModel>& good = Good();
    return shop().Buy({.type = GoodsType::BF,
                       .id = good.item->Rid,
                       .look = {.name = good.item->Title},
                       .rids = {good.item->Rid},
                       .price = good.originalPrice});
  }
  void MakeRich() {
    server.Do([&] { server.Account(Last(kShop).account).Of<devserver::Belongings>().counts["diamond"] = 5000; });
    Await(UserInfoManager::Instance().FetchAsync());
  }
  static std::string IdOf(const devserver::Exchange& exchange) { return exchange.request.body["client_id"].String(); }
};

TEST_F(ShopOfAPlayer, SellsOnceThoughTheReplyIsLost) {
  MakeRich();
  const int price = Good().originalPrice;
  server.Fail(kPurchase, {.drop = true});
  const auto bought = Buy();
  Do("tap ConfirmPurchaseDialog/panel/doneButton; tap ErrorDialog/panel/doneButton");
  const auto got = Await(bought);
  ASSERT_TRUE(got);
  EXPECT_EQ(got->front().Role->Rid, Good().item->Rid);
  EXPECT_TRUE(Good().owned);
  EXPECT_EQ(diamonds(), 5000 - price);
  const auto sent = server.Served(kPurchase);
  ASSERT_EQ(sent.size(), 2u);
  EXPECT_EQ(IdOf(sent[0]), IdOf(sent[1]));
  Await(UserInfoManager::Instance().FetchAsync());
  EXPECT_EQ(diamonds(), 5000 - price);
}

TEST_F(ShopOfAPlayer, AsksBeforeItSells) {
  diamonds() = 10;
  const auto dear = Buy();
  Do("tap DiamondNotEnoughDialog/panel/cancelButton");
  EXPECT_FALSE(Await(dear));
  MakeRich();
  const auto unwanted = Buy();
  Do("tap ConfirmPurchaseDialog/panel/cancelButton");
  EXPECT_FALSE(Await(unwanted));
  EXPECT_TRUE(server.Served(kPurchase).empty());
}

TEST_F(ShopOfAPlayer, AsksAnewWhenTheDiscountHasEnded) {
  MakeRich();
  ASSERT_TRUE(Await(shop().AskForDiscount()));
  const Goods<RoleModel>& good = Good();
  const DiscountModel discount = *shop().Discount();
  const auto bought = shop().Buy({.type = GoodsType::BF,
                                  .id = good.item->Rid,
                                  .rids = {good.item->Rid},
                                  .price = discount.PriceOf(good.originalPrice),
                                  .off = discount.off});
  shop().Config.Get()->bfStore->discount->expiration = 0;
  Do("tap ConfirmPurchaseDialog/panel/doneButton; sleep 0.1; tap ConfirmPurchaseDialog/panel/doneButton");
  ASSERT_TRUE(Await(bought));
  EXPECT_EQ(diamonds(), 5000 - good.originalPrice);
  EXPECT_TRUE(Last(kPurchase).body["off"].IsNull());
}

TEST_F(ShopOfAPlayer, CountsWhatADrawBrings) {
  MakeRich();
  const LotteryModelV2 pool = shop().Config.Get()->LotteryZone->front();
  server.Fail(kDraw, {.drop = true});
  const auto drawn = shop().Draw(pool.ID, pool.Payments[1]);
  Do("tap ErrorDialog/panel/doneButton");
  const auto won = Await(drawn);
  EXPECT_EQ(won.size(), 10u);
  int counted = 5000 - pool.Payments[1].Quantity;
  for (const Won& one : won)
    if (one.reward.Type == RewardType::Diamond) counted += *one.reward.Quantity;
  EXPECT_EQ(diamonds(), counted);
  Await(UserInfoManager::Instance().FetchAsync());
  EXPECT_EQ(diamonds(), counted);
}

TEST_F(ShopOfAPlayer, DrawsInAPoolsOwnDialog) {
  MakeRich();
  for (const char* pool : {"frost_fair", "encore", "gala"}) {
    ShowPool(pool);
    Do("tap payments/0; tap takeButton; gone GiftDialog");
    EXPECT_EQ(Last(kDraw).body["id"].String(), pool);
    DialogManager::DismissAllDialog();  // also of who came along
  }
}

TEST_F(ShopOfAPlayer, BringsTheNextPrizesWhenTheirTimeIsUp) {
  ShowPool("gala");
  Do("wait payments/0");
  const auto ends = [] { return *shop().Pool("gala")->Expiration; };
  const int64_t end = ends();
  server.Later(devserver::kDay * 7);
  Await(TimeCorrectionManager::FetchServerTimeDeltaAsync());
  Do("gone payments/0; wait payments/0");
  EXPECT_GT(ends(), end);
  DialogManager::DismissAllDialog();
}

TEST_F(ShopOfAPlayer, DrawsForNothingOnceADay) {
  const auto way = [] { return shop().Pool("gala")->Payments.back(); };
  ASSERT_TRUE(way().IsFree(AppState::ServerTime()));
  EXPECT_EQ(Await(shop().Draw("gala", way())).size(), 1u);
  EXPECT_FALSE(way().IsFree(AppState::ServerTime()));
}

TEST_F(ShopOfAPlayer, ExhibitsWhoIsMissing) {
  const auto counts = [](std::string_view wanted) {
    const Object owned = FindVisible("PoolDialog/owned");
    return owned && Text(owned).part()->text == wanted;
  };
  ShowPool("encore");
  EXPECT_TRUE(FramesUntil([&] { return counts("0/3"); }));
  OwnRolesManager::Instance().AddRole(*shop().Pool("encore")->Rotate->AllRewards.front().Reward->Role);
  DialogManager::DismissAllDialog();
  ShowPool("encore");
  EXPECT_TRUE(FramesUntil([&] { return counts("1/3"); }));
  DialogManager::DismissAllDialog();
}

TEST_F(ShopOfAPlayer, SkipsTheRestOfTenDraws) {
  MakeRich();
  ShowPool("frost_fair");
  Do("tap payments/1; tap mask; tap GiftListDialog/panel/doneButton; gone GiftListDialog");
  EXPECT_EQ(Last(kDraw).body["guess"].Int(), 10);
  DialogManager::DismissAllDialog();
}

TEST_F(ShopOfAPlayer, AnswersTheFingerAtOnce) {
  MakeRich();
  server.Fail(kDraw, {.delay = 1});
  ShowPool("encore");
  Do("wait payments/0");
  Button(FindVisible("payments/0")).Press();
  StepFrame(0.016);
  EXPECT_TRUE(FindVisible("LoadingDialog")) << VisibleTree();
  Do("tap takeButton; gone GiftDialog");
  DialogManager::DismissAllDialog();
}

TEST_F(ShopOfAPlayer, TellsAtHomeWhatIsNew) {
  HintTagHelper::CurrentModel = {};
  AppRunHelper::InstallTime = UnixTimeMs();
  std::string wanted;
  auto* home = Object::Make("home").Add<View>();
  Eventbus::Instance().EventSubject.Subscribe(home,
                                              [&](const BusEvent& event) { wanted = event.QueryParams.at("id"); });
  const auto newcomer = ShowPopups(*home, {Popup::Home});
  ASSERT_TRUE(FramesUntil([&] { return newcomer.Ended(); }));
  UserInfoManager::GamePlayCount = 1;
  const auto singer = ShowPopups(*home, {Popup::Home});
  Do("tap NewSingerDialog/panel/closeButton");
  ASSERT_TRUE(FramesUntil([&] { return singer.Ended(); }));
  HintTagHelper::CurrentModel = {};
  AppRunHelper::InstallTime = 0;
  UserInfoManager::GamePlayCount = 11;
  const auto shown = ShowPopups(*home, {Popup::Home});
  Do("tap ShopOfferDialog/panel/doneButton");
  ASSERT_TRUE(FramesUntil([&] { return shown.Ended(); }));
  EXPECT_EQ(wanted, "frost_fair");
  EXPECT_TRUE(HintTagHelper::CurrentModel.shownThemedLotteryPools.Has("frost_fair"));
}

TEST_F(ShopOfAPlayer, StaysWhenItsReplyIsRefused) {
  EXPECT_FALSE(shop().Stale());
  server.Later(devserver::kDay * 30);
  Await(TimeCorrectionManager::FetchServerTimeDeltaAsync());
  EXPECT_TRUE(shop().Stale());
  server.Fail(kShop, {.code = 6});
  EXPECT_THROW(Await(shop().Fetch()), ServerException);
  EXPECT_TRUE(shop().Config.Get()->LotteryZone);
  EXPECT_TRUE(shop().Stale());
  Await(shop().Fetch());
  EXPECT_FALSE(Last(kShop).Query("refresh_ts").empty());
  EXPECT_FALSE(shop().Stale());
  Take({{.Type = RewardType::Diamond}});
  EXPECT_FALSE(shop().Stale());
  Take({{.Type = RewardType::Emoticon}});
  EXPECT_TRUE(shop().Stale()) << "a bundle may hold it";
}

}  // namespace
}  // namespace game
