#pragma once
// Boards of prizes that season points draw from, each prize once. When all of one are won, the next one opens.

#include "platform/ui/controls.h"
#include "shell/widgets/items.h"

namespace game {

class PrizeBoards : public View {
 public:
  void Open(int board);  // -1: the first with something left
  void Refresh();

 private:
  void Created() override;
  void Show(size_t board);
  void ShowPrize(size_t place);
  bool Won(size_t place) const;
  int Price() const;
  Task<> Draw();
  Task<> RunTo(std::string prize);

  Object tabs = ui("tabs"), grid = ui("grid"), odds = ui("odds");
  ItemSlot* shown = game::Open<ItemSlot>(ui("shown"));
  Button draw = ui("draw");
  std::vector<ItemSlot*> slots;
  LotteryModelV2 board;  // its prizes in their order on the ring
  size_t number = 0;
  bool running = false;
};

}  // namespace game
