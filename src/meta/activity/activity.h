#pragma once
// Points that tasks pay, and that a wheel and goods take. Every season has such an activity, a festival is another one.
// Its manager holds it:
//
//   Activity activity{{.points = RewardType::ActivePoint, .pays = PType::SeasonActivePoint, .dots = "versus/points"}};
//
// Widgets: TaskList (meta/tasks/task_rows.h), PoolView (meta/shop/pool_view.h), GoodsRow (beside this file).

#include "meta/shop/shop_manager.h"
#include "models/season.h"
#include "models/task.h"

namespace game {

class Activity : public Owner, public PoolSource {
 public:
  struct Kind {
    RewardType points;            // what its tasks pay
    PType pays;                   // the same as a price
    const char* dots;             // below it: "/tasks", "/signin", "/wheel"
    const char* entry = nullptr;  // where the season tells of it; none: among its own entries
  };
  explicit Activity(Kind kind);
  ~Activity() override { EndTasks(); }

  struct Entry {  // as the season tells it
    using Hint = VSSeasonModel::HintStatus;
    std::string id;             // of a festival
    std::optional<int> points;  // none: there is no such activity
    int cost = -1, type = 0;    // of a draw; below 0: there is no wheel
    Hint tasks = Hint::NotShow, signin = Hint::NotShow;
    bool HasWheel() const { return cost >= 0 && type != 2; }
    bool HasDays() const { return type != 1; }
    void Json(JsonFields& f) {
      f("activity_id", id)("active_point", points)("lottery_cost", cost)("type", type);
      f("task_status", tasks)("signin_status", signin);
    }
  };
  const Kind kind;
  Entry Now;
  Value<int> Points = 0;
  Signal<> Changed;  // of the lists below, and of the season
  Signal<> Over;     // another one has begun: what shows this one closes

  enum Part { TaskPart, SignInPart, WheelPart, StallPart };  // the season's own has the first and the third
  Task<> Fetch(Part part);                                   // throws
  BattleActivePointTaskModel Tasks;
  std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel> SignIn;
  BattleActiveRewardsModel Prizes;  // boards, and what whoever has won them all can buy
  std::vector<CommonGoodsModel> Stall;

  // Empty when nothing came of it: the player has been told. Either way its part is fetched anew.
  Task<Rewards> Claim(std::string task, Part part = TaskPart);
  Task<Rewards> Buy(CommonGoodsModel goods, Part part = WheelPart);

  LotteryModelV2* Pool(const std::string& id) override;
  Task<std::vector<Won>> Draw(std::string pool, PaymentModel payment) override;
  void Revealed() override { Refresh(WheelPart); }

 private:
  enum class Asked { Task = 1, Pool, Goods };
  Task<std::optional<Receipt>> Post(Asked what, std::string id, int cost);
  Task<> Refresh(Part part);
  Task<> RenewTasks();  // and the days, when the first of them are over
  void Read();
  void ShowDot(const char* name, bool shines) const;
  void ShowWheelDot() const;
  std::optional<int> LeastPrice() const;  // of what can be had now
  int season_ = 0;
  Task<> renews_;
};

}  // namespace game
