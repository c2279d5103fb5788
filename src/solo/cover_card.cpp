#include "solo/cover_card.h"

#include <algorithm>

#include "songs/pictures.h"

namespace game {
namespace {

constexpr float kTouchedAlpha = 0.07f, kCoverShare = 0.3f;

// What a picture looks like from afar: the mean of its pixels, where the colourful ones count most.
Color MainColor(const Texture& picture) {
  constexpr int kSteps = 16;  // samples along each side
  float red = 0, green = 0, blue = 0, all = 0;
  for (int i = 0; i < kSteps * kSteps; ++i) {
    const int x = picture.Width() * (i % kSteps) / kSteps, y = picture.Height() * (i / kSteps) / kSteps;
    const uint8_t* pixel = &picture.Pixels()[(size_t(y) * picture.Width() + x) * 4];
    const auto [low, high] = std::minmax({pixel[0], pixel[1], pixel[2]});
    const float weight = 1 + float(high - low);
    red += weight * pixel[0];
    green += weight * pixel[1];
    blue += weight * pixel[2];
    all += weight * 255;
  }
  return {red / all, green / all, blue / all};
}

}  // namespace

void CoverCard::Created() {
  for (const Button& button : {play_, ad_, surface_}) button.OnClick([this] { ClickedCell(); });
  surface_.part()->pressed.Subscribe(this, [this] { surface_.SetGraphicColor(Color().WithAlpha(kTouchedAlpha)); });
  surface_.part()->released.Subscribe(this, [this] { surface_.SetGraphicColor(Color().WithAlpha(0)); });
}

void CoverCard::Tint(Color color, float share) {
  card_.SetColor(Mix(StyleColor("raised"), color, share));
  card_.part()->lower = Mix(StyleColor("panel"), color, share / 3);
}

void CoverCard::ShowCover(const CoverModel& cover) {
  Tint({}, 0);
  coverIcon_.SetActive(false);
  defaultCoverImage_.SetActive(true);
  Pictures::Load(coverIcon_, cover, [this](bool arrived) {
    if (!arrived) return;
    defaultCoverImage_.SetActive(false);
    Tint(MainColor(*coverIcon_.Sprite()->texture), kCoverShare);
  });
}

void CoverCard::ShowLock(const std::optional<RestrictionModel>& lock) {
  const bool unlocked = lock && lock->UnlockStatus;
  play_.SetActive(unlocked);
  ad_.SetActive(!unlocked);
}

}  // namespace game
