#pragma once
// Boards of prizes that an activity's points draw from, each prize once. When all of one are won, the next one opens.

#include "meta/activity/activity.h"
#include "meta/shop/pool_view.h"

namespace game {

class SeasonWheel : public View {
 public:
  void Open(int board);  // -1: the first with something left

 private:
  void Created() override;
  void Show(size_t board);
  void Follow();
  Object tabs = ui("tabs"), open = ui("open");
  Text locked = ui("locked");
  PoolView* pool = Object(ui("pool")).Add<PoolView>();
  size_t shown = 0;
  bool won = false;  // all of it
};

}  // namespace game
