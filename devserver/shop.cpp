// The shop: characters with a discount of the day, bundles, emoticons and entry effects. Its pools are in pools.cpp.

#include "devserver/shop.h"

#include <algorithm>
#include <span>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/once.h"
#include "devserver/pools.h"

namespace game::devserver {
namespace {

constexpr int kCheaper = 25;            // percent, in a bundle
constexpr int kOff = 20, kOffUses = 2;  // the character store's own discount
const char* const kStore[] = {"deep_diver", "snail_porter", "sunday_hedge", "midnight_cook"};

struct Bundle {
  const char *id, *title, *picture;
  int64_t length;  // how long it stays, and then stays away; 0: always there
  std::vector<std::string> things;
};
const Bundle kBundles[] = {
    {"tea_and_steam", "Tea and Steam", "midnight_cook", 0, {"role midnight_cook", "decor soup_pot", "emoticon hungry"}},
    {"slow_boat", "The Slow Boat", "snail_porter", kDay, {"role snail_porter", "decor toy_ferry", "emoticon wait"}},
};
const Bundle kFaces[] = {
    {"good_manners", "Good Manners", "thanks", 0, {"emoticon thanks", "emoticon sorry", "emoticon applause"}},
    {"big_feelings", "Big Feelings", "crying", 0, {"emoticon laughing", "emoticon crying", "emoticon angry"}},
    {"before_the_song", "Before the Song", "hurry", 0, {"emoticon hurry", "emoticon nervous", "emoticon good_luck"}},
};

struct Discount {
  static constexpr const char* kKept = "discount";
  int left = 0;
  int64_t end = 0, next = 0;  // ms
  void Json(JsonFields& f) { f("left", left)("end", end)("next", next); }
};

Discount& DiscountOf(const Request& request) {
  Discount& mine = request.Mine<Discount>();
  if (mine.next > request.Now() + 3 * kDay) mine = {};  // by a clock that was wrong
  return mine;
}

// None yet: the player may ask for one.
Json Describe(const Discount& discount) {
  if (discount.next == 0) return {};
  return Json::Object{
      {"off", kOff}, {"available", discount.left}, {"expiration", discount.end}, {"refresh_ts", discount.next}};
}

// What comes with a first song isn't sold before.
bool Sells(const Request& request, const std::string& thing) { return Drawn(thing) && !ComesAsAGift(request, thing); }

bool Offers(const Request& request, const Bundle& bundle) {
  if (bundle.length > 0 && request.Now() / bundle.length % 2 == 1) return false;
  return std::ranges::none_of(bundle.things, [&](const std::string& thing) { return ComesAsAGift(request, thing); });
}

int BundlePrice(const Request& request, const Bundle& bundle) {
  int price = 0;
  for (const std::string& thing : bundle.things)
    if (Sells(request, thing) && !Has(request, thing)) price += PriceOf(thing) * (100 - kCheaper) / 100;
  return price;
}

Json Describe(const Request& request, const Bundle& bundle) {
  Json roles = Json::Array{}, decors = Json::Array{}, emoticons = Json::Array{};
  for (const std::string& thing : bundle.things) {
    if (!Sells(request, thing)) continue;
    const RewardModel prize = Prize(request, thing);
    if (prize.Role) roles.Add(platform::WriteJson(OnSale(request, thing, prize.Role, kCheaper)));
    if (prize.Decor) decors.Add(platform::WriteJson(OnSale(request, thing, prize.Decor, kCheaper)));
    if (prize.Emoticon) emoticons.Add(platform::WriteJson(OnSale(request, thing, prize.Emoticon, kCheaper)));
  }
  const int64_t end = bundle.length > 0 ? (request.Now() / bundle.length + 1) * bundle.length : -1;
  return Json::Object{{"id", bundle.id},
                      {"title", bundle.title},
                      {"type", 3},
                      {"background", platform::WriteJson(Painted(request, bundle.picture))},
                      {"expiration", end},
                      {"role_goods_list", roles},
                      {"decor_goods_list", decors},
                      {"emoticon_goods_list", emoticons}};
}

template <size_t Count>
Json Describe(const Request& request, const Bundle (&bundles)[Count]) {
  Json all = Json::Array{};
  for (const Bundle& bundle : bundles)
    if (Offers(request, bundle)) all.Add(Describe(request, bundle));
  return all;
}

const Route goods("GET", "/korvandel/shop/goods", [](const Request& request) {
  Json roles = Json::Array{};
  for (const std::string rid : kStore)
    if (Sells(request, "role " + rid))
      roles.Add(platform::WriteJson(OnSale(request, "role " + rid, Prize(request, "role " + rid).Role)));
  const Json store = Json::Object{{"role_goods_list", roles}, {"discount", Describe(DiscountOf(request))}};
  Json shop = DescribePools(request);
  shop.Set("banners", Describe(request, kBundles)).Set("bf_store", store);
  return Ok(shop);
});

const Order discount("/korvandel/shop/goods/discount", [](const Request& request) {
  Discount& mine = DiscountOf(request);
  if (request.Now() >= mine.next) mine = {kOffUses, request.Now() + kHour, request.Now() + kDay};
  return Ok(Json::Object{{"discount", Describe(mine)}});
});

const Route emoticons("GET", "/korvandel/shop/goods/emoticon", [](const Request& request) {
  Json items = Json::Array{};
  for (const std::string& id : BundleNames("emoticons"))
    items.Add(platform::WriteJson(OnSale<EmoticonInfoModel>(request, "emoticon " + id, Emoticon(request, id))));
  return Lasting(Ok(Json::Object{{"items", items}, {"banners", Describe(request, kFaces)}}));
});

const Route effects("GET", "/korvandel/shop/goods/entryeffect", [](const Request& request) {
  Json items = Json::Array{};
  for (const std::string& id : BundleNames("effects"))
    items.Add(platform::WriteJson(OnSale<EntryEffectModel>(request, "effect " + id, EntryEffect(request, id))));
  return Ok(Json::Object{{"effects", items}, {"description", "How you come on stage when a battle begins."}});
});

// The percent that the player saw, as long as they last.
bool UseDiscount(const Request& request, int64_t off) {
  Discount& mine = DiscountOf(request);
  if (off != kOff || mine.left < 1 || request.Now() >= mine.end) return false;
  --mine.left;
  return true;
}

const Order purchase("/korvandel/shop/goods/purchase", [](const Request& request) {
  const Json& body = request.body;
  std::vector<std::string> things;
  int price = 0;
  const auto sells = [&](const Bundle& bundle) { return body["id"] == Json(bundle.id) && Offers(request, bundle); };
  const Bundle* bundle = nullptr;
  for (const auto offers : {std::span<const Bundle>(kBundles), std::span<const Bundle>(kFaces)})
    for (const Bundle& offer : offers)
      if (sells(offer)) bundle = &offer;
  if (bundle) {
    things = bundle->things;
    std::erase_if(things, [&](const std::string& thing) { return !Sells(request, thing) || Has(request, thing); });
    price = BundlePrice(request, *bundle);
  } else {
    for (const auto& [list, kind] :
         {std::pair("rids", "role "), {"dids", "decor "}, {"eids", "emoticon "}, {"efids", "effect "}})
      for (const Json& id : body[list].Items()) things.push_back(kind + id.String());
    for (std::string& thing : things)  // a decoration may be one for rooms
      if (thing.starts_with("decor ") && !Drawn(thing)) thing.replace(0, 5, "room");
    for (const std::string& thing : things) {
      if (!Sells(request, thing) || Has(request, thing)) return Refuse(6, "This is not for sale.");
      price += PriceOf(thing);
    }
    if (!body["off"].IsNull()) {
      if (!UseDiscount(request, body["off"].Int())) return Refuse(50, "The discount is over.");
      price = static_cast<int>((static_cast<float>(kOff) * -0.01f + 1) * static_cast<float>(price));
    }
  }
  if (things.empty()) return Refuse(6, "You have all of it.");
  if (body["diamond"].Int() != price) return Refuse(50, "The price has changed.");
  if (!Pay(request, PType::Diamond, price)) return TooPoor();
  Rewards bought;
  for (const std::string& thing : things) bought.push_back(Prize(request, thing));
  return Ok(Json::Object{{"cost", price}, {"rewards", Give(request, bought)}});
});

}  // namespace

int PriceOf(const std::string& thing) {
  constexpr std::pair<const char*, int> kPrices[] = {{"role snail_porter", 300},  // a newcomer's first one
                                                     {"role", 1200},
                                                     {"decor", 120},
                                                     {"room", 200},
                                                     {"emoticon", 120},
                                                     {"effect", 400},
                                                     {"box", 150}};
  for (const auto& [kind, price] : kPrices)
    if (thing.starts_with(kind)) return price;
  return 0;
}

bool Has(const Request& request, const std::string& thing) {
  std::string name = thing;
  std::ranges::replace(name, ' ', '/');
  return Owns(request, name);
}

}  // namespace game::devserver
