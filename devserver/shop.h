#pragma once
// What things cost, for whoever sells them. Things are named as in prizes.h.

#include "devserver/prizes.h"
#include "models/shop.h"

namespace game::devserver {

int PriceOf(const std::string& thing);  // diamonds
bool Has(const Request& request, const std::string& thing);
bool ComesAsAGift(const Request& request, const std::string& thing);  // with one of the player's next songs

// One thing on sale, some percent cheaper.
template <class Item>
Goods<Item> OnSale(const Request& request, const std::string& thing, std::optional<Item> item, int off = 0) {
  const int price = PriceOf(thing);
  return {.item = std::move(item),
          .originalPrice = price,
          .discountPrice = off > 0 ? std::optional(price * (100 - off) / 100) : std::nullopt,
          .owned = Has(request, thing)};
}

}  // namespace game::devserver
