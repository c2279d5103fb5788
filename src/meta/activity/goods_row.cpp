#include "meta/activity/goods_row.h"

#include "shell/widgets/rewards.h"

namespace game {
namespace {

Task<> Buy(Activity& activity, CommonGoodsModel goods, Activity::Part part) {
  co_await ShowRewardsTogether(co_await activity.Buy(std::move(goods), part));
}

}  // namespace

void GoodsRow::Show(Activity& activity, const CommonGoodsModel& goods, Activity::Part part) {
  const ItemLook look = LookOf(*goods.Reward);
  prize->Show(look);
  name = look.name.empty() ? "×" + std::to_string(look.count.value_or(1)) : look.name;
  count = std::to_string(goods.Purchased) + "/" + std::to_string(goods.PurchaseLimit);
  count.SetActive(goods.IsOnSale());
  buy.SetActive(goods.IsOnSale());
  sold.SetActive(!goods.IsOnSale());
  price->Show(goods.PType, goods.Quantity);
  buy.SetTask([&activity, goods, part] { return Buy(activity, goods, part); });
}

}  // namespace game
