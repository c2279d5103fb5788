#pragma once
// What an activity sells for its points, as a row of a list:
//
//   goods.Rows<GoodsRow>(kGoodsRowHeight, [] { return Goods().size(); }, [](GoodsRow& row, int i) { row.Show(activity, Goods()[i]); });

#include "meta/activity/activity.h"
#include "shell/widgets/items.h"

namespace game {

constexpr float kGoodsRowHeight = 176;

class GoodsRow : public View {
 public:
  void Show(Activity& activity, const CommonGoodsModel& goods, Activity::Part part = Activity::WheelPart);

 private:
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Text name = ui("name"), count = ui("count");
  Button buy = ui("buy");
  PriceTag* price = Open<PriceTag>(ui("price"));
  Object sold = ui("sold");
};

}  // namespace game
