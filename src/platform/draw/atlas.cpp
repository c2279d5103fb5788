/*
 * Packs alpha pictures into shared square pages, shelf by shelf, and gives back the texture and
 * the place of each. New pictures go to the last page, and when that has no room a new page
 * follows. RenewAtlas drops the pages once there are many and raises the age, by which callers can
 * tell that their places are outdated.
 */
#include "platform/draw/atlas.h"

#include <algorithm>

namespace platform {

namespace {

constexpr int kSize = 2048, kGap = 1;

// Shelves of pictures of about the same height.
struct Page {
  struct Shelf {
    int y, height, used;
  };
  TexturePtr texture = std::make_shared<Texture>(kSize, kSize, std::vector<uint8_t>(kSize* kSize * 4));
  std::vector<Shelf> shelves;
  int top = 0;

  Page() {
    const std::vector<uint8_t> white(4 * 4 * 4, 255);
    texture->Write({0, 0, 4, 4}, white);
    shelves.push_back({0, 4, 4 + kGap});
    top = 4 + kGap;
  }

  bool Place(Texture::Area& area) {
    for (Shelf& shelf : shelves) {
      // Takes the first shelf that wastes little height: a picture 20 high fits shelves of 20 to
      // 29.
      if (shelf.height < area.h || shelf.height > area.h * 5 / 4 + 4 || shelf.used + area.w > kSize) continue;
      area.x = shelf.used;
      area.y = shelf.y;
      shelf.used += area.w + kGap;
      return true;
    }
    if (top + area.h > kSize || area.w > kSize) return false;
    area.x = 0;
    area.y = top;
    shelves.push_back({top, area.h, area.w + kGap});
    top += area.h + kGap;
    return true;
  }
};

std::vector<Page>& Pages() {
  static std::vector<Page> pages(1);
  return pages;
}

}  // namespace

Rect AtlasPlace::Uv() const {
  const float k = 1.f / kSize;
  // Rows count from the opposite end to v: a picture 20 high at y 5 starts at 2023 / 2048.
  return {area.x * k, (kSize - area.y - area.h) * k, area.w * k, area.h * k};
}

AtlasPlace AddToAtlas(int width, int height, std::span<const uint8_t> alpha) {
  Texture::Area area{0, 0, width, height};
  auto& pages = Pages();
  if (!pages.back().Place(area)) {
    // A new page has 2043 rows left below its white corner. Without this test the second Place
    // would fail and the picture would overwrite that corner.
    if (width > kSize || height > kSize - 4 - kGap) return {};
    pages.emplace_back();
    pages.back().Place(area);
  }
  std::vector<uint8_t> pixels(alpha.size() * 4);
  for (size_t i = 0; i < alpha.size(); ++i) std::fill_n(&pixels[i * 4], 4, alpha[i]);
  pages.back().texture->Write(area, pixels);
  return {pages.back().texture, area};
}

static int age = 0;
int AtlasAge() { return age; }

bool RenewAtlas() {
  constexpr size_t kManyPages = 4;
  auto& pages = Pages();
  if (pages.size() < kManyPages) return false;
  ++age;
  pages = std::vector<Page>(1);  // texts and shapes that are still shown hold their textures
  return true;
}

// The reference points into the page list, so copy it before adding pictures or renewing.
const TexturePtr& WhiteTexture(const TexturePtr& preferred) {
  const auto& pages = Pages();
  for (const Page& page : pages)
    if (page.texture == preferred) return page.texture;
  return pages.back().texture;
}

}  // namespace platform
