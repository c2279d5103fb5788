#pragma once
// The heart that makes a song the player's favourite, or no longer. In a layout "use FavoriteButton right=24", in the
// view:
//
//   FavoriteButton* heart = Object(ui("FavoriteButton")).Add<FavoriteButton>();
//   heart->Show(song, "v2_home_song_list");

#include <functional>

#include "models/stage.h"
#include "platform/tree/view.h"

namespace game {

class FavoriteButton : public View {
 public:
  void Show(const IFavoriteSids& song, std::string event, bool inner = false);  // inner: this version alone

 private:
  void Created() override;
  Task<> Toggle();
  void Light(bool on);

  Image heart = ui("heart");
  std::vector<std::string> sids_;
  std::string event_;  // in the log; without one it leaves no trace
  bool on_ = false;
};

}  // namespace game
