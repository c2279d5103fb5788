/*
 * Keeps a picture up to date in square tiles and repaints only those whose content differs. Paint
 * lays out the corners of a list and cuts them into quads and triangles; Add enters each under the
 * tiles it reaches and stirs its hash into theirs. PaintChanges then compares each tile's hash
 * with the one painted last and paints the differing tiles from the background up, on several
 * threads if there are many. Pixels, tiles and the counts of known texture changes carry over from
 * call to call, while parts and corners serve a single list.
 */
#include "platform/draw/painter.h"

#include <algorithm>
#include <cstring>
#include <thread>
#include <utility>

#include "platform/draw/canvas.h"

namespace platform {
namespace {

constexpr int kTile = 64;  // pixels

// Whole words.
uint64_t Stir(uint64_t hash, const void* bytes, size_t size) {
  // The size must be a multiple of 8, as each turn reads a full word. The result depends on the
  // order of the words, so swapped parts count as a change.
  for (size_t at = 0; at < size; at += 8) {
    uint64_t word;
    std::memcpy(&word, static_cast<const char*>(bytes) + at, 8);
    hash = (hash ^ word) * 0x9E3779B97F4A7C15;
    // Multiplying carries bits upwards only; this brings the upper half down again before the next
    // word.
    hash ^= hash >> 32;
  }
  return hash;
}

struct Bounds {
  Vec2 low, high;
  // Starts from the first corner, so the span must not be empty.
  Bounds(std::span<const Vertex> corners, Vec2 Vertex::* place) : low(corners[0].*place), high(low) {
    for (const Vertex& corner : corners) {
      const Vec2 point = corner.*place;
      low = {std::min(low.x, point.x), std::min(low.y, point.y)};
      high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
  }
};

// The texels that such a part shows, with those that its edges are mixed with.
PixelArea Texels(const Texture& texture, const Bounds& uv) {
  const auto texel = [](float share, int size, int way) { return std::clamp(int(share * float(size)) + way, 0, size); };
  // The upper ends are excluded, hence 2 there against 1 below. A share from 0.25 to 0.5 of 64
  // texels gives 15 to 34, so texel 33 is the last.
  return {texel(uv.low.x, texture.Width(), -1), texel(uv.high.x, texture.Width(), 2),
          texel(uv.low.y, texture.Height(), -1), texel(uv.high.y, texture.Height(), 2)};
}

bool Opaque(const Texture& texture, const PixelArea& texels) {
  // A false answer only means that what lies below is painted too; it costs time but never changes
  // the picture.
  if (texels.Width() * texels.Height() > 64) return false;  // to look would take too long
  for (int y = texels.y0; y < texels.y1; ++y)
    for (int x = texels.x0; x < texels.x1; ++x)
      if (texture.Pixels()[(size_t(y) * texture.Width() + x) * 4 + 3] < 255) return false;
  return true;
}

}  // namespace

// A quad or a triangle.
struct Painter::Part {
  const Texture* texture;
  Rect clip;
  // Points into the painter's corners_, so a part is good only until the next list is laid out.
  std::span<const Vertex> corners;

  uint64_t Hash() const {
    // The id stands for the texture, not for its texels. New texels leave the hash as it was,
    // which is why Add also sets the tile's changed flag.
    const uint64_t id = texture->Id();
    return Stir(Stir(Stir(0, &id, sizeof(id)), &clip, sizeof(clip)), corners.data(), corners.size_bytes());
  }
  bool IsOpaqueQuad(const PixelArea& texels) const {
    return corners.size() == 6 && corners[0].color.a >= 1 && corners[2].color.a >= 1 && Opaque(*texture, texels);
  }
};

// What lies in a part of the picture, lowest first. The hash tells it from what lay there before.
struct Painter::Tile {
  std::vector<uint32_t> parts;
  // The first is for the current list, the second for what the pixels show.
  uint64_t hash = 0, painted = 0;
  bool changed = true;
};

Painter::Painter() = default;
// Defined here because the vectors of Part and Tile need the complete types to destroy them.
Painter::~Painter() = default;

Canvas Painter::CanvasOf(size_t tile) {
  // Tiles are numbered row by row, and those at the far edges are cut off: in a picture 200 wide
  // with 4 columns, tile 3 reaches from 192 to 200.
  const int x = int(tile) % columns_ * kTile, y = int(tile) / columns_ * kTile;
  return {pixels_.data(), width_, height_, {x, std::min(width_, x + kTile), y, std::min(height_, y + kTile)}};
}

void Painter::Start(const DrawList& list, Color background) {
  const int width = int(list.Screen().x), height = int(list.Screen().y);
  // The background is not part of any hash, so a new one needs new tiles, which all begin as
  // changed.
  if (width != width_ || height != height_ || background != background_) {
    width_ = width;
    height_ = height;
    background_ = background;
    columns_ = (width + kTile - 1) / kTile;
    pixels_.assign(size_t(width) * height * 4, 0);
    tiles_ = std::vector<Tile>(size_t(columns_) * ((height + kTile - 1) / kTile));
  }
  parts_.clear();
  for (Tile& tile : tiles_) {
    tile.parts.clear();
    tile.hash = 1;
  }
}

void Painter::Add(const Part& part, std::span<const Texture::Area> new_texels) {
  const Bounds place(part.corners, &Vertex::position);
  const Canvas whole{pixels_.data(), width_, height_, {0, width_, 0, height_}};
  const PixelArea area = whole.Inside(part.clip, place.low, place.high);
  if (area.Width() <= 0 || area.Height() <= 0) return;

  const PixelArea texels = Texels(*part.texture, Bounds(part.corners, &Vertex::uv));
  // Only new texels that this part shows matter; additions elsewhere in a shared texture repaint
  // nothing here.
  const bool changed = std::ranges::any_of(new_texels, [&](const Texture::Area& fresh) {
    return fresh.x < texels.x1 && fresh.x + fresh.w > texels.x0 && fresh.y < texels.y1 && fresh.y + fresh.h > texels.y0;
  });
  const bool covers = area.Width() >= kTile && area.Height() >= kTile && part.IsOpaqueQuad(texels);
  const uint64_t hash = part.Hash();
  for (int row = area.y0 / kTile; row * kTile < area.y1; ++row)
    for (int column = area.x0 / kTile; column * kTile < area.x1; ++column) {
      const size_t index = size_t(row) * columns_ + column;
      Tile& tile = tiles_[index];
      if (covers && area.Contains(CanvasOf(index).area)) {  // nobody sees what lies below
        tile.parts.clear();
        // The hash starts over as well, so a difference in hidden parts does not make the tile
        // differ.
        tile.hash = 1;
      }
      // The number that the part gets when it is pushed after the loops.
      tile.parts.push_back(uint32_t(parts_.size()));
      tile.hash = Stir(tile.hash, &hash, sizeof(hash));
      tile.changed |= changed;
    }
  parts_.push_back(part);
}

void Painter::PaintChanges() {
  std::vector<size_t> todo;
  changed_.clear();
  for (size_t i = 0; i < tiles_.size(); ++i) {
    Tile& tile = tiles_[i];
    // The exchange comes first in the condition, so painted is brought up to date for skipped
    // tiles too.
    if (std::exchange(tile.painted, tile.hash) == tile.hash && !tile.changed) continue;
    tile.changed = false;
    todo.push_back(i);
    const PixelArea area = CanvasOf(i).area;
    changed_.push_back({area.x0, area.y0, area.Width(), area.Height()});
  }

  constexpr size_t kForAThread = 40;  // tiles; to start one takes longer than to paint a few
  const size_t most = std::max(1u, std::thread::hardware_concurrency());
  // 100 tiles make 2 threads; below 80 the calling thread does everything.
  const size_t count = std::clamp<size_t>(todo.size() / kForAThread, 1, most);
  const auto paint = [&](size_t first) {
    // Each thread takes every count-th tile, which spreads a crowded region among them. Tiles do
    // not overlap, so no lock is needed.
    for (size_t i = first; i < todo.size(); i += count) {
      const Canvas canvas = CanvasOf(todo[i]);
      canvas.Fill(background_);
      for (const uint32_t number : tiles_[todo[i]].parts) {
        const Part& part = parts_[number];
        canvas.Paint(*part.texture, part.clip, part.corners);
      }
    }
  };
  std::vector<std::jthread> threads;
  for (size_t i = 1; i < count; ++i) threads.emplace_back(paint, i);
  paint(0);
}

const std::vector<Texture::Area>& Painter::Paint(const DrawList& list, Color background) {
  Start(list, background);
  // Filled completely before a part takes a span of it, as growing could move it. Since
  // batch.corners is used below as a place in this list, the batches' corner ranges must follow
  // each other from 0 without gaps.
  corners_.clear();
  for (const Batch& batch : list.Batches())
    for (const int corner : list.Corners().subspan(batch.corners, batch.corner_count))
      corners_.push_back(list.Vertices()[batch.vertices + size_t(corner)]);
  // The old counts stay untouched while new ones are written, so two batches with the same texture
  // both see its fresh changes.
  const auto before = std::exchange(known_changes_, {});
  for (const Batch& batch : list.Batches()) {
    if (batch.texture->Destroyed()) continue;
    const std::span<const Texture::Area> changes = batch.texture->Changes();
    const auto known = before.find(batch.texture->Id());
    // A texture that the last list lacked needs no changes: its id is new to the hashes, so its
    // tiles differ anyway. For a known one, the list of changes must not have become shorter.
    const auto fresh = known == before.end() ? changes.first(0) : changes.subspan(known->second);
    known_changes_[batch.texture->Id()] = changes.size();
    for (auto left = std::span(std::as_const(corners_)).subspan(batch.corners, batch.corner_count); left.size() >= 3;) {
      const size_t count = BeginsWithQuad(left) ? 6 : 3;
      Add({batch.texture.get(), batch.clip, left.first(count)}, fresh);
      left = left.subspan(count);
    }
  }
  PaintChanges();
  // The list belongs to the painter and is overwritten by the next call.
  return changed_;
}

TexturePtr PaintPicture(const DrawList& list, Color background) {
  Painter painter;
  painter.Paint(list, background);
  return std::make_shared<Texture>(int(list.Screen().x), int(list.Screen().y), painter.Pixels());
}

}  // namespace platform
