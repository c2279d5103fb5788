#include "songs/storaged_sprites_manager.h"

#include <algorithm>

#include "foundation/singleton.h"
#include "platform/http.h"

namespace game {
namespace {

constexpr int kTimeout = 30;  // s
constexpr size_t kKept = 32;  // about four screens of a list

// The pictures asked for last. Some are still on their way; all who want the same one share it.
class Pictures : public Singleton<Pictures> {
 public:
  Task<TexturePtr> Get(std::string url) {
    const auto known = std::ranges::find(latest_, url, &Picture::url);
    const Task<TexturePtr> load = known != latest_.end() ? known->load : Download(url);
    if (known != latest_.end()) latest_.erase(known);
    else if (latest_.size() == kKept) latest_.erase(latest_.begin());
    latest_.push_back({url, load});
    return load;
  }

 private:
  struct Picture {
    std::string url;
    Task<TexturePtr> load;
  };

  Task<TexturePtr> Download(std::string url) {
    try {
      const HttpResult reply = co_await Fetch({.url = url, .timeout = kTimeout});
      co_return co_await OnWorker([bytes = reply.body] { return Texture::Decode(bytes); });
    } catch (const std::exception&) {
      std::erase_if(latest_, [&](const Picture& picture) { return picture.url == url; });
      throw;
    }
  }

  std::vector<Picture> latest_;  // the newest at the end
};

// What an image waits for. Asking for another picture ends the wait.
class AwaitedPicture : public Component {
 public:
  Task<> waiting;
};

Task<> Load(Image image, CoverModel cover, std::function<void(TexturePtr)> arrived) {
  TexturePtr picture;
  try {
    picture = co_await StoragedSpritesManager::LoadTextureAsync(std::move(cover));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  if (image) arrived(std::move(picture));
}

void Show(Image image, const CoverModel& cover, std::function<void(TexturePtr)> arrived) {
  if (!image) return;
  Task<>& waiting = image.GetOrAdd<AwaitedPicture>()->waiting;
  waiting.Cancel();
  waiting = cover.URL().empty() ? Task<>() : Load(image, cover, std::move(arrived));
}

void ShowInPlaceOf(Image image, const CoverModel& cover, Object placeholder) {
  image.SetActive(false);
  placeholder.SetActive(true);
  Show(image, cover, [=](TexturePtr picture) {
    if (!picture) return;
    image.SetTexture(std::move(picture));
    image.SetActive(true);
    placeholder.SetActive(false);
  });
}

}  // namespace

void StoragedSpritesManager::LoadTexture(Image image, const StageMetaModel& stage, Object placeholder) {
  ShowInPlaceOf(image, stage.Cover, placeholder);
}
void StoragedSpritesManager::LoadStoryCover(Image image, const CoverModel& cover, Object placeholder) {
  ShowInPlaceOf(image, cover, placeholder);
}
void StoragedSpritesManager::LoadIconTexture(Image image, const StageMetaModel& stage, bool lit) {
  const ProgressIconModel icons = stage.ProgressIcon.value_or(ProgressIconModel());
  LoadTextureCommon(image, lit ? icons.Light : icons.Dark);
}

void StoragedSpritesManager::LoadTextureCommon(Image image, const CoverModel& cover, std::function<void(bool)> finished,
                                               Vec2 box) {
  Show(image, cover, [=](TexturePtr picture) {
    if (picture) {
      SizeAdjustment(image, {float(picture->Width()), float(picture->Height())}, box);
      image.SetTexture(picture);
      image.SetActive(true);
    }
    if (finished) finished(picture != nullptr);
  });
}

void StoragedSpritesManager::SizeAdjustment(Image image, Vec2 picture, Vec2 box) {
  if (box.x <= 0 || box.y <= 0 || picture.x <= 0 || picture.y <= 0) return;
  const float scale = std::min(box.y / picture.y, box.x / picture.x);
  image.SetSize({picture.x * scale, picture.y * scale});
}

Task<TexturePtr> StoragedSpritesManager::LoadTextureAsync(CoverModel cover) {
  if (cover.URL().empty()) co_return nullptr;
  co_return co_await Pictures::Instance().Get(cover.URL());
}

}  // namespace game
