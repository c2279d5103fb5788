#pragma once
// Lotteries: in the shop's page, in a dialog, in an activity. A pool's layout says what of it shows, and how its prizes do:
//
//   PoolView* view = MakeLayout("RafflePanel", parent).Add<PoolView>();
//   view->Show(pool.ID);

#include "foundation/time_left.h"
#include "meta/shop/shop_manager.h"
#include "shell/widgets/items.h"

namespace game {

struct PoolKind {
  LotteryModelV2::LotteryType type;
  const char *panel, *dialog;                          // layouts; those that are drawn in the page have no dialog
  const char *event, *enter, *one, *ten, *odds, *all;  // in traces
  static const PoolKind* Of(LotteryModelV2::LotteryType type);  // none for what the shop doesn't have
};

class Showcase : public Component {  // how a pool shows its prizes. In a layout:  object showcase fill +RingShowcase
 public:
  virtual void Show(const LotteryModelV2& /*pool*/) {}
  virtual Task<> Reveal(std::vector<Won> won);  // opens gifts; the pool that it shows is still as it was before
};
Rewards RewardsOf(const std::vector<Won>& won);
bool IsOwned(const RoleModel& role);  // of any kind

class PoolView : public View {
 public:
  void Show(std::string pool, PoolSource& source = ShopManager::Instance());  // none, or it is over: hides itself
  void Refresh();                                                             // not while a draw shows: its end does it
  bool Drawing() const { return drawing_; }
  Signal<> Over;  // nothing is left to win, or the time is up

 private:
  void Created() override;
  Task<> Start() override {  // only now all below it is there
    Refresh();
    return {};
  }
  Task<> Draw(PaymentModel payment);
  Task<> DrawForAd();
  void ShowProgress(const LotteryModelV2& pool);
  void Trace(const char* PoolKind::* label) const;

  std::string pool_;
  PoolSource* source_ = nullptr;
  bool drawing_ = false;

  Image ground = ui_if("ground"), rim = ui_if("rim"), cover = ui_if("cover");
  Text title = ui_if("title"), about = ui_if("about"), promise = ui_if("promise"), badge = ui_if("badge"),
       stars = ui_if("stars");
  TimeLeft left = ui_if("left"), next = ui_if("next");
  Object guarantees = ui_if("guarantees"), progresses = ui_if("progresses"), payments = ui_if("payments"),
         diamonds = ui_if("diamonds");
  Object running = ui_if("running"), finished = ui_if("finished");  // while there is something to win, and after
  Button adButton = ui_if("adButton"), oddsButton = ui_if("oddsButton"), allButton = ui_if("allButton");
  Button openButton = ui_if("openButton");
  Ref<Showcase> showcase_;
};

void ShowPool(const std::string& pool);         // its dialog: from panels, popups and links
void ShowPrizesOf(const LotteryModelV2& pool);  // all that a rotation holds, by category

}  // namespace game
