// Fonts, and texts broken into lines. Lines are laid out without regard to pixels; the letters become pictures when the
// text is first painted, at the size at which it is seen.

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ft.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>
#include <stdexcept>
#include <unordered_map>

#include "platform/draw/atlas.h"
#include "platform/draw/unicode.h"
#include "platform/system/device.h"

namespace platform {

std::optional<Color> ParseColor(std::string_view text) {
  static const std::unordered_map<std::string_view, uint32_t> names = {
      {"aqua", 0x00FFFF},      {"black", 0x000000},   {"blue", 0x0000FF},    {"brown", 0xA52A2A},  {"cyan", 0x00FFFF},
      {"darkblue", 0x0000A0},  {"fuchsia", 0xFF00FF}, {"gray", 0x808080},    {"green", 0x008000},  {"grey", 0x808080},
      {"lightblue", 0xADD8E6}, {"lime", 0x00FF00},    {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"navy", 0x000080},
      {"olive", 0x808000},     {"orange", 0xFFA500},  {"purple", 0x800080},  {"red", 0xFF0000},    {"silver", 0xC0C0C0},
      {"teal", 0x008080},      {"white", 0xFFFFFF},   {"yellow", 0xFFFF00}};
  if (!text.starts_with('#')) {
    const auto found = names.find(text);
    return found == names.end() ? std::nullopt : std::optional(Color::Hex(found->second));
  }
  std::string digits(text.substr(1));
  if (digits.size() == 3 || digits.size() == 4)  // each stands for two
    for (size_t i = 0; i < digits.size(); i += 2) digits.insert(i, 1, digits[i]);
  if (digits.size() == 6) digits += "FF";
  uint32_t value = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  if (digits.size() != 8 || error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
  return Color::Hex(value >> 8, float(value & 255) / 255);
}

namespace {

// --- fonts ---

struct Face {
  FT_Face file = nullptr;
  hb_font_t* shaping = nullptr;  // measures in ems
  float bolder = 0;              // in ems: strokes added to a font that has no bold weight of its own
  bool Has(char32_t code) const {
    hb_codepoint_t glyph;
    return hb_font_get_nominal_glyph(shaping, code, &glyph);
  }
};

constexpr int kWeights = 4, kEm = 1 << 16;
enum Family { kText, kDisplay, kAsian, kFamilies };

// One font for each weight. Asian texts use the first family that is installed.
struct FontFiles {
  std::string folder_and_name, ending;
  std::array<const char*, kWeights> weights;
  std::array<float, kWeights> bolder;
};
const std::vector<FontFiles>& FilesOf(Family family) {
  static const std::string kFonts = "/usr/share/fonts/";
  static const std::vector<FontFiles> files[kFamilies] = {
      {{kFonts + "opentype/inter/Inter-", ".otf", {"Regular", "Medium", "Bold", "Black"}, {}}},
      {{kFonts + "opentype/inter/InterDisplay-", ".otf", {"Regular", "Medium", "Bold", "Black"}, {}}},
      {{kFonts + "opentype/noto/NotoSansCJK-", ".ttc", {"Regular", "Regular", "Bold", "Bold"}, {0, 0.01f, 0, 0.03f}},
       {kFonts + "truetype/wqy/wqy-microhei", ".ttc", {"", "", "", ""}, {0, 0.01f, 0.02f, 0.03f}}}};
  return files[family];
}

FT_Library Library() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made)) throw std::runtime_error("The font library does not start");
    return made;
  }();
  return library;
}

Face Open(Family family, int weight) {
  Face face;
  for (const FontFiles& files : FilesOf(family)) {
    const std::string path = files.folder_and_name + files.weights[weight] + files.ending;
    if (FT_New_Face(Library(), path.c_str(), 0, &face.file)) continue;
    hb_face_t* tables = hb_ft_face_create_referenced(face.file);
    face.shaping = hb_font_create(tables);
    hb_face_destroy(tables);
    hb_font_set_scale(face.shaping, kEm, kEm);
    face.bolder = files.bolder[weight];
    return face;
  }
  return {};
}

// None when no font of the family is installed.
const Face* GetFace(uint32_t id) {
  static std::array<std::optional<Face>, kFamilies * kWeights> faces;
  if (!faces[id]) faces[id] = Open(Family(id / kWeights), int(id % kWeights));
  return faces[id]->file ? &*faces[id] : nullptr;
}

uint32_t FaceFor(char32_t code, FontWeight weight, float size) {
  const auto id = [&](Family family) { return uint32_t(family * kWeights + int(weight)); };
  const uint32_t latin = id(size < 56 ? kText : kDisplay);
  if (code < 0x250) return latin;
  const Face* asian = GetFace(id(kAsian));
  return !asian || !asian->Has(code) || GetFace(latin)->Has(code) ? latin : id(kAsian);
}

// Chinese, Japanese and Korean share letters that each writes differently. A font that has all their forms draws those of
// the player's language.
hb_language_t AsianLanguage() {
  static const hb_language_t language = [] {
    const std::string& spoken = Device().languages;
    size_t first = spoken.npos;
    for (const char* asian : {"zh", "ja", "ko"}) first = std::min(first, spoken.find(asian));
    return first == spoken.npos ? HB_LANGUAGE_INVALID
                                : hb_language_from_string(spoken.c_str() + first, int(spoken.find(',', first) - first));
  }();
  return language;
}

// --- letters as pictures ---

struct LetterPicture {
  AtlasPlace place;
  int left = 0, top = 0;  // from the pen, in pixels
};

LetterPicture DrawLetter(uint32_t face_id, uint32_t index, float pixels, float outline) {
  const Face& face = *GetFace(face_id);
  FT_Glyph glyph = nullptr;
  FT_Set_Char_Size(face.file, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
  if (FT_Load_Glyph(face.file, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};
  if (face.bolder > 0) FT_Outline_Embolden(&face.file->glyph->outline, FT_Pos(face.bolder * pixels * 64));
  if (FT_Get_Glyph(face.file->glyph, &glyph)) return {};
  if (outline > 0) {
    FT_Stroker stroker;
    FT_Stroker_New(Library(), &stroker);
    FT_Stroker_Set(stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
    FT_Stroker_Done(stroker);
  }
  LetterPicture picture;
  if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = drawn->bitmap;
    std::vector<uint8_t> alpha;
    for (unsigned row = 0; row < bitmap.rows; ++row)
      alpha.insert(alpha.end(), bitmap.buffer + row * bitmap.pitch, bitmap.buffer + row * bitmap.pitch + bitmap.width);
    if (!alpha.empty()) picture = {AddToAtlas(int(bitmap.width), int(bitmap.rows), alpha), drawn->left, drawn->top};
  }
  FT_Done_Glyph(glyph);
  return picture;
}

const LetterPicture& GetLetter(uint32_t face, uint32_t index, float pixels, float outline) {
  static std::unordered_map<uint64_t, LetterPicture> letters;
  const auto size = uint64_t(std::lround(pixels * 8)), line = uint64_t(std::lround(outline * 8));
  const uint64_t key = uint64_t(face) << 56 | uint64_t(index) << 32 | size << 12 | line;
  const auto found = letters.find(key);
  if (found != letters.end()) return found->second;
  if (RenewAtlas()) letters.clear();
  return letters[key] = DrawLetter(face, index, size / 8.f, line / 8.f);
}

// --- reading ---

struct Letter {
  char32_t code;
  float size;
  Color color;
  bool tagged;
};

// What is not a well-formed tag stays in the text.
std::vector<Letter> Read(std::string_view text, const TextStyle& style) {
  std::vector<Letter> letters;
  std::vector<Color> colors;
  std::vector<float> sizes{style.size};
  while (!text.empty()) {
    if (text[0] == '<') {
      const size_t end = text.find('>');
      std::string_view tag = text.substr(1, end == text.npos ? 0 : end - 1);
      const size_t equals = tag.find('=');
      std::string_view value = equals == tag.npos ? "" : tag.substr(equals + 1);
      if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
      bool known = false;
      if (tag == "/color" && !colors.empty()) {
        colors.pop_back();
        known = true;
      } else if (tag == "/size" && sizes.size() > 1) {
        sizes.pop_back();
        known = true;
      } else if (tag.starts_with("color=")) {
        if (const auto color = ParseColor(value)) {
          colors.push_back(*color);
          known = true;
        }
      } else if (tag.starts_with("size=")) {
        float size = 0;
        std::from_chars(value.data(), value.data() + value.size(), size);
        if (size > 0 && size <= 1000) {
          sizes.push_back(size);
          known = true;
        }
      }
      if (known) {
        text.remove_prefix(end + 1);
        continue;
      }
    }
    char32_t code = NextCode(text);
    if (code == '\t') code = ' ';
    if (code != '\n' && (code < ' ' || (code >= 0xFE00 && code <= 0xFE0F))) continue;  // variants of pictures
    letters.push_back({code, sizes.back(), colors.empty() ? style.color : colors.back(), !colors.empty()});
  }
  return letters;
}

// --- lines ---

bool KnowsNoSpaces(char32_t code) {  // Chinese and Japanese; Korean does
  return (code >= 0x2E80 && code < 0xA000) || (code >= 0xF900 && code < 0xFB00) || (code >= 0xFF00 && code < 0xFFF0) ||
         code >= 0x20000;
}

// In these Japanese spells words from abroad, which stay whole.
bool IsKatakana(char32_t code) { return code >= U'ァ' && code <= U'ー' && code != U'・'; }

bool CanBreakBetween(char32_t a, char32_t b) {
  static constexpr std::u32string_view
      kNeverFirst = U"、。，．・：；？！）〕］｝〉》」』】ーぁぃぅぇぉっゃゅょァィゥェォッャュョ,.!?:;)]}%…",
      kNeverLast = U"（〔［｛〈《「『【([{";
  if (b == ' ') return false;
  if (a == ' ' || a == 0x200B) return true;
  if ((IsKatakana(a) && IsKatakana(b)) || (a >= '0' && a <= '9')) return false;  // a number, and what it counts
  return (KnowsNoSpaces(a) || KnowsNoSpaces(b)) && a != 0xA0 && b != 0xA0 && kNeverFirst.find(b) == kNeverFirst.npos &&
         kNeverLast.find(a) == kNeverLast.npos;
}

struct Shaped {
  uint32_t face, index;
  size_t letter;
  float advance;
  Vec2 offset;
};

// The pictures of letters and their distances, from the font's own rules.
std::vector<Shaped> ShapeLetters(std::span<const Letter> letters, const TextStyle& style) {
  std::vector<Shaped> shaped;
  std::vector<hb_codepoint_t> codes;
  for (const Letter& letter : letters) codes.push_back(letter.code);
  static hb_buffer_t* const buffer = hb_buffer_create();
  static const hb_feature_t fixed_digits{HB_TAG('t', 'n', 'u', 'm'), 1, 0, unsigned(-1)};
  for (size_t first = 0, end; first < letters.size(); first = end) {
    const float size = letters[first].size;
    const uint32_t face = FaceFor(codes[first], style.weight, size);
    for (end = first + 1; end < letters.size() && letters[end].size == size; ++end)
      if (codes[end] != ' ' && FaceFor(codes[end], style.weight, size) != face) break;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_codepoints(buffer, codes.data(), int(codes.size()), unsigned(first), int(end - first));
    if (face / kWeights == kAsian) hb_buffer_set_language(buffer, AsianLanguage());
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_shape(GetFace(face)->shaping, buffer, &fixed_digits, style.fixed_digits ? 1 : 0);
    unsigned count;
    const auto* info = hb_buffer_get_glyph_infos(buffer, &count);
    const auto* place = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = size / kEm;
    for (unsigned i = 0; i < count; ++i)
      shaped.push_back({face,
                        info[i].codepoint,
                        info[i].cluster,
                        place[i].x_advance * em,
                        {place[i].x_offset * em, place[i].y_offset * em}});
  }
  return shaped;
}

// The font's own measures: a single line's capitals stand in the middle of its height.
constexpr float kAscent = 0.969f, kLineHeight = 1.21f;

class Layout {
 public:
  Layout(const TextStyle& style, float width) : width_(width) { block_->style = style; }

  void Paragraph(std::span<const Letter> letters, float size) {
    const auto shaped = ShapeLetters(letters, block_->style);
    const auto shortened = Shorten(shaped, letters);
    if (shortened.empty()) Break(shaped, letters, size);
    else Break(ShapeLetters(shortened, block_->style), shortened, size);
  }

  std::shared_ptr<const TextBlock> Finish() {
    const float share = block_->style.align == Align::Left ? 0 : block_->style.align == Align::Right ? 1 : 0.5f;
    for (size_t i = 0; i < lines_.size(); ++i) {
      const size_t end = i + 1 < lines_.size() ? lines_[i + 1].first : block_->glyphs.size();
      for (size_t k = lines_[i].first; k < end; ++k)
        block_->glyphs[k].pen.x += (block_->size.x - lines_[i].width) * share;
    }
    return block_;
  }

 private:
  // What fits of a line that is too long, with "…" in place of the rest. Empty when all of it fits.
  std::vector<Letter> Shorten(std::span<const Shaped> shaped, std::span<const Letter> letters) const {
    const float longest = block_->style.longest;
    float width = 0;
    for (const Shaped& s : shaped) width += s.advance;
    if (longest <= 0 || width <= longest + 1 || shaped.size() < 2) return {};
    size_t count = shaped.size();
    while (count > 1 && width > longest - letters[0].size) width -= shaped[--count].advance;  // the dots need room
    size_t end = shaped[count].letter;
    while (end > 1 && letters[end - 1].code == ' ') --end;
    std::vector<Letter> kept(letters.begin(), letters.begin() + long(end));
    kept.push_back(letters[0]);
    kept.back().code = U'…';
    return kept;
  }

  // Centred lines are about as long as each other: no last word stands alone.
  void Break(std::span<const Shaped> shaped, std::span<const Letter> letters, float size) {
    std::vector<size_t> ends = Ends(shaped, letters, width_);
    if (block_->style.align == Align::Center && ends.size() > 1) {
      float narrow = width_ / float(ends.size()), wide = width_;
      while (wide - narrow > letters[0].size / 4) {
        const float between = (narrow + wide) / 2;
        auto closer = Ends(shaped, letters, between);
        if (closer.size() > ends.size()) {
          narrow = between;
          continue;
        }
        wide = between;
        ends = std::move(closer);
      }
      if (const size_t pause = ends.size() == 2 ? Pause(shaped, letters) : 0) ends.front() = pause;
    }
    size_t first = 0;
    for (const size_t end : ends) {
      Line(shaped.subspan(first, end - first), letters, size);
      first = end;
    }
  }

  // Where a sentence or its part ends near the middle. Without spaces that is the only safe place between two words.
  size_t Pause(std::span<const Shaped> shaped, std::span<const Letter> letters) const {
    float all = 0, x = 0;
    for (const Shaped& s : shaped) all += s.advance;
    float nearest = std::min(all / 4, width_ - all / 2);  // from the middle, so that both lines fit
    size_t found = 0;
    for (size_t i = 0; i + 1 < shaped.size(); ++i) {
      x += shaped[i].advance;
      const char32_t code = letters[shaped[i].letter].code, next = letters[shaped[i + 1].letter].code;
      const bool pauses = code == U'。' || code == U'、' || code == U'！' || code == U'？' || code == U'，';
      if (!pauses || !CanBreakBetween(code, next) || std::abs(x - all / 2) > nearest) continue;
      nearest = std::abs(x - all / 2);
      found = i + 1;
    }
    return found;
  }

  // Where each line ends that is at most so wide.
  static std::vector<size_t> Ends(std::span<const Shaped> shaped, std::span<const Letter> letters, float width) {
    std::vector<size_t> ends;
    size_t first = 0, can_break = 0;
    float x = 0, x_at_break = 0;
    bool torn = false;
    for (size_t i = 0; i < shaped.size(); ++i) {
      const char32_t code = letters[shaped[i].letter].code;
      if (i > first && CanBreakBetween(letters[shaped[i - 1].letter].code, code)) {
        can_break = i;
        x_at_break = x;
        torn = false;
      }
      x += shaped[i].advance;
      if (width <= 0 || code == ' ' || x <= width + 0.01f) continue;
      if (can_break <= first) {
        torn = torn || IsNoWord(shaped.subspan(first), letters);
        if (!torn || i == first) continue;
        can_break = i;
        x_at_break = x - shaped[i].advance;
      }
      ends.push_back(can_break);
      first = can_break;
      x -= x_at_break;
    }
    ends.push_back(shaped.size());
    return ends;
  }

  // A word that is wider than the line stands over, but an address or a file's name is torn apart.
  static bool IsNoWord(std::span<const Shaped> rest, std::span<const Letter> letters) {
    size_t length = 0;
    while (length < rest.size() && letters[rest[length].letter].code != ' ') ++length;
    return length > 30;
  }

  void Line(std::span<const Shaped> shaped, std::span<const Letter> letters, float size) {
    while (!shaped.empty() && letters[shaped.back().letter].code == ' ') shaped = shaped.first(shaped.size() - 1);
    if (!shaped.empty()) size = 0;
    for (const Shaped& s : shaped) size = std::max(size, letters[s.letter].size);
    block_->largest = std::max(block_->largest, size);
    lines_.push_back({block_->glyphs.size(), 0});
    float x = 0;
    const float base = -block_->size.y - size * kAscent;
    for (const Shaped& s : shaped) {
      const Letter& letter = letters[s.letter];
      if (letter.code != ' ')
        block_->glyphs.push_back({s.face, s.index, letter.size, Vec2{x, base} + s.offset, letter.color, letter.tagged});
      x += s.advance;
    }
    lines_.back().width = x;
    block_->size = {std::max(block_->size.x, x), block_->size.y + size * kLineHeight};
  }

  struct LineStart {
    size_t first;
    float width;
  };
  std::shared_ptr<TextBlock> block_ = std::make_shared<TextBlock>();
  std::vector<LineStart> lines_;
  float width_;
};

}  // namespace

void LoadFonts() {
  if (!GetFace(kText * kWeights) || !GetFace(kDisplay * kWeights))
    throw std::runtime_error("No font to write with: please install the package fonts-inter");
}

std::shared_ptr<const TextBlock> LayOutText(std::string_view text, const TextStyle& style, float width) {
  width = std::max(width, 0.f);  // a box without room doesn't break lines
  struct Known {
    std::string text;
    TextStyle style;
    float width;
    std::shared_ptr<const TextBlock> block;
  };
  static std::unordered_multimap<size_t, Known> blocks;
  const size_t key = std::hash<std::string_view>()(text) ^ size_t(style.size * 64) << 20 ^ size_t(width * 4) << 36;
  for (auto [it, end] = blocks.equal_range(key); it != end; ++it)
    if (it->second.text == text && it->second.width == width && it->second.style == style) return it->second.block;

  LoadFonts();
  const auto letters = Read(text, style);
  Layout layout(style, width);
  for (size_t first = 0; first <= letters.size();) {
    size_t end = first;
    while (end < letters.size() && letters[end].code != '\n') ++end;
    layout.Paragraph(std::span(letters).subspan(first, end - first),
                     end < letters.size() ? letters[end].size : style.size);
    first = end + 1;
  }
  if (blocks.size() >= 2000)
    std::erase_if(blocks, [](const auto& known) { return known.second.block.use_count() == 1; });
  return blocks.emplace(key, Known{std::string(text), style, width, layout.Finish()})->second.block;
}

const std::vector<TextBlock::Picture>& TextBlock::Pictures(float scale) const {
  if (scale_ == scale) return pictures_;
  scale_ = scale;
  pictures_.clear();
  const auto add = [&](float outline, Vec2 offset, const Color* color) {
    for (const Glyph& glyph : glyphs) {
      const LetterPicture& letter = GetLetter(glyph.face, glyph.index, glyph.size * scale, outline * scale);
      if (!letter.place.texture) continue;
      const float x = std::round((glyph.pen.x + offset.x) * scale) + float(letter.left);
      const float y = std::round((glyph.pen.y + offset.y) * scale) + float(letter.top - letter.place.area.h);
      pictures_.push_back({{x, y, float(letter.place.area.w), float(letter.place.area.h)},
                           letter.place.Uv(),
                           letter.place.texture,
                           color ? *color : glyph.color,
                           !color && !glyph.tagged});
    }
  };
  const float outline = style.outline.a > 0 ? style.outline_width : 0;
  if (style.shadow.a > 0) add(outline, style.shadow_offset, &style.shadow);
  if (outline > 0) add(outline, {}, &style.outline);
  add(0, {}, nullptr);
  return pictures_;
}

}  // namespace platform
