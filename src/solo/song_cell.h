#pragma once
// A song as lists show it: cover, title, artist, difficulty, stars, and the one button that plays or unlocks it.
//
//   auto* row = Open<SongCellView>(parent);   // 236 high and as wide as its parent; in a list: Take<SongCellView>()
//   row->SetSelectedHandler([this](const SongCellView::Song& song) { Play(song); });
//   row->Refresh(song);                       // sets everything, also on a row that showed another song
//
// A song with other versions shows the stars of all of them. One that shall stand for itself comes without them.

#include <memory>

#include "shell/widgets/difficulty.h"
#include "solo/cover_card.h"
#include "solo/favorite_button.h"

namespace game {

int StarsOf(const StageModel& stage);  // 0 to 3, for the best progress

class SongCellView : public CoverCard {
 public:
  using Song = std::shared_ptr<StageModel>;
  void Refresh(Song song, const char* event = "v2_home_song_list");
  void SetSelectedHandler(std::function<void(const Song&)> action) { selected_ = std::move(action); }

 private:
  void ClickedCell() override {
    if (selected_ && song_) selected_(Song(song_));
  }
  void RefreshStars();
  void Light(Image star, bool lit);

  Object hotTag = ui("hotTag"), newTag = ui("newTag"), stars = ui("stars");
  Text songText = ui("songText"), artistText = ui("artistText"), starNumberText = ui("starNumberText");
  Image starList[3] = {ui("star0"), ui("star1"), ui("star2")};
  FavoriteButton* heart = Object(ui("FavoriteButton")).Add<FavoriteButton>();
  DifficultyBadge* badge = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();

  Song song_;
  SpritePtr star_ = starList[0].Sprite();
  std::function<void(const Song&)> selected_;
};

}  // namespace game
