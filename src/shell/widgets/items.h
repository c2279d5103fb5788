#pragma once
// A place for anything that a player can own or win. A screen gives it an object of its layout:
//
//   ItemSlot* prize = Open<ItemSlot>(ui("prize"));
//   prize->Show(reward);

#include "platform/tree/view.h"
#include "shell/purse.h"

namespace game {

struct ProgressModel;

class ItemSlot : public View {
 public:
  void Show(const ItemLook& look);  // its picture comes when it is there; a later call wins
  void Show(const RewardModel& reward) { Show(LookOf(reward)); }
  void ShowState(std::string_view name);  // "claimable", "received", "owned", "locked", "": this child of `states`

 private:
  Image frame = ui("frame"), light = ui("light"), cover = ui("cover"), amount = ui("amount");
  Object drawing = ui("drawing"), states = ui("states");
  Text name = ui("name"), count = ui("count");
  ItemLook shown_;
};

void ShowTags(Object card, const ItemLook& look);  // how rare it is, and its badge: its images "label" and "badge"

void ShowGifts(Object row, const Rewards& rewards);  // small ones, each kind once; without any the row hides

class PriceTag : public View {  // what something costs, in the middle of its place
 public:
  void Show(PType type, int amount, int before = 0);  // before: without the reduction

 private:
  Object coin = ui("coin"), drawing = ui("drawing");
  Text amount = ui("amount"), before = ui("before");
};

class GuaranteeBar : public View {  // of a lottery: so many draws until the prize is certain
 public:
  void Show(const std::optional<ProgressModel>& progress);  // hides itself when it doesn't run

 private:
  Image cover = ui("cover"), bar = ui("bar");
  Text count = ui("count");
};

}  // namespace game
