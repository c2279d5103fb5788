#pragma once
// A way to draw, with its price: diamonds, tickets where the pool takes them and the player has enough, or nothing once
// in a while.

#include "foundation/time_left.h"
#include "models/lottery.h"
#include "shell/widgets/items.h"

namespace game {

class DrawButton : public View {
 public:
  using Draw = std::function<Task<>(PaymentModel)>;
  void Show(const PaymentModel& payment, bool takes_tickets, Draw draw);

 private:
  void Created() override;
  void Refresh();
  Task<> Press();
  PaymentModel Payment() const;  // as it is paid now

  PaymentModel payment_;
  bool takes_tickets_ = false;
  Draw draw_;
  Text caption = ui("caption");
  TimeLeft wait = ui("wait");
  PriceTag* price = Open<PriceTag>(ui("price"));
};

}  // namespace game
