#pragma once
// A place for anything that a player can own or win. A screen gives it an object of its layout:
//
//   ItemSlot* prize = Open<ItemSlot>(ui("prize"));
//   prize->Show(reward);

#include "shell/purse.h"

namespace game {

class ItemSlot : public View {
 public:
  void Show(const ItemLook& look);  // its picture comes when it is there; a later call wins
  void Show(const RewardModel& reward) { Show(LookOf(reward)); }
  void Clear();
  void ShowState(std::string_view name);  // "claimable", "received", "locked", "owned", "": this child of `states`

 private:
  Image frame = ui("frame"), cover = ui("cover");
  Object drawing = ui("drawing"), badge = ui("badge"), states = ui("states");
  Text name = ui("name"), count = ui("count");
};

}  // namespace game
