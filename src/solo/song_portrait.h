#pragma once
// One song, large, as dialogs show it. In the view:
//
//   SongPortrait* song = Open<SongPortrait>(ui("song"));
//   song->Show(stage);

#include "shell/widgets/difficulty.h"
#include "solo/favorite_button.h"

namespace game {

class SongPortrait : public View {
 public:
  void Show(const StageModel& song);
  void Show(const StoryModel& story);

 private:
  Image coverIcon = ui("coverIcon");
  Object defaultCover = ui("defaultCover");
  Text songText = ui("songText"), artistText = ui("artistText");
  DifficultyBadge* badge = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  FavoriteButton* heart = Object(ui("FavoriteButton")).Add<FavoriteButton>();
};

}  // namespace game
