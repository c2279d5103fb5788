// Orders, against a server that loses replies and refuses.

#include "shell/purse.h"

#include "devserver/belongings.h"
#include "devserver/prizes.h"
#include "foundation/i18n.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "shell/season.h"
#include "shell/user_info_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

constexpr const char* kShop = "/test/shop";

const devserver::Route kBuy("POST", kShop, [](const devserver::Request&) {
  const Json many = Json::Array{Json::Object{{"type", 12}, {"quantity", 2}}, Json::Object{{"type", "no number"}},
                                Json::Object{{"type", 99}, {"quantity", 1}}};
  return devserver::Ok(Json::Object{{"cost", 30}, {"gain_diamond", 5}, {"rewards", many}});
});

const devserver::Route kPay("POST", "/test/pay", [](const devserver::Request& request) {
  devserver::Pay(request, PType(request.body["with"].Int()), 40);
  return devserver::Ok(Json::Object{{"cost", 40}});
});

// Some replies are the list itself.
const devserver::Route kPrizes("POST", "/test/prizes", [](const devserver::Request&) {
  return devserver::Ok(Json::Array{Json::Object{{"type", 12}, {"quantity", 3}}});
});

const devserver::Route kSilent("POST", "/test/silent", [](const devserver::Request& request) {
  devserver::Give(request, {devserver::PrizeFor(request, "diamond 20")});
  return devserver::Ok();
});

class Orders : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    wealth().diamond = 100;
    wealth().bfTicket = 0;
  }
  static UserInfoManager& wealth() { return UserInfoManager::Instance(); }
  static Task<std::optional<Receipt>> Buy(int price) {
    return Purse::Instance().Post({.path = kShop, .price = {PType::Diamond, price}});
  }
};

TEST_F(Orders, CountWhatTheyCostAndBring) {
  const auto got = Await(Buy(40));
  ASSERT_TRUE(got);
  EXPECT_EQ(got->rewards.size(), 3u);         // one could not be read
  EXPECT_EQ(wealth().diamond, 100 - 30 + 5);  // the server's price holds
  EXPECT_EQ(wealth().bfTicket, 2);
  EXPECT_EQ(Await(Purse::Instance().Post({.path = "/test/prizes"}))->rewards.size(), 1u);
  EXPECT_EQ(wealth().bfTicket, 5);
}

TEST_F(Orders, FetchWhatTheReplyKeepsToItself) {
  Await(wealth().FetchAsync());
  const int before = wealth().diamond;
  EXPECT_TRUE(Await(Purse::Instance().Post({.path = "/test/silent", .must_tell = true})));
  EXPECT_TRUE(FramesUntil([&] { return wealth().diamond == before + 20; }));
}

TEST_F(Orders, AreOneOrderThroughAllAttempts) {
  server.Fail(kShop, {.drop = true});
  const auto bought = Buy(40);
  Do("wait ErrorDialog; tap ErrorDialog/panel/doneButton");
  EXPECT_TRUE(Await(bought));
  const auto sent = server.Served(kShop);
  ASSERT_EQ(sent.size(), 2u);
  EXPECT_FALSE(sent[0].request.body["client_id"].String().empty());
  EXPECT_EQ(sent[0].request.body["client_id"], sent[1].request.body["client_id"]);
}

TEST_F(Orders, TellWhoGaveUpThatTheyWentThrough) {
  Await(
      NetworkHelper::TrySimplePostRequestAsync<Json>("/control/give", {}, Json::Object{{"prize", "season_point 50"}}));
  Await(wealth().FetchAsync());
  Await(Seasons::Fetch());
  for (const PType type : {PType::SeasonActivePoint, PType::Diamond}) {
    SCOPED_TRACE(int(type));
    server.Fail("/test/pay", {.drop = true});
    const auto bought =
        Purse::Instance().Post({.path = "/test/pay", .body = Json::Object{{"with", int(type)}}, .price = {type, 40}});
    Do("tap ErrorDialog/panel/cancelButton; wait SimpleAlertDialog");
    EXPECT_FALSE(Await(bought));
    EXPECT_EQ(Text(FindVisible("SimpleAlertDialog/messageLabel")).Get(), I18N::Text("went_through"));
    Do("tap SimpleAlertDialog/panel/doneButton; gone SimpleAlertDialog");
  }
}

TEST_F(Orders, TellWhyThereIsNothing) {
  EXPECT_FALSE(Await(Buy(101)));
  EXPECT_TRUE(server.Served(kShop).empty());

  int doubts = 0;
  const Scope doubt = Purse::Doubt.On(0, [&] { ++doubts; });
  server.Fail(kShop, {.code = 6, .message = "sold out"});
  EXPECT_FALSE(Await(Buy(40)));
  EXPECT_TRUE(FramesUntil([&] { return doubts == 1; }));
  EXPECT_NE(wealth().diamond, 100);  // the server's
}

TEST_F(Orders, KeepWhatIsFetchedMeanwhileFromBeingOld) {
  int fetched = 0;
  Scope order;
  const auto steady = Purse::Steady([&]() -> Task<> {
    if (++fetched == 1) order = Purse::Running();
    return Task<>();
  });
  EXPECT_FALSE(steady.Ended());
  order.Close();
  Await(steady);
  EXPECT_EQ(fetched, 2);
}

}  // namespace
}  // namespace game
