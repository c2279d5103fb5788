#pragma once
// One thing that is sold for diamonds.

#include <optional>

#include "models/emoticon.h"
#include "models/role.h"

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
    f(GoodsKeys<Item>::item, item).Vital("original_price", originalPrice)("discount_price", discountPrice);
    if (f.Reading()) f("owned", owned);  // also where it should be written with a capital
    f(GoodsKeys<Item>::owned, owned);
  }
};

}  // namespace game
