#include "devserver/wheel.h"

#include <algorithm>
#include <random>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/periods.h"
#include "devserver/prizes.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

struct Board {
  const char* title;
  std::vector<const char*> prizes;  // in their order on the ring; each is won once
};
const Board kBoards[] = {
    {"The Quay",
     {"decor paper_gull", "diamond 10", "emoticon wait", "diamond 15", "shield 1", "diamond 10", "box wave",
      "diamond 20", "booster 1", "diamond 15"}},
    {"The Market",
     {"decor soup_pot", "diamond 15", "emoticon hurry", "ticket 1", "diamond 20", "shield 1", "effect gull_post",
      "diamond 20", "booster 1", "diamond 25"}},
    {"The Last Lamp",
     {"role snail_porter", "diamond 20", "emoticon again", "ticket 1", "diamond 30", "shield 2", "decor small_lull",
      "diamond 30", "ticket 2", "diamond 40"}},
};

struct Goods {
  const char *id, *reward;
  int price, limit;
};
constexpr Goods kGoods[] = {{"diamonds", "diamond 20", 40, 20},
                            {"ticket", "ticket 1", 100, 5},
                            {"shield", "shield 1", 80, 5},
                            {"booster", "booster 1", 60, 5}};

struct Wheel {
  std::map<std::string, std::vector<std::string>> won;  // by board
  std::map<std::string, int> bought;
  void Json(JsonFields& f) { f("won", won)("bought", bought); }
};
struct Wheels : Periods<Wheel> {
  static constexpr const char* kKept = "wheel";
};
Wheel& WheelOf(const Request& request) { return request.Mine<Wheels>().Of(SeasonOf(request).number); }

std::string PidOf(size_t place) { return "prize" + std::to_string(place + 1); }
std::string IdOf(const Board& board) { return "board" + std::to_string(&board - kBoards + 1); }

std::vector<LotteryModelV2> DescribeBoards(const Request& request) {
  std::vector<LotteryModelV2> boards;
  for (const Board& board : kBoards) {
    const auto& won = WheelOf(request).won[IdOf(board)];
    LotteryModelV2 model{.ID = IdOf(board),
                         .Type = LotteryModelV2::LotteryType::SeasonLuckyLottery,
                         .Title = board.title,
                         .Payments = {{1, PType::SeasonActivePoint, kDrawPrice}},
                         .AdInterval = -1,
                         .OwnedProbabilityIDs = won};
    const int left = static_cast<int>(board.prizes.size() - won.size());
    for (size_t i = 0; i < board.prizes.size(); ++i) {
      const bool is_won = std::ranges::find(won, PidOf(i)) != won.end();
      model.Probabilities.push_back(
          {.Probability = is_won ? 0 : 100 / left,
           .Rewards = {is_won ? Prize(request, board.prizes[i]) : PrizeFor(request, board.prizes[i])},
           .Pid = PidOf(i),
           .Pos = static_cast<int>(i)});
    }
    boards.push_back(std::move(model));
  }
  return boards;
}

std::vector<CommonGoodsModel> DescribeGoods(const Request& request) {
  std::vector<CommonGoodsModel> goods;
  for (const Goods& good : kGoods)
    goods.push_back({.GID = good.id,
                     .PType = PType::SeasonActivePoint,
                     .Quantity = good.price,
                     .Reward = Prize(request, good.reward),
                     .PurchaseStatus = PurchaseStatus::LimitTimes,
                     .PurchaseLimit = good.limit,
                     .Purchased = WheelOf(request).bought[good.id]});
  return goods;
}

const Route rewards("GET", "/korvandel/battle/activity/rewards", [](const Request& request) {
  return Ok(
      platform::WriteJson(BattleActiveRewardsModel{DescribeBoards(request), DescribeGoods(request), std::nullopt}));
});

}  // namespace

std::optional<Trade> DrawBoard(const Request& request, const std::string& id) {
  static std::mt19937 dice{std::random_device{}()};
  for (const Board& board : kBoards) {
    auto& won = WheelOf(request).won[IdOf(board)];
    const bool finished = won.size() == board.prizes.size();
    if (IdOf(board) != id && !finished) return std::nullopt;  // the boards before come first
    if (IdOf(board) != id) continue;
    if (finished || !Pay(request, PType::SeasonActivePoint, kDrawPrice)) return std::nullopt;
    std::vector<size_t> left;
    for (size_t i = 0; i < board.prizes.size(); ++i)
      if (std::ranges::find(won, PidOf(i)) == won.end()) left.push_back(i);
    const size_t prize = left[dice() % left.size()];
    won.push_back(PidOf(prize));
    return Trade{{PrizeFor(request, board.prizes[prize])}, PidOf(prize), kDrawPrice};
  }
  return std::nullopt;
}

std::optional<Trade> BuyGoods(const Request& request, const std::string& id) {
  const Goods* good = std::ranges::find(kGoods, id, [](const Goods& entry) { return std::string(entry.id); });
  if (good == std::end(kGoods)) return std::nullopt;
  int& bought = WheelOf(request).bought[good->id];
  if (bought >= good->limit || !Pay(request, PType::SeasonActivePoint, good->price)) return std::nullopt;
  ++bought;
  return Trade{{Prize(request, good->reward)}, "", good->price};
}

}  // namespace game::devserver
