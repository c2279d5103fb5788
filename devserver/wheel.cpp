#include "devserver/wheel.h"

#include <algorithm>
#include <climits>
#include <random>

#include "devserver/belongings.h"
#include "devserver/periods.h"
#include "devserver/prizes.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

const std::vector<Goods> kGoods = {{"diamonds", "diamond 20", 40, 20},
                                   {"ticket", "ticket 1", 100, 5},
                                   {"shield", "shield 1", 80, 5},
                                   {"booster", "booster 1", 60, 5}};

PrizeStall Stall(std::vector<Board> boards) {
  return {std::move(boards), kGoods, PType::SeasonActivePoint, kDrawPrice,
          LotteryModelV2::LotteryType::SeasonLuckyLottery};
}
// By season. Who won all in the last one finds something new.
const PrizeStall kStalls[] = {
    Stall({{"board1",
            "The Quay",
            {"decor paper_gull", "diamond 10", "emoticon wait", "diamond 15", "shield 1", "diamond 10", "box wave",
             "diamond 20", "booster 1", "diamond 15"}},
           {"board2",
            "The Market",
            {"decor soup_pot", "diamond 15", "emoticon hurry", "ticket 1", "diamond 20", "shield 1", "effect gull_post",
             "diamond 20", "booster 1", "diamond 25"}},
           {"board3",
            "The Last Lamp",
            {"role snail_porter", "diamond 20", "emoticon again", "ticket 1", "diamond 30", "shield 2",
             "decor rain_for_one", "diamond 30", "ticket 2", "diamond 40"}}}),
    Stall({{"board1",
            "The Quay",
            {"decor tin_walker", "diamond 10", "emoticon thanks", "diamond 15", "shield 1", "diamond 10",
             "box piano_keys", "diamond 20", "booster 1", "diamond 15"}},
           {"board2",
            "The Market",
            {"decor street_organ", "diamond 15", "emoticon laughing", "ticket 1", "diamond 20", "shield 1",
             "effect lights_on", "diamond 20", "booster 1", "diamond 25"}},
           {"board3",
            "The Last Lamp",
            {"role snail_porter", "diamond 20", "emoticon thinking", "ticket 1", "diamond 30", "shield 2",
             "decor tiny_crowd", "diamond 30", "ticket 2", "diamond 40"}}})};
const PrizeStall& StallOf(const Request& request) { return OfSeason(kStalls, SeasonOf(request).number); }

struct Wheels : Periods<Wheel> {
  static constexpr const char* kKept = "wheel";
};
Wheel& WheelOf(const Request& request) { return request.Mine<Wheels>().Of(SeasonOf(request).number); }

std::string PidOf(size_t place) { return "prize" + std::to_string(place + 1); }

const Route rewards("GET", "/korvandel/battle/activity/rewards", [](const Request& request) {
  if (const Activity* other = Activity::Find(request.Query("activity_id"))) return Ok(other->rewards(request));
  return Ok(platform::WriteJson(BattleActiveRewardsModel{DescribeBoards(request, StallOf(request), WheelOf(request)),
                                                         DescribeGoods(request, StallOf(request), WheelOf(request)),
                                                         std::nullopt}));
});

const SeasonPart price([](const Request& request, Json& season) {
  const PrizeStall& stall = StallOf(request);
  season.Set("lottery_cost", NextPrice(stall, WheelOf(request), stall.goods));
});

}  // namespace

std::vector<LotteryModelV2> DescribeBoards(const Request& request, const PrizeStall& stall, const Wheel& mine) {
  std::vector<LotteryModelV2> boards;
  for (const Board& board : stall.boards) {
    const auto found = mine.won.find(board.id);
    const std::vector<std::string> won = found == mine.won.end() ? std::vector<std::string>() : found->second;
    LotteryModelV2 model{.ID = board.id,
                         .Type = stall.type,
                         .Title = board.title,
                         .Payments = {{1, stall.pays, stall.draw}},
                         .AdInterval = -1,
                         .OwnedProbabilityIDs = won};
    const int left = static_cast<int>(board.prizes.size() - won.size());
    for (size_t i = 0; i < board.prizes.size(); ++i) {
      const bool is_won = std::ranges::find(won, PidOf(i)) != won.end();
      model.Probabilities.push_back({.Probability = is_won ? 0 : 100 / left,
                                     .Rewards = {PrizeFor(request, board.prizes[i], is_won)},
                                     .Pid = PidOf(i),
                                     .Pos = static_cast<int>(i)});
    }
    boards.push_back(std::move(model));
  }
  return boards;
}

std::vector<CommonGoodsModel> DescribeGoods(const Request& request, const PrizeStall& stall, const Wheel& mine) {
  std::vector<CommonGoodsModel> goods;
  for (const Goods& good : stall.goods) {
    const auto found = mine.bought.find(good.id);
    const int bought = found == mine.bought.end() ? 0 : found->second;
    goods.push_back({.GID = good.id,
                     .PType = stall.pays,
                     .Quantity = good.price,
                     .Reward = PrizeFor(request, good.reward, bought >= good.limit),
                     .PurchaseStatus = PurchaseStatus::LimitTimes,
                     .PurchaseLimit = good.limit,
                     .Purchased = bought});
  }
  return goods;
}

std::optional<Trade> DrawBoard(const Request& request, const PrizeStall& stall, Wheel& mine, const std::string& id) {
  static std::mt19937 dice{std::random_device{}()};
  for (const Board& board : stall.boards) {
    auto& won = mine.won[board.id];
    const bool finished = won.size() == board.prizes.size();
    if (board.id != id && !finished) return std::nullopt;  // the boards before come first
    if (board.id != id) continue;
    if (finished || !Pay(request, stall.pays, stall.draw)) return std::nullopt;
    std::vector<size_t> left;
    for (size_t i = 0; i < board.prizes.size(); ++i)
      if (std::ranges::find(won, PidOf(i)) == won.end()) left.push_back(i);
    const size_t prize = left[dice() % left.size()];
    won.push_back(PidOf(prize));
    return Trade{{PrizeFor(request, board.prizes[prize])}, PidOf(prize), stall.draw};
  }
  return std::nullopt;
}

std::optional<Trade> BuyGoods(const Request& request, const PrizeStall& stall, Wheel& mine, const std::string& id) {
  const auto good = std::ranges::find(stall.goods, id, &Goods::id);
  if (good == stall.goods.end()) return std::nullopt;
  int& bought = mine.bought[good->id];
  if (bought >= good->limit || !Pay(request, stall.pays, good->price)) return std::nullopt;
  ++bought;
  return Trade{{PrizeFor(request, good->reward)}, "", good->price};
}

int NextPrice(const PrizeStall& stall, const Wheel& mine, const std::vector<Goods>& goods) {
  for (const Board& board : stall.boards)
    if (const auto won = mine.won.find(board.id); won == mine.won.end() || won->second.size() < board.prizes.size())
      return stall.draw;
  int least = INT_MAX;
  for (const Goods& good : goods)
    if (const auto bought = mine.bought.find(good.id); bought == mine.bought.end() || bought->second < good.limit)
      least = std::min(least, good.price);
  return least;
}

std::optional<Trade> TradeAtWheel(const Request& request, ClaimKind kind, const std::string& id) {
  Wheel& mine = WheelOf(request);
  if (kind == ClaimKind::Draw) return DrawBoard(request, StallOf(request), mine, id);
  return kind == ClaimKind::Goods ? BuyGoods(request, StallOf(request), mine, id) : std::nullopt;
}

}  // namespace game::devserver
