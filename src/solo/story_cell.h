#pragma once
// A story as lists show it: its songs follow one another.

#include <memory>

#include "solo/cover_card.h"

namespace game {

class StoryCellView : public CoverCard {
 public:
  using Story = std::shared_ptr<StoryModel>;
  void Refresh(Story story);
  void SetSelectedHandler(std::function<void(const Story&)> action) { selected_ = std::move(action); }

 private:
  void ClickedCell() override {
    if (selected_ && story_) selected_(Story(story_));
  }

  Object clearImage = ui("clearImage");
  Text storyText = ui("storyText"), songNames = ui("songNames");
  Story story_;
  std::function<void(const Story&)> selected_;
};

}  // namespace game
