#pragma once
// What the rows of songs and stories share: a card with a cover, which lends it its colour, and the one button that
// plays or, on what is still locked, unlocks. The whole card answers as its button does.

#include <functional>

#include "models/stage.h"
#include "platform/tree/view.h"

namespace game {

class CoverCard : public View {
 public:
  static constexpr float kHeight = 236;  // with the gap below it

 protected:
  void Created() override;
  virtual void ClickedCell() = 0;
  void ShowCover(const CoverModel& cover);
  void ShowLock(const std::optional<RestrictionModel>& lock);  // without a record it counts as locked

 private:
  void Tint(Color color, float share);

  Image card_ = ui("card"), coverIcon_ = ui("coverIcon");
  Object defaultCoverImage_ = ui("defaultCoverImage");
  Button play_ = ui("play"), ad_ = ui("ad"), surface_ = ui("surface");
};

}  // namespace game
