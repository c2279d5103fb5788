#pragma once
// Bundles, each with its picture, its price and the time that is left.

#include "foundation/time_left.h"
#include "meta/shop/shop_manager.h"
#include "platform/ui/list.h"
#include "shell/widgets/items.h"

namespace game {

class BannerCell : public View {
 public:
  void Show(const ShopBannerModel& banner);

 private:
  Image cover = ui("cover");
  Text title = ui("title");
  TimeLeft left = ui("left");
  Object things = ui("things"), offer = ui("offer"), owned = ui("owned");
  PriceTag* price = Open<PriceTag>(ui("price"));
};

class BannerCarousel : public View {  // goes on by itself; hidden when there are none
 public:
  void Refresh();
  bool JumpTo(const std::string& id);  // false: there is no such bundle

 private:
  void Created() override;
  void Frame() override;
  std::vector<ShopBannerModel> shown_;
  double rests_ = 0;  // s
  List banners = ui("banners");
};

}  // namespace game
