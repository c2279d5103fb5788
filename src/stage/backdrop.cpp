#include "stage/backdrop.h"

#include <algorithm>

#include "platform/draw/screen.h"
#include "platform/ui/widgets.h"

namespace game {
using namespace platform;

static constexpr int kLayer = -10;  // where a template does not say it

// Where more is seen than a place is drawn for, on a tall or a wide screen or from further away, it grows from its floor.
struct Covering : Component {
  void Late() override {
    constexpr float kSide = 4.6f, kTop = 8.2f, kBottom = -7.2f, kFloor = 1.3f;
    const Camera* camera = Camera::Main();
    if (!camera) return;
    const Transform seen = camera->ToScreen().Inverse();
    const Vec2 least = seen * Vec2(), most = seen * ScreenSize();
    const float size = std::max({1.f, -least.x / kSide, most.x / kSide, (most.y - kFloor) / (kTop - kFloor),
                                 (kFloor - least.y) / (kFloor - kBottom)});
    object.SetScale(scale * size);
    object.SetPosition({place.x * size, kFloor + (place.y - kFloor) * size});
  }
  const Vec2 scale = object.Scale(), place = object.Position();
};

static Object Make(const TemplatePtr& scene) {
  if (!scene) return {};
  const Object made = scene->Make();
  if (!made.node()->sorted) made.SetSorting(kLayer);
  made.Add<Covering>();
  return made;
}

Backdrop::Backdrop(std::vector<Background> choices) {
  if (choices.empty()) choices.emplace_back();
  for (Background& choice : choices) places_.push_back({std::move(choice)});
  for (Place& place : places_)
    if (!place.film.empty()) AddFilm(place);
  Open(places_[0]);
}

// The song has the sound. A film that can't be played leaves the template as it is.
void Backdrop::AddFilm(Place& place) {
  place.made = Make(place.scene ? place.scene : Template::Find("BG_film"));
  place.made.SetActive(false);
  const Image frame(place.made.Find("film"));
  if (!frame) return;
  auto* player = frame.Add<VideoPlayer>();
  player->prepared.Subscribe(player, [frame] { frame.SetActive(true); });
  player->SetLoop(true);
  player->sound.SetMute(true);
  player->SetSource(place.film);
  place.player = player;
}

void Backdrop::Open(Place& place) {
  if (!place.made) place.made = Make(place.scene ? place.scene : Template::Find("BG_default"));
  place.made.SetActive(true);
  if (place.player && playing_) place.player->Play();
}

void Backdrop::Leave(Background place) {
  places_.push_back({std::move(place)});
  if (!places_.back().film.empty()) AddFilm(places_.back());
  left_ = false;
  Show(int(places_.size()) - 1);
  left_ = true;
}

void Backdrop::Show(int index) {
  if (left_ || index < 0 || size_t(index) >= places_.size() || size_t(index) == current_) return;
  Place& last = places_[current_];
  if (last.player) last.player->Stop();
  last.film.empty() ? last.made.Destroy() : last.made.SetActive(false);
  current_ = size_t(index);
  Open(places_[current_]);
}

void Backdrop::SetPlaying(bool playing) {
  playing_ = playing;
  VideoPlayer* const film = places_[current_].player.Get();
  if (film) playing ? film->Play() : film->Pause();
}

}  // namespace game
