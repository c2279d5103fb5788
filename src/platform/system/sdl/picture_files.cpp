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

constexpr uint64_t kMostPixels = 1 << 24;

// Big-endian; 0 beyond the end.
uint64_t Number(std::string_view bytes, size_t at, size_t size) {
  uint64_t number = 0;
  for (size_t i = at; i < at + size; ++i) number = number << 8 | (i < bytes.size() ? uint8_t(bytes[i]) : 0);
  return number;
}

// Few bytes may promise a picture that fills the memory, or a part that never ends: both are looked at before a decoder is.
bool FitPng(std::string_view file) {
  const uint64_t pixels = Number(file, 16, 4) * Number(file, 20, 4);
  if (pixels == 0 || pixels > kMostPixels) return false;
  size_t at = 8;
  while (at + 12 < file.size() && file.substr(at + 4, 4) != "IEND") at += 12 + Number(file, at, 4);
  return at + 12 <= file.size();
}

bool FitJpeg(std::string_view file) {
  for (size_t at = 2; at + 4 <= file.size() && file[at] == '\xFF';) {
    const auto kind = uint8_t(file[at + 1]);
    const bool frame = kind >= 0xC0 && kind < 0xD0 && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
    const uint64_t pixels = Number(file, at + 5, 2) * Number(file, at + 7, 2);
    if (frame) return pixels > 0 && pixels <= kMostPixels;
    at += kind == 0xFF ? 1 : 2 + Number(file, at + 2, 2);
  }
  return false;
}

SDL_Surface* Load(std::string_view file) {
  const auto bytes = [&] { return SDL_RWFromConstMem(file.data(), int(file.size())); };
  const auto load = [](SDL_RWops* from, auto* decode) {
    SDL_Surface* const read = decode(from);
    SDL_RWclose(from);
    return read;
  };
  if (file.starts_with("\x89PNG") && FitPng(file)) return load(bytes(), IMG_LoadPNG_RW);
  if (file.starts_with("\xFF\xD8") && FitJpeg(file)) return load(bytes(), IMG_LoadJPG_RW);
  return nullptr;
}

}  // namespace

TexturePtr Texture::Decode(std::string_view bytes) {
  const Surface read(Load(bytes));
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
