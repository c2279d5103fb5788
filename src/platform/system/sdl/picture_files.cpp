#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <stdexcept>

#include "platform/draw/draw.h"

namespace platform {

namespace {

struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

}  // namespace

TexturePtr Texture::Decode(std::string_view bytes) {
  const Surface read(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1));
  const Surface picture(read ? SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr);
  if (!picture) {
    SDL_TLSCleanup();  // the error's text would outlive a worker thread
    return nullptr;
  }
  std::vector<uint8_t> pixels;
  pixels.reserve(size_t(picture->w) * picture->h * 4);
  for (int y = 0; y < picture->h; ++y) {
    const auto* row = static_cast<const uint8_t*>(picture->pixels) + size_t(y) * picture->pitch;
    for (const uint8_t* p = row; p < row + picture->w * 4; p += 4)
      for (const int part : {p[0] * p[3], p[1] * p[3], p[2] * p[3], p[3] * 255})
        pixels.push_back(uint8_t((part + 127) / 255));
  }
  return std::make_shared<Texture>(picture->w, picture->h, std::move(pixels));
}

void SavePicture(const Texture& picture, const std::string& png_file) {
  auto pixels = picture.Pixels();
  for (size_t i = 0; i < pixels.size(); i += 4)
    for (size_t k = i; k < i + 3 && pixels[i + 3] > 0; ++k)
      pixels[k] = uint8_t(std::min(255, pixels[k] * 255 / pixels[i + 3]));
  const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), picture.Width(), picture.Height(), 32,
                                                           picture.Width() * 4, SDL_PIXELFORMAT_RGBA32));
  if (!surface || IMG_SavePNG(surface.get(), png_file.c_str()) != 0)
    throw std::runtime_error("The picture " + png_file + " can't be written: " + SDL_GetError());
}

}  // namespace platform
