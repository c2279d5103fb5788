#pragma once

#include <unordered_map>

#include "platform/draw/draw.h"

namespace platform {

struct Canvas;

// Paints one list after another into the same picture: only what differs from the last one.
class Painter {
 public:
  Painter();
  ~Painter();
  const std::vector<Texture::Area>& Paint(const DrawList& list, Color background);  // the parts that are new
  const std::vector<uint8_t>& Pixels() const { return pixels_; }                    // as those of a texture

 private:
  struct Part;
  struct Tile;
  void Start(const DrawList& list, Color background);
  void Add(const Part& part, std::span<const Texture::Area> new_texels);
  void PaintChanges();
  Canvas CanvasOf(size_t tile);

  int width_ = 0, height_ = 0, columns_ = 0;
  Color background_;
  std::vector<uint8_t> pixels_;
  std::vector<Vertex> corners_;  // one after the other
  std::vector<Part> parts_;
  std::vector<Tile> tiles_;
  std::vector<Texture::Area> changed_;
  std::unordered_map<uint64_t, size_t> known_changes_;  // of each texture in the last list
};

}  // namespace platform
