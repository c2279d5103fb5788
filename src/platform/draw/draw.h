#pragma once
// What a frame shows: quads in painting order, batched by texture and clip. Nothing here knows a window; the window
// and the headless picture both paint a DrawList.

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/geometry.h"

namespace platform {

// Pixels of a picture, shared by all that show it. Rows go from top to bottom, bytes r, g, b, a; the colours are
// already multiplied by alpha, so that soft edges get no dark fringes.
class Texture {
 public:
  Texture(int width, int height, std::vector<uint8_t> pixels);
  static std::shared_ptr<Texture> Decode(std::string_view bytes);  // PNG or JPEG; none when they don't decode
  int Width() const { return width_; }
  int Height() const { return height_; }
  const std::vector<uint8_t>& Pixels() const { return pixels_; }
  void Destroy();  // whoever still shows it shows nothing
  bool Destroyed() const { return pixels_.empty(); }
  const std::shared_ptr<Texture>& Half() const;  // a copy of half the size, made once
  uint64_t Id() const { return id_; }            // never used twice, so that a painter can keep its own copy by it

  struct Area {
    int x = 0, y = 0, w = 0, h = 0;
  };  // y from the top
  void Write(Area area, std::span<const uint8_t> pixels);
  const std::vector<Area>& Changes() const { return changes_; }  // all since the beginning, for painters' copies

 private:
  int width_, height_;
  std::vector<uint8_t> pixels_;
  std::vector<Area> changes_;
  mutable std::shared_ptr<Texture> half_;
  uint64_t id_;
};
using TexturePtr = std::shared_ptr<Texture>;

// The shapes that stand in for art: corners, rings and soft edges are smooth at any size.
struct Shape {
  enum class Kind { Box, Circle, Ring, Triangle, Arrow, Star, Heart, Diamond, Cross, Glow, Shadow } kind = Kind::Box;
  float corner = 0;  // radius, for boxes and their shadows
  float line = 0;    // 0: filled; else the width of the outline. Of a shadow: how far it reaches beyond its box
  bool operator==(const Shape&) const = default;
};

// A part of a texture with its pivot, its size in world units and its nine-slice border.
struct Sprite {
  TexturePtr texture;
  Rect rect;                    // in pixels, from the lower left; empty: the whole texture
  Vec2 pivot{0.5f, 0.5f};       // share of the size
  float pixels_per_unit = 100;  // for sprites of the stage; widgets show one pixel as one canvas unit
  struct Border {
    float left = 0, bottom = 0, right = 0, top = 0;
  } border;
  float margin = 0;  // pixels around it that are painted outside its place: soft edges, shadows
  std::string name;
  std::optional<Shape> shape;  // painted from a picture of the right size
  Vec2 Size() const;           // in pixels
};
using SpritePtr = std::shared_ptr<const Sprite>;
// White, to be tinted. Boxes and shadows are nine-sliced; the others are drawn anew for the size at which they are seen.
SpritePtr ShapeSprite(const Shape& shape, float size = 128);

enum class Align { Left, Center, Right };
enum class FontWeight { Regular, Medium, Bold, Black };

struct TextStyle {
  float size = 44;
  FontWeight weight = FontWeight::Medium;
  Align align = Align::Center;
  Color color;
  Color outline{0, 0, 0, 0};
  float outline_width = 0;
  Color shadow{0, 0, 0, 0};
  Vec2 shadow_offset;
  bool fixed_digits = false;  // all digits equally wide: a running number does not tremble
  float longest = 0;          // a line that is wider ends early, in "…"; 0: no limit
  bool operator==(const TextStyle&) const = default;
};

std::optional<Color> ParseColor(std::string_view text);  // "#RGB", "#RRGGBB", each with alpha at the end, or a name

// A text broken into lines at "\n" and at the width (0: no limit), ready to paint. Its origin is the upper left corner.
// Tags <color=#rrggbb>, <color=name> and <size=n> may nest.
struct TextBlock {
  struct Glyph {
    uint32_t face = 0, index = 0;  // which letter of which font
    float size = 0;
    Vec2 pen;  // on the base line
    Color color;
    bool tagged = false;  // keeps its colour when the text is tinted
  };
  std::vector<Glyph> glyphs;
  float largest = 1;  // size among them
  Vec2 size;
  TextStyle style;

  // The letters as pictures for a number of pixels per unit: shadows first, then outlines, then letters.
  struct Picture {
    Rect place;
    Rect uv;
    TexturePtr texture;
    Color color;
    bool tinted;
  };  // place: in pixels
  const std::vector<Picture>& Pictures(float scale) const;

 private:
  mutable std::vector<Picture> pictures_;
  mutable float scale_ = 0;
};
std::shared_ptr<const TextBlock> LayOutText(std::string_view text, const TextStyle& style, float width = 0);
void LoadFonts();  // throws std::runtime_error that names the missing package; the first text calls it too

struct Vertex {
  Vec2 position;
  Vec2 uv;
  Color color;
};  // uv: shares of the texture, from its upper left corner
struct Batch {
  TexturePtr texture;
  Rect clip;
  uint32_t vertices = 0, corners = 0;  // the first ones
  uint32_t vertex_count = 0, corner_count = 0;
};

// Positions are in screen pixels, y up, from the lower left corner.
class DrawList {
 public:
  void Start(Vec2 screen);  // empties the list, keeps its memory
  Vec2 Screen() const { return screen_; }

  Tone tone;                        // of all that is drawn from now on
  void PushClip(Rect screen_rect);  // the part of it inside the present clip
  void PopClip();
  Rect Clip() const { return clips_.back(); }

  // `uv` is a share of the texture, from its lower left corner. `lower`: the colour at the lower edge, when it differs.
  using Lower = std::optional<Color>;
  void Quad(const TexturePtr& texture, const Transform& at, Rect place, Rect uv, Color color, Lower lower = {});
  void Sprite(const Sprite& sprite, const Transform& at, Rect place, Color color, Lower lower = {});  // stretched
  void Sliced(const platform::Sprite& sprite, const Transform& at, Rect place, Color color, Lower lower = {});
  void Tiled(const platform::Sprite& sprite, const Transform& at, Rect place, Color color);
  void Rounded(const platform::Sprite& sprite, const Transform& at, Rect place, float corner, Color color);
  void Text(const TextBlock& text, const Transform& at, Vec2 upper_left, Color tint);
  // Three numbers of vertices for each triangle. Without a texture they are plain, wherever their uv is.
  void Triangles(std::span<const Vertex> vertices, std::span<const uint16_t> corners,
                 const TexturePtr& texture = nullptr);

  std::span<const Vertex> Vertices() const { return vertices_; }
  std::span<const int> Corners() const { return corners_; }  // numbers of vertices in their batch, three for a triangle
  std::span<const Batch> Batches() const { return batches_; }

 private:
  std::span<Vertex> Add(const TexturePtr& texture, const Rect& clip, std::span<const Vertex> vertices,
                        std::span<const uint16_t> corners);
  Vec2 screen_;
  std::vector<Vertex> vertices_;
  std::vector<int> corners_;
  std::vector<Batch> batches_;
  std::vector<Rect> clips_;
};

// Paints the list without a window.
TexturePtr PaintPicture(const DrawList& list, Color background);
void SavePicture(const Texture& picture, const std::string& png_file);  // throws std::runtime_error

}  // namespace platform
