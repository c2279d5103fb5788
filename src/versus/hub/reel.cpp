#include "versus/hub/reel.h"

#include <cmath>

#include "foundation/sounds.h"
#include "roles/own_roles_manager.h"
#include "songs/pictures.h"

namespace game {
namespace {

constexpr float kStep = 330, kFace = 300;  // units
constexpr float kSpeed = 1400;             // a second
constexpr double kStopSeconds = 1.6;

}  // namespace

void Reel::Created() {
  const auto singers = OwnRolesManager::Instance().GetAniListByType(AniTypes::BF);
  for (int i = 0; i < kFaces; ++i) {
    faces_[i] = Image(Object::Make("face" + std::to_string(i), object));
    faces_[i].SetSize({kFace, kFace});
    if (!singers.empty()) Pictures::Show(faces_[i], singers[i % singers.size()]->Role.Icon);
  }
}

void Reel::Frame() {
  if (!stopping_) way_ += kSpeed * static_cast<float>(FrameTime());
  Place();
}

void Reel::Place() {
  const int passed = static_cast<int>(way_ / kStep);
  if (std::exchange(passed_, passed) != passed) SEPlayer::Instance().PlayOneShot("SE_Click");
  constexpr float ring = kStep * kFaces;
  for (int i = 0; i < kFaces; ++i) {
    const float x = std::remainder(kStep * static_cast<float>(i) - way_, ring);
    faces_[i].SetPosition({x, 0});
    faces_[i].SetScale(1.2f - std::min(0.45f, std::abs(x) / 1200));
  }
}

// Whoever is farthest away becomes the rival, and comes round.
Task<> Reel::StopAt(CoverModel rival) {
  const int next = static_cast<int>(std::lround(way_ / kStep)) + kFaces / 2;
  Pictures::Show(faces_[next % kFaces], rival);
  stopping_ = true;
  co_await TweenTo(
      this, [this] { return way_; }, [this](float way) { way_ = way; }, kStep * static_cast<float>(next), kStopSeconds,
      Ease::OutCubic);
}

}  // namespace game
