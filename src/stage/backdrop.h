#pragma once
// What lies behind the characters: one of the backgrounds that a song has.

#include "platform/tree/template.h"
#include "platform/video/video.h"

namespace game {

// Its film, if there is one, plays on the image "film" of the template, and fills the stage when there is no template.
struct Background {
  platform::TemplatePtr scene;
  std::string film;  // a path
};

class Backdrop {
 public:
  explicit Backdrop(std::vector<Background> choices);  // shows the first, or the one that every stage has
  void Show(int index);                                // one that there isn't changes nothing
  void Leave(Background place);                        // for one that the song hasn't; then it has no say any more
  platform::Object Shown() const { return places_[current_].made; }
  void SetPlaying(bool playing);  // films stand still with the song

 private:
  struct Place : Background {
    platform::Object made;  // while it shows; one with a film stays, so that no change waits for it
    platform::Ref<platform::VideoPlayer> player;
  };
  void AddFilm(Place& place);
  void Open(Place& place);
  std::vector<Place> places_;
  size_t current_ = 0;
  bool playing_ = true, left_ = false;
};

}  // namespace game
