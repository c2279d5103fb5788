#pragma once
// The sheet at the foot of the adventure tab. Closed it shows the way through the player's chapter; open, any chapter with
// its last rival and its prize.

#include "shell/screen_wipe.h"
#include "shell/widgets/items.h"
#include "solo/adventure/adventure.h"
#include "solo/adventure/section_bar.h"

namespace game {

class ChapterWindow : public View {
 public:
  void Show(int number);  // a known chapter
  void ShowNothing();     // there is none at all
  void Open(int number);  // slides up, with this chapter

 private:
  void Created() override;
  void Slide(bool open);
  Task<> Step(int way);
  bool Ready() const { return open_ && !moving_.Playing(); }

  Object sheet = ui("sheet");
  Button mask = ui("mask"), toggle = ui("toggle"), previous = ui("previous"), next = ui("next");
  Image cover = ui("cover");
  Text number = ui("number"), title = ui("title");
  SectionBar* bar = platform::Open<SectionBar>(ui("bar"));
  ItemSlot* prize = platform::Open<ItemSlot>(ui("prize"));

  int shown_ = 0;
  bool open_ = false;
  float closed_ = 0;  // the sheet's place
  Tween moving_;
};

}  // namespace game
