#pragma once
// Singers for diamonds, with a discount that the player may ask for.

#include "foundation/time_left.h"
#include "meta/shop/shop_manager.h"
#include "shell/widgets/items.h"

namespace game {

class DiscountBar : public View {  // asks for one, or tells of it; hides itself when there is none to be had
 public:
  void Refresh();

 private:
  void Created() override;
  Button getButton = ui("getButton");
  Object running = ui("running");
  Text info = ui("info");
  TimeLeft left = ui("left");
};

class StoreCell : public View {
 public:
  void Show(const Goods<RoleModel>& good, const char* place);  // in the log: "v2_market_bf_store_entrance"

 private:
  ItemSlot* slot = Open<ItemSlot>(ui("slot"));
  PriceTag* price = Open<PriceTag>(ui("price"));
  Object off = ui("off");
  Text offText = ui("offText");
};

void ShowCharacterStore();  // all of them

}  // namespace game
