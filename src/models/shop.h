#pragma once
// What the shop sells for diamonds: characters, decorations, emoticons, entry effects.

#include "models/lottery.h"

namespace game {

template <class Item>
struct GoodsKeys {  // in JSON
  static constexpr auto item = "role", owned = "owned";
};
template <>
struct GoodsKeys<DecorModel> {
  static constexpr auto item = "decor", owned = "owned";
};
template <>
struct GoodsKeys<EmoticonInfoModel> {
  static constexpr auto item = "emoticon", owned = "owned";
};
template <>
struct GoodsKeys<EntryEffectModel> {
  static constexpr auto item = "entry_effect", owned = "Owned";
};

template <class Item>
struct Goods {
  std::optional<Item> item;
  int originalPrice = 0;
  std::optional<int> discountPrice;  // none: not reduced
  bool owned = false;

  int Price() const { return discountPrice.value_or(originalPrice); }
  void Json(platform::JsonFields& f) {
    f(GoodsKeys<Item>::item, item), f("original_price", originalPrice), f("discount_price", discountPrice);
    f(GoodsKeys<Item>::owned, owned);
  }
};

}  // namespace game
