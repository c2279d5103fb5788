/*
 * Loads pictures through the web cache and puts them into images, with one wait per image kept in
 * a component on it. Both ways of showing go through Ask, which ends the earlier wait and starts
 * Fetch. Fetch hands the picture, or null after a failure, to the callback.
 */
#include "songs/pictures.h"

#include <algorithm>

#include "content/web_cache.h"

namespace game {
namespace {

// What an image waits for. Asking for another picture ends the wait.
class AwaitedPicture : public Component {
 public:
  Task<> waiting;
};

// The parameters are values because the coroutine outlives the call that started it.
Task<> Fetch(Image image, CoverModel cover, std::function<void(TexturePtr)> arrived) {
  TexturePtr picture;
  try {
    picture = co_await Pictures::Load(std::move(cover));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  // The image may have gone while the picture was on its way.
  if (image) arrived(std::move(picture));
}

void Ask(Image image, const CoverModel& cover, std::function<void(TexturePtr)> arrived) {
  if (!image) return;
  if (!image.Sprite()) image.SetEnabled(false);  // else it would be a white area
  Task<>& waiting = image.GetOrAdd<AwaitedPicture>()->waiting;
  // Ended even if the new cover has no address, so that an older picture can't arrive late.
  waiting.Cancel();
  waiting = cover.URL().empty() ? Task<>() : Fetch(image, cover, std::move(arrived));
}

}  // namespace

void Pictures::Show(Image image, const CoverModel& cover, Object placeholder) {
  image.SetActive(false);
  placeholder.SetActive(true);
  Ask(image, cover, [=](TexturePtr picture) {
    if (!picture) return;
    image.SetTexture(std::move(picture));
    image.SetActive(true);
    placeholder.SetActive(false);
  });
}

void Pictures::Load(Image image, const CoverModel& cover, std::function<void(bool)> finished, Vec2 box) {
  Ask(image, cover, [=](TexturePtr picture) {
    if (picture) {
      Fit(image, {float(picture->Width()), float(picture->Height())}, box);
      image.SetTexture(picture);
      image.SetActive(true);
    }
    if (finished) finished(picture != nullptr);
  });
}

void Pictures::Fit(Image image, Vec2 picture, Vec2 box) {
  if (box.x <= 0 || box.y <= 0 || picture.x <= 0 || picture.y <= 0) return;
  // The smaller ratio wins: 400 by 200 in a box of 100 by 100 gives 0.25, so 100 by 50.
  const float scale = std::min(box.y / picture.y, box.x / picture.x);
  image.SetSize({picture.x * scale, picture.y * scale});
}

Task<TexturePtr> Pictures::Load(CoverModel cover) {
  if (cover.URL().empty()) co_return nullptr;
  co_return co_await WebCacher::Load(cover.URL());
}

}  // namespace game
