#pragma once
// The way through a chapter: a lamp for each section, a gift at its end.

#include "models/adventure.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"

namespace game {

class SectionBar : public platform::View {
 public:
  void Show(const AdventureChapter& chapter, int passed, bool here);  // here: the player stands before the next one
  platform::Tween RunToEnd(double seconds);                           // and lights the lamps on its way

 private:
  platform::Image bar = ui("bar");
  platform::Object marks = ui("marks"), gift = ui("gift");
};

}  // namespace game
