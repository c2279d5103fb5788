#pragma once
// Boards of prizes that are drawn for points, one board after the other, and goods for what is left. A season has such a
// stall, a festival another one.

#include "devserver/server.h"
#include "models/lottery.h"
#include "models/shop.h"
#include "platform/run/registry.h"

namespace game::devserver {

constexpr int kDrawPrice = 30;  // season points

struct Board {
  std::string id, title;
  std::vector<const char*> prizes;  // in their order on the ring; each is won once
};
struct Goods {
  std::string id;
  const char* reward;
  int price, limit;
};
struct PrizeStall {
  std::vector<Board> boards;
  std::vector<Goods> goods;
  PType pays;
  int draw;
  LotteryModelV2::LotteryType type;
};
struct Wheel {                                          // what a player has got there
  std::map<std::string, std::vector<std::string>> won;  // by board
  std::map<std::string, int> bought;
  void Json(JsonFields& f) { f("won", won)("bought", bought); }
};
std::vector<LotteryModelV2> DescribeBoards(const Request& request, const PrizeStall& stall, const Wheel& mine);
std::vector<CommonGoodsModel> DescribeGoods(const Request& request, const PrizeStall& stall, const Wheel& mine);

struct Trade {
  Rewards rewards;
  std::string pid;  // of the prize
  int cost = 0;
};
// None when there is nothing to draw, or too few points.
std::optional<Trade> DrawBoard(const Request& request, const PrizeStall& stall, Wheel& mine, const std::string& id);
std::optional<Trade> BuyGoods(const Request& request, const PrizeStall& stall, Wheel& mine, const std::string& id);
// Of a draw; once all is won, of the cheapest of these goods. INT_MAX: nothing is left to pay for.
int NextPrice(const PrizeStall& stall, const Wheel& mine, const std::vector<Goods>& goods);

enum class ClaimKind { Task = 1, Draw, Goods };  // numbers of the game's requests
std::optional<Trade> TradeAtWheel(const Request& request, ClaimKind kind, const std::string& id);  // the season's

// What has tasks and prizes beside the season's, under the same paths. By its "activity_id".
struct Activity : platform::Registered<Activity> {
  Json (*tasks)(const Request&);
  Json (*rewards)(const Request&);
  std::optional<Trade> (*claim)(const Request&, ClaimKind kind, const std::string& id);
};

}  // namespace game::devserver
