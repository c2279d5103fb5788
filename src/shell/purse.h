#pragma once
// What the player pays and gets. Whatever costs or grants is an order:
//
//   const auto got = co_await Purse::Instance().Post(
//       {.path = "/korvandel/shop/goods/purchase", .body = Json::Object{{"id", id}}, .price = {PType::Diamond, 400}});
//   if (got) co_await ShowRewards(got->rewards);
//
// An order is served once, however often it must be sent, and what it brings is counted even when its screen is gone.

#include "foundation/app_state.h"
#include "foundation/exceptions.h"
#include "foundation/singleton.h"
#include "models/price.h"
#include "models/reward.h"
#include "platform/run/registry.h"

namespace game {

struct Order {
  std::string path;
  Json body = Json::Object{};                         // a "client_id" is added, unless it has one
  Price price = {};                                   // as the player saw it
  bool (*refused)(const ServerException&) = nullptr;  // true: it has told the player in its own words
  bool must_tell = false;                             // what came of it: a reply without data counts as lost
};

struct Receipt {
  game::Rewards rewards;  // whichever way the reply says them; counted already
  Json data;              // the whole reply
};

class Purse : public Singleton<Purse> {
 public:
  // None when it was refused, or when the player gave up: he has been told.
  Task<std::optional<Receipt>> Post(Order order);
  static bool CanPay(Price price);         // else the player is told what he lacks
  static inline AppEvent Doubt;            // what an order did is unsure: load anew what the player owns
  static inline Signal<RewardModel> Took;  // what the player has just won or bought
  [[nodiscard]] static Scope Running();    // for what brings something and is no order: a play's report

  // Fetches what orders change, too: balances, points. It waits for orders under way, and asks again when one began.
  template <class Fetch>
  static auto Steady(Fetch fetch) -> decltype(fetch()) {
    while (true) {
      if (running_ > 0) co_await Until([] { return running_ == 0; });
      const int begun = begun_;
      if constexpr (std::is_same_v<decltype(fetch()), Task<>>) {
        co_await fetch();
        if (begun == begun_) co_return;
      } else {
        auto fetched = co_await fetch();
        if (begun == begun_) co_return fetched;
      }
    }
  }

 private:
  Task<> Settle(Price given_up = {});
  static Task<bool> Fetched();
  bool settling_ = false;
  static inline int running_ = 0, begun_ = 0;
};

// --- what can be won ---

struct ItemLook {  // how anything that a player can own is drawn, wherever it shows
  std::string name = "";
  std::optional<CoverModel> cover = {};  // a picture from the server,
  std::string drawing = "";              // until it is there, or without one: a layout, "DrawnDiamonds"
  RarityV2Type rarity{};                 // its frame
  std::string badge = "";                // a short sign: where a decoration goes, that a character can rise
  std::optional<int> count = {};         // of what is only a number
};

// Whoever owns a kind of reward says so in its own file:
//   const RewardKind kDecor(RewardType::Decor, DecorLook, TakeDecor);
// A kind without an owner looks like a gift, and the server keeps it.
struct RewardKind : Registered<RewardKind, RewardType> {
  std::function<ItemLook(const RewardModel&)> look;
  std::function<void(const RewardModel&)> take = {};  // none: its owner fetches it when it is looked at
};
ItemLook LookOf(const RewardModel& reward);
void Take(const Rewards& rewards);  // for those that come without an order: results, messages

// --- what can be paid with ---

struct Currency : Registered<Currency, PType> {
  Value<int>& (*balance)();
  void (*lacking)(int missing);  // tells the player, and leads him to more. 0: nobody knows how many
  const char* drawing;           // a layout, for price tags
};

}  // namespace game
