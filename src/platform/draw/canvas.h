#pragma once
// Paints into memory as a graphics card would: textures are filtered, colours multiplied by alpha.

#include "platform/draw/draw.h"

namespace platform {

struct PixelArea {  // y points down
  int x0, x1, y0, y1;
  int Width() const { return x1 - x0; }
  int Height() const { return y1 - y0; }
  bool Contains(const PixelArea& o) const { return x0 <= o.x0 && x1 >= o.x1 && y0 <= o.y0 && y1 >= o.y1; }
};

// A part of a picture.
struct Canvas {
  uint8_t* pixels;  // of the whole picture, as those of a texture
  int width, height;
  PixelArea area;  // of the part

  PixelArea Inside(const Rect& clip, Vec2 low, Vec2 high) const;  // the pixels whose centres lie there
  void Fill(Color color) const;
  void Paint(const Texture& texture, const Rect& clip, std::span<const Vertex> quad_or_triangle) const;
};

// An upright quad: two triangles from its lower left to its upper right corner, coloured from top to bottom at most.
bool BeginsWithQuad(std::span<const Vertex> corners);

}  // namespace platform
