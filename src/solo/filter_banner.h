#pragma once
// The banner of a song filter: its pictures follow one another, a tap opens its page.

#include "models/stage.h"
#include "platform/tree/view.h"

namespace game {

class FilterBanner : public View {
 public:
  static constexpr float kHeight = 400;
  void Refresh(EntryModel entry);  // the same entry again goes on where it was

 private:
  void Created() override;
  Task<> Render();

  Button clickButton = ui("clickButton");
  Image bg1 = ui("bg1"), bg2 = ui("bg2");  // the front one fades away from the next picture
  EntryModel entry_;
  size_t front_ = 0;
  Task<> showing_;
};

}  // namespace game
