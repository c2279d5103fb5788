/*
 * Checks text layout, the draw list and the software painter by their results, without a window.
 * The tests that draw call Start, add to the list and then either look at its vertices and batches
 * or paint it and read single pixels through ColorAt. PaintPicture paints a whole list from
 * scratch; Painter keeps its picture between calls and is measured against it. Sizes and colours
 * are chosen so that the expected pixels can be worked out by hand.
 */
#include "platform/draw/draw.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <sstream>

#include "platform/data/files.h"
#include "platform/draw/painter.h"

using namespace platform;

static const Rect kWhole{0, 0, 1, 1};

// Of a painted picture; y from the bottom, as in the list.
static uint32_t ColorAt(const Texture& picture, int x, int y) {
  // Rows are stored from the top: in a picture 60 high, y = 0 is row 59. A pixel has four bytes,
  // and the alpha is left out of the result.
  const uint8_t* pixel = &picture.Pixels()[(size_t(picture.Height() - 1 - y) * picture.Width() + x) * 4];
  return uint32_t(pixel[0]) << 16 | pixel[1] << 8 | pixel[2];
}

TEST(Draw, TextsBreakWhereTheirScriptAllows) {
  const TextStyle style{.size = 40};
  // The height of one line is the unit for the cases: three lines have to be three times as high.
  // An empty text still counts as one line, and a width of 0 sets no limit.
  const float line = LayOutText("x", style)->size.y;
  // At size 40 an ideograph is 40 wide, so 205 holds five and 165 holds four. In the case with 4个,
  // a break between the two would need only two lines, 一二三4 and 个五六七; keeping them together makes
  // it three.
  const struct {
    const char* text;
    float width;
    int lines;
  } cases[] = {
      {"", 300, 1},
      {"one two three four", 0, 1},
      {"one two three four", 200, 2},
      {"one two\n\nthree", 0, 3},
      {"no\u00A0break", 100, 1},  // stands over rather than breaking
      {"Incomprehensibilities", 100, 1},
      {"no: 0123456789abcdef0123456789abcdef", 200, 5},  // torn, as it is no word
      {"完美的节奏完美的节奏", 205, 2},                  // five to a line
      {"完美的节奏、完美的节奏", 205, 3},                // a line never begins with a comma: four, five and the rest
      {"一二ギルド三四五", 165, 3},                      // a word from abroad stays whole: two, four and the rest
      {"一二三4个五六七", 165, 3},                       // and a number with what it counts
      {"가나다 라마바 사아자", 205, 3},                  // Korean has words
      {"<color=#FF0000>one <size=20>two</size></color>", 0, 1},
      {"a < b <color=> </none>", 0, 1},
      {"\xF0\x9F \xFF\xC3", 0, 1},  // broken bytes
  };
  for (const auto& [text, width, lines] : cases)
    EXPECT_NEAR(LayOutText(text, style, width)->size.y, line * lines, 0.1f) << text;

  const auto width = [&](const char* text) { return LayOutText(text, style)->size.x; };
  EXPECT_LT(width("AVAVAV"), width("AAA") + width("VVV") - 3);  // kerning
  EXPECT_EQ(width("<color=red>ab</color>"), width("ab"));
  EXPECT_GT(width("a < b"), width("a  b"));  // no tag
  const TextStyle short_line{.size = 40, .longest = 200};
  // The result has to be between 159 and 201 wide: shortened to fit the 200, but without giving
  // away much more room than one wide letter takes.
  for (const char* text : {"A title that is far too long for its row", "完美的节奏完美的节奏", "W W W W W W W W"})
    EXPECT_NEAR(LayOutText(text, short_line)->size.x, 180, 21) << text;
  // Compares the pointers, not the contents: equal text, style and width have to share one layout.
  EXPECT_EQ(LayOutText("same", style, 100), LayOutText("same", style, 100));
  const auto longest = [](Align align) {
    return LayOutText("Not all but one word here", {.size = 40, .align = align}, 460)->size.x;
  };
  EXPECT_LT(longest(Align::Center), longest(Align::Left) * 0.8f);  // two lines of one length, no word alone
  // A width of 350 would hold eight of them, yet the line ends behind the full stop, the seventh,
  // and 七八九 stay together.
  EXPECT_EQ(LayOutText("一二三四五六。七八九", style, 350)->size.x, width("一二三四五六。"));
}

TEST(Draw, TintLeavesTagsAndOutlinesTheirColours) {
  DrawList list;
  list.Start({1080, 200});
  const TextStyle style{.size = 100, .outline = Color::Hex(0x00FF00), .outline_width = 4};
  list.Text(*LayOutText("I<color=#0000FF>I</color>", style), {}, {10, 150}, Color::Hex(0xFF0000, 0.5f));
  // Each letter gives two quads of four vertices, one for its outline and one for its face.
  ASSERT_EQ(list.Vertices().size(), 4 * 4u);
  // Both outlines come before both faces, so no outline covers the letter next to it. The red of
  // the tint reaches only the face without a tag, while its alpha of 0.5 applies to all four
  // quads.
  const uint32_t expected[] = {0x00FF00, 0x00FF00, 0xFF0000, 0x0000FF};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(list.Vertices()[i * 4].color, Color::Hex(expected[i], 0.5f)) << i;
}

TEST(Draw, PaintsOnlyInsideTheClip) {
  DrawList list;
  list.Start({60, 60});
  list.PushClip({10, 10, 40, 40});
  // An inner clip is cut to the outer one: x from 10 to 30 and y from 10 to 50 remain.
  list.PushClip({0, 0, 30, 60});
  // Upright, turned and mirrored, the square covers the whole clip: its sides are 40 from the
  // centre, and the farthest corner of the clip is only about 28 away. So all three have to paint
  // the same pixels.
  const auto turned = Transform::From({30, 30}, 45, {1, 1});
  for (const Transform& at : {Transform{1, 0, 0, 1, 30, 30}, turned, Transform{-1, 0, 0, 1, 30, 30}})
    list.Quad(nullptr, at, {-40, -40, 80, 80}, kWhole, Color::Hex(0xFF0000));
  list.PopClip();
  list.PopClip();
  // With both clips popped only the edge of the picture is left to cut this square, which reaches
  // to 135 in a picture of 60.
  list.Quad(nullptr, {}, {55, 55, 80, 80}, kWhole, Color::Hex(0x0000FF));
  const auto picture = PaintPicture(list, Color::Hex(0));
  for (int y = 0; y < 60; ++y)
    for (int x = 0; x < 60; ++x) {
      const bool red = x >= 10 && x < 30 && y >= 10 && y < 50, blue = x >= 55 && y >= 55;
      ASSERT_EQ(ColorAt(*picture, x, y), red ? 0xFF0000u : blue ? 0x0000FFu : 0u) << x << ", " << y;
    }
}

TEST(Draw, APictureIsPaintedAnewOnlyWhereItHasChanged) {
  const auto texture = std::make_shared<Texture>(8, 8, std::vector<uint8_t>(8 * 8 * 4, 200));
  // The square is half transparent, so wherever it has moved the ground has to be painted again
  // beneath it, or the old colours would shine through.
  const auto frame = [&](float x, float angle) {
    DrawList list;
    list.Start({500, 300});
    list.Quad(nullptr, {}, {0, 0, 500, 300}, kWhole, Color::Hex(0x102030));
    list.Quad(texture, {}, {10, 240, 40, 40}, kWhole, {});
    list.Quad(nullptr, Transform::From({x, 150}, angle, {1, 1}), {-30, -30, 60, 60}, kWhole,
              Color::Hex(0xFF0000, 0.5f));
    return list;
  };
  Painter painter;
  const auto painted = [&](const DrawList& list) {  // pixels
    int count = 0;
    for (const auto& area : painter.Paint(list, {})) count += area.w * area.h;
    // What Painter kept from earlier calls and what it painted now must together equal a picture
    // painted from scratch.
    EXPECT_EQ(painter.Pixels(), PaintPicture(list, {})->Pixels());
    return count;
  };
  EXPECT_EQ(painted(frame(100, 0)), 500 * 300);
  EXPECT_EQ(painted(frame(100, 0)), 0);
  // The first round repeats the last frame; then the square moves by 17.3 and turns by 20 degrees
  // each time. Its old and new places together have to stay under 50,000 of the 150,000 pixels.
  for (int i = 0; i < 20; ++i) EXPECT_LT(painted(frame(100.f + float(i) * 17.3f, float(i) * 20)), 500 * 300 / 3) << i;
  texture->Write({2, 2, 1, 1}, std::vector<uint8_t>(4, 255));
  // The list equals that of the last round, so only the write to the texture can cause work. The
  // texture is shown at x 10 to 50 and, from the top, y 20 to 60, which one square of 64 in the
  // corner contains.
  EXPECT_EQ(painted(frame(100.f + 19.f * 17.3f, 19.f * 20)), 64 * 64);
}

TEST(Draw, SlicedPicturesKeepTheirBorders) {
  // Six by six pixels: red corners of two by two, green edges, a blue middle.
  std::vector<uint8_t> pixels;
  for (int i = 0; i < 36; ++i) {
    // Counts on how many axes the pixel lies in the middle: i = 0 on none (red), i = 2 on one
    // (green), i = 14 on both (blue).
    const int part = (i % 6 / 2 == 1) + (i / 12 == 1);
    for (int k = 0; k < 4; ++k) pixels.push_back(k == part || k == 3 ? 255 : 0);
  }
  const Sprite sprite{.texture = std::make_shared<Texture>(6, 6, pixels), .border = {2, 2, 2, 2}};
  DrawList list;
  list.Start({20, 10});
  // The borders stay 2 wide while the middle grows from 2 by 2 to 16 by 6.
  list.Sliced(sprite, {}, {0, 0, 20, 10}, {});
  const auto picture = PaintPicture(list, Color::Hex(0));
  for (const int x : {0, 19})
    for (const int y : {0, 9}) EXPECT_EQ(ColorAt(*picture, x, y), 0xFF0000u) << x << ", " << y;
  EXPECT_EQ(ColorAt(*picture, 10, 0), 0x00FF00u);
  EXPECT_EQ(ColorAt(*picture, 0, 5), 0x00FF00u);
  EXPECT_EQ(ColorAt(*picture, 10, 5), 0x0000FFu);

  sprite.texture->Destroy();  // whoever shows it shows nothing
  list.Start({20, 10});
  list.Sliced(sprite, {}, {0, 0, 20, 10}, {});
  EXPECT_TRUE(list.Vertices().empty());
}

TEST(Draw, ShapesAndTextsShareABatch) {
  DrawList list;
  list.Start({1080, 1920});
  const auto cover = std::make_shared<Texture>(1, 1, std::vector<uint8_t>(4, 255));
  // Mixes what could split a batch: a quad without a texture, two shapes, a text and a change of
  // clip.
  const auto row = [&](float y) {
    list.Quad(nullptr, {}, {0, y, 1080, 200}, kWhole, {});
    list.Sliced(*ShapeSprite({.corner = 24}), {}, {0, y, 1080, 200}, {});
    list.Sprite(*ShapeSprite({Shape::Kind::Star}), {}, {0, y, 100, 100}, {});
    list.PushClip({0, y, 500, 200});
    list.Text(*LayOutText("Song 歌", {}), {}, {100, y + 150}, {});
    list.PopClip();
  };
  row(100), row(400);
  EXPECT_EQ(list.Batches().size(), 1u);
  list.Quad(cover, {}, {0, 0, 100, 100}, kWhole, {});
  row(800);
  // The cover has a texture of its own, so it ends the first batch, and the row after it can't
  // join the one before: three in all.
  EXPECT_EQ(list.Batches().size(), 3u);
}

TEST(Draw, NothingIsTooLargeToBeDrawn) {
  DrawList list;
  list.Start({2160, 3840});
  // Enlarged sixty times, letters of size 1000 come to 60,000, far beyond the screen. What counts
  // is that such sizes still give vertices and don't fail.
  const Transform close{60, 0, 0, 60, 0, 0};
  list.Text(*LayOutText("<size=1000>WW</size>", {}), close, {0, 0}, {});
  list.Sliced(*ShapeSprite({.corner = 3000}), {}, {0, 0, 2000, 2000}, {});
  list.Sliced(*ShapeSprite({Shape::Kind::Shadow, 3000, 3000}), {}, {0, 0, 2000, 2000}, {});
  EXPECT_FALSE(list.Vertices().empty());
}

TEST(Draw, PictureFilesKeepTheirColours) {
  const std::string file = PrivateName(testing::TempDir() + "draw");
  // One opaque and one half-transparent pixel; both have to come back to the exact byte.
  SavePicture(Texture(2, 1, {200, 100, 0, 255, 100, 50, 0, 128}), file);
  std::stringstream bytes;
  bytes << std::ifstream(file, std::ios::binary).rdbuf();
  std::remove(file.c_str());
  const auto read = Texture::Decode(bytes.str());
  ASSERT_TRUE(read);
  EXPECT_EQ(read->Width(), 2);
  EXPECT_EQ(read->Pixels(), (std::vector<uint8_t>{200, 100, 0, 255, 100, 50, 0, 128}));
  const std::string png = bytes.str();
  // Overwrites bytes in a copy without changing its length.
  const auto with = [&](size_t at, const std::string& other) {
    return std::string(png).replace(at, other.size(), other);
  };
  // A PNG begins with a signature of 8 bytes and a header chunk of 25, so the width stands at 16
  // and the length of the next chunk at 33. Cutting 20 bytes takes the closing chunk of 12 and
  // damages the one before it.
  for (const std::string& spoiled : {std::string(), std::string("no picture"), png.substr(0, png.size() - 20),
                                     with(16, "\1\1\1\1"),           // 16 million pixels wide
                                     with(33, "\x7F\xFF\xFF\xFF")})  // a part that never ends
    EXPECT_EQ(Texture::Decode(spoiled), nullptr);
  EXPECT_THROW(SavePicture(*read, "/nowhere/picture.png"), std::runtime_error);
}

TEST(Draw, RoundedPicturesEndAtTheirEdges) {
  const Sprite red{.texture = std::make_shared<Texture>(1, 1, std::vector<uint8_t>{255, 0, 0, 255})};
  DrawList list;
  list.Start({60, 60});
  list.Rounded(red, {}, {10, 10, 40, 40}, 12, Color());
  const auto picture = PaintPicture(list, Color::Hex(0));
  for (int i = 0; i < 60; ++i) {
    // Through the middle the red fills exactly the pixels 10 to 49, with no soft pixel at either
    // end. The four corner pixels lie outside the radius of 12 and stay empty.
    const uint32_t inside = i >= 10 && i < 50 ? 0xFF0000 : 0;
    EXPECT_EQ(ColorAt(*picture, i, 30), inside) << i;
    EXPECT_EQ(ColorAt(*picture, 30, i), inside) << i;
  }
  for (const int x : {10, 49})
    for (const int y : {10, 49}) EXPECT_EQ(ColorAt(*picture, x, y), 0u);
}

TEST(Draw, SmallPicturesShowAllOfTheirPixels) {
  std::vector<uint8_t> pixels;
  // Red where column and row differ in parity: i = 1 is column 1 of row 0, i = 64 is column 0 of
  // row 1.
  for (int i = 0; i < 64 * 64; ++i) pixels.insert(pixels.end(), {uint8_t((i ^ i / 64) & 1 ? 255 : 0), 0, 0, 255});
  const Sprite chequered{.texture = std::make_shared<Texture>(64, 64, std::move(pixels))};
  DrawList list;
  list.Start({32, 16});
  list.Sprite(chequered, {}, {0, 0, 16, 16}, Color());
  list.Rounded(chequered, {}, {16, 0, 16, 16}, 4, Color());
  const auto picture = PaintPicture(list, Color::Hex(0));
  // Sixty-four pixels shrink to 16, so each one painted stands for four by four, half of them red:
  // 255 / 2 rounds to 0x80. Taking a single pixel instead would give 00 or FF. The first two
  // columns test Sprite, the others Rounded.
  for (const int x : {3, 8, 21, 24}) EXPECT_EQ(ColorAt(*picture, x, 8), 0x800000u) << x;
}
