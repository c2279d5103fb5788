#pragma once
// A song as lists show it: cover, title, artist, difficulty, stars, and the one button that plays or unlocks it.
//
//   auto* row = Open<SongCellView>(parent);   // 236 high and as wide as its parent; in a list: Take<SongCellView>()
//   row->SetSelectedHandler([this](const SongCellView::Song& song) { Play(song); });
//   row->Refresh(song);                       // sets everything, also on a row that showed another song
//
// A song with other versions shows the stars of all of them. One that shall stand for itself comes without them.

#include <memory>

#include "models/stage.h"
#include "platform/widgets.h"
#include "solo/difficulty.h"

namespace game {

int StarsOf(const StageModel& stage);  // 0 to 3, for the best progress

class SongCellView : public View {
 public:
  using Song = std::shared_ptr<StageModel>;
  static constexpr float kHeight = 236;

  void Refresh(Song song);
  void SetSelectedHandler(std::function<void(const Song&)> action) { selected_ = std::move(action); }

 protected:
  void Created() override;

 private:
  void RefreshStars();
  void Light(Image star, bool lit);
  void ShowCover();

  Image card = ui("card"), coverIcon = ui("coverIcon");
  Object defaultCover = ui("defaultCoverImage"), hotTag = ui("hotTag"), newTag = ui("newTag"), stars = ui("stars");
  Text songText = ui("songText"), artistText = ui("artistText"), starNumberText = ui("starNumberText");
  Image starList[3] = {ui("star0"), ui("star1"), ui("star2")};
  Button play = ui("play"), ad = ui("ad"), surface = ui("surface");
  DifficultyBadge* badge = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();

  Song song_;
  SpritePtr star_ = starList[0].Sprite();
  std::function<void(const Song&)> selected_;
};

}  // namespace game
