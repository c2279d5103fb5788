#include "solo/story_cell.h"

namespace game {
namespace {
constexpr size_t kNames = 3;  // that have room
}

void StoryCellView::Refresh(Story story) {
  story_ = std::move(story);
  if (!story_) return;
  ShowCover(story_->Cover);
  ShowLock(story_->Restriction);
  storyText = story_->Title;
  std::string names;
  const auto stages = story_->ChildStages();
  for (size_t i = 0; i < std::min(kNames, stages.size()); ++i) names += (i ? "\n" : "") + stages[i]->MetaModel.Title;
  songNames = names;
  clearImage.SetActive(story_->Achievement.TopProgress.value_or(0) >= 100);
}

}  // namespace game
