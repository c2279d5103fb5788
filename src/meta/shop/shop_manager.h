#pragma once
// What the shop offers, and the one way to buy and to draw there:
//
//   const auto bought = co_await ShopManager::Instance().Buy({.type = GoodsType::Decor, .look = LookOf(decor), .dids = {decor.Did}, .price = 120});
//   if (bought) co_await ShowRewards(*bought);
//
// What was paid arrives, whatever becomes of the screen that asked for it.

#include "content/remote_resource.h"
#include "foundation/singleton.h"
#include "models/shop.h"
#include "shell/purse.h"

namespace game {

enum class GoodsType { Banner = 1, BF, Decor, Emoticon, EmoticonBanner, EntryEffect };

struct Purchase {
  GoodsType type{};
  std::string id = "";
  ItemLook look;  // for the question
  std::vector<std::string> rids = {}, dids = {}, eids = {}, efids = {};
  int price = 0;                // diamonds, as the player sees it
  std::optional<int> off = {};  // the character store's discount in it, percent
};

struct Won {
  std::string prize;  // its id in the pool; "" where prizes have none
  RewardModel reward;
};

class PoolSource {  // the shop, a season, a festival: each draws and is paid in its own way
 public:
  virtual LotteryModelV2* Pool(const std::string& id) = 0;                          // none once it is gone
  virtual Task<std::vector<Won>> Draw(std::string pool, PaymentModel payment) = 0;  // nothing: the player has been told
  virtual Task<> Renew() { return {}; }  // a time has run out: loads what comes next
  virtual void Revealed() {}  // what was won has been seen: only now anything may change under the player's eyes

 protected:
  ~PoolSource() = default;
};

class ShopManager : public Singleton<ShopManager>, public PoolSource {
 public:
  ShopManager();
  Value<std::shared_ptr<ShopConfigModel>> Config;  // tells of fetches; purchases and draws change it silently
  Signal<> Seen;  // what was bought or won: only now a stale shop may change under the player's eyes

  bool Stale() const;  // something has ended, or the player has won what it sells
  Task<> Fetch();      // joins a running one; throws, and leaves the shop as it was
  Task<> Renew() override;
  Task<bool> Refresh();  // for the player who waits: with the mask and the retry dialog

  LotteryModelV2* Pool(const std::string& id) override;
  void Revealed() override { Seen(); }

  // None when the player didn't want it, could not pay, or gave up: he has been told.
  Task<std::optional<Rewards>> Buy(Purchase purchase);  // asks first
  Task<std::vector<Won>> Draw(std::string pool, PaymentModel payment) override;
  Task<bool> AskForDiscount();            // of the character store
  const DiscountModel* Discount() const;  // none when it doesn't apply now

  PreloadableRemoteGameObjectRequests Downloads;  // what pools look like, by the address of its bundle

 private:
  Task<> Load();
  std::optional<int64_t> Ended() const;
  void Preload();
  void MarkOwned(const Purchase& purchase);

  Task<> loading_;
  int64_t fetched_ = 0;  // server time, ms
  bool outdated_ = false;
};

}  // namespace game
