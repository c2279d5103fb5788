/*
 * Turns indented texts into trees of objects. A text is looked up by name, parsed once into lines
 * of depth, kind, name and words, and kept; each building then walks the lines, makes or finds an
 * object for each, applies its words and places it last. Values stay text until that moment, when
 * names in them are looked up in the style. A theme can lay its own text over the package's one
 * and falls back to it when building fails. Layouts, style and file times are shared state and are
 * dropped together, so the next request reads them anew.
 */
#include "platform/tree/layout.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <map>
#include <optional>

#include "platform/data/files.h"
#include "platform/run/time.h"
#include "platform/tree/theme.h"
#include "platform/tree/view.h"
#include "platform/ui/widgets.h"

namespace platform {
namespace {

// Holds only what was found. A layout is shared, so one that is being built outlives the clearing
// of this map.
std::map<std::string, std::shared_ptr<const Layout>> known_layouts;
std::optional<Bundle> theme;
std::map<std::string, std::string> style;  // names for colours and numbers; empty until it is read
std::map<std::string, std::filesystem::file_time_type> files_read;  // and when each had changed last

// Set before main() begins, by a file that may be initialised earlier than this one.
std::function<std::string(const std::string&)>& TextLookup() {
  // Made at the first call, so it exists even when another file's initialisation asks for it
  // first.
  static std::function<std::string(const std::string&)> lookup;
  return lookup;
}

// Does not throw: a file that is gone gives the smallest time, which differs from the one noted,
// so a deletion counts as a change too.
std::filesystem::file_time_type LastChange(const std::string& file) {
  std::error_code gone;
  return std::filesystem::last_write_time(file, gone);
}

// The first folder that has the name wins. An empty result stands for a missing file as well as
// for an empty one.
std::string ReadLayoutFile(const std::string& name) {
  for (const char* folder :
       {"/assets/layouts/", "/assets/bundles/stage/", "/assets/bundles/parts/", "/assets/bundles/badges/"}) {
    const std::string file = PackageDirectory() + folder + name + ".txt";
    if (!FileExists(file)) continue;
    // The time is noted before the reading, so a change between the two is noticed at the next
    // look instead of being missed.
    files_read[file] = LastChange(file);
    return ReadFile(file);
  }
  return {};
}

// Whoever changes a file sees it when he opens the screen again.
void ForgetIfChanged() {
  static double looked = 0;
  // Every Find comes through here, also those for nested layouts, so the disk is asked only after
  // the clock has moved on by 0.5.
  if (MachineTime() < looked + 0.5) return;
  looked = MachineTime();
  const auto changed = [](const auto& read) { return LastChange(read.first) != read.second; };
  if (std::ranges::any_of(files_read, changed)) ForgetLayouts();
}

// The whole text must be a number: "12px" or a space at the end gives none. from_chars also reads
// "inf" and "nan", which the last check refuses.
std::optional<float> ToNumber(std::string_view text) {
  float number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
    return std::nullopt;
  return number;
}

std::optional<Color> ToColorCode(std::string_view text) {  // "#FFB03B" or "#FFB03B80"
  uint32_t number = 0;
  if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
  const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  // Eight digits: the upper 24 bits are the colour, the lowest byte its alpha. "#FFB03B80" gives
  // FFB03B and 128/255, about 0.5.
  if (text.size() == 9) return Color::Hex(number >> 8, static_cast<float>(number & 255) / 255);
  return Color::Hex(number);
}

std::string OfTheme(const std::string& name) { return theme ? theme->Take(name + ".txt").value_or("") : ""; }

// Runs over the same table once for the package and once for the theme. The value is all that
// follows the gap up to the end of the line.
void ReadStyle(const std::string& text) {
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    const std::string line = text.substr(at, end - at);
    at = end + 1;
    const size_t gap = line.find(' ');
    if (line.starts_with("//") || gap == std::string::npos) continue;
    const std::string value = line.substr(line.find_first_not_of(' ', gap));
    std::string& known = style[line.substr(0, gap)];
    // A theme changes a colour into a colour, and a number into a number.
    const bool fits = ToColorCode(known) ? ToColorCode(value).has_value() : ToNumber(value).has_value();
    // A name that is new has just been entered as empty and takes any value, so a theme may add
    // names. With "#FFB03B" known, "12" is ignored and "#000000" taken.
    if (known.empty() || fits) known = value;
  }
}

const std::map<std::string, std::string>& Style() {
  if (!style.empty()) return style;
  // The package comes first, since the theme's values are measured against the kinds of value
  // already there.
  ReadStyle(ReadLayoutFile("style"));
  ReadStyle(OfTheme("style"));
  return style;
}

// Looks up one step only: a value that is itself a name is not followed. The result refers to the
// argument or into the table, so it must not be kept beyond either, nor over ForgetLayouts.
const std::string& Named(const std::string& text) {
  const auto found = Style().find(text);
  return found == Style().end() ? text : found->second;
}

// Parse and BuildLines catch this and add the file and the line.
[[noreturn]] void Wrong(const std::string& text, const char* wanted) {
  throw std::invalid_argument("'" + text + "' is not " + wanted);
}

// The words of a line. Quotes hold a text together; "\n" in it is a new line.
std::vector<std::string> Split(std::string_view line) {
  std::vector<std::string> words;
  for (size_t at = 0; at < line.size();) {
    if (line[at] == ' ') {
      ++at;
      continue;
    }
    // Only between words: inside a word or a quoted text, "//" stays as it is.
    if (line.substr(at).starts_with("//")) break;
    std::string word;
    bool quoted = false;
    for (; at < line.size() && (quoted || line[at] != ' '); ++at) {
      // The quotes stay in the word, because Parse tells a text from a plain word by them;
      // Unquoted takes them away later.
      if (line[at] == '"') quoted = !quoted;
      if (line.substr(at).starts_with("\\n")) {
        word += '\n';
        ++at;
      } else word += line[at];
    }
    if (quoted) throw std::invalid_argument("a text without its closing quote");
    words.push_back(std::move(word));
  }
  return words;
}

std::string Unquoted(std::string text) {
  std::erase(text, '"');
  return text;
}

// Edges and sizes make sense only together, so they are applied after the other words.
struct Placement {
  // Unset is not the same as 0: Axis chooses its case by which edges are given.
  std::optional<float> left, right, top, bottom, width, height, x, y;

  // False means that the word is none of these, and the caller then tries LayoutWord.
  bool Take(const std::string& word, const LayoutValue& value) {
    const std::pair<const char*, std::optional<float>*> fields[] = {
        {"left", &left},   {"right", &right},   {"top", &top}, {"bottom", &bottom},
        {"width", &width}, {"height", &height}, {"x", &x},     {"y", &y}};
    for (const auto& [name, field] : fields)
      if (word == name) return *field = value.Number(), true;
    if (word == "size") {
      width = value.Pair().x;
      height = value.Pair().y;
      return true;
    }
    if (word == "fill") {
      // Fills only what is still open, and a later word overwrites it, so "left=48 fill" and "fill
      // left=48" come to the same.
      if (!left) left = 0;
      if (!right) right = 0;
      if (!top) top = 0;
      if (!bottom) bottom = 0;
      return true;
    }
    return false;
  }

  // Works out one direction. The anchors are shares of the parent, the offset is what the size
  // adds to the span between them, and the position is that of the pivot.
  static void Axis(std::optional<float> low, std::optional<float> high, std::optional<float> length,
                   std::optional<float> shift, float pivot, float& anchor_low, float& anchor_high, float& position,
                   float& offset) {
    const float size = length.value_or(0);
    if (low && high) {
      anchor_low = 0;
      anchor_high = 1;
      // Stretched between both edges; a length given as well is ignored. With left=40 right=10 the
      // size is the parent's less 50, and a pivot of 0.5 moves by 20 - 5 = 15.
      offset = -*low - *high;
      position = *low * (1 - pivot) - *high * pivot;
    } else if (low) {
      anchor_low = anchor_high = 0;
      offset = size;
      position = *low + size * pivot;
    } else if (high) {
      anchor_low = anchor_high = 1;
      offset = size;
      // Measured back from the far edge: right=10 width=100 with a pivot of 0.5 gives -10 - 50 =
      // -60.
      position = -*high - size * (1 - pivot);
    } else {
      anchor_low = anchor_high = 0.5f;
      offset = size;
      // Without an edge the object's middle lies on the parent's middle, whatever its pivot: a
      // pivot of 0 and a size of 100 give -50.
      position = (pivot - 0.5f) * size;
    }
    position += shift.value_or(0);
  }

  void ApplyTo(Node& node) const {
    Axis(left, right, width, x, node.pivot.x, node.anchor_min.x, node.anchor_max.x, node.position.x,
         node.size_offset.x);
    // The low edge is the bottom, so y grows upwards.
    Axis(bottom, top, height, y, node.pivot.y, node.anchor_min.y, node.anchor_max.y, node.position.y,
         node.size_offset.y);
  }
};

}  // namespace

float LayoutValue::Number() const {
  if (const auto number = ToNumber(Named(text))) return *number;
  Wrong(text, "a number");
}

Vec2 LayoutValue::Pair() const {
  // "880x112" and "0.5,1" are pairs, "12" alone counts for both. Names of the style are not looked
  // up here.
  const size_t gap = text.find_first_of("x,");
  const auto first = ToNumber(std::string_view(text).substr(0, gap));
  if (first && gap == std::string::npos) return {*first, *first};
  const auto second = gap == std::string::npos ? std::nullopt : ToNumber(std::string_view(text).substr(gap + 1));
  if (!first || !second) Wrong(text, "a pair of numbers");
  return {*first, *second};
}

Color LayoutValue::ToColor() const {
  // "NAME/0.5" is the colour of that name with an alpha of 0.5. The slash is cut off before the
  // lookup, so it must stand in the layout's text and not in the style's value.
  if (const size_t slash = text.find('/'); slash != std::string::npos) {
    const auto share = ToNumber(std::string_view(text).substr(slash + 1));
    if (!share) Wrong(text, "a colour");
    return LayoutValue{text.substr(0, slash)}.ToColor().WithAlpha(*share);
  }
  if (const auto color = ToColorCode(Named(text))) return *color;
  Wrong(text, "a colour");
}

void MakeKind(const std::string& kind, Object object) {
  const LayoutKind* known = LayoutKind::Find(kind);
  if (!known) throw std::invalid_argument("unknown kind '" + kind + "'");
  known->make(object);
}

void SetTextLookup(std::function<std::string(const std::string&)> lookup) { TextLookup() = std::move(lookup); }
// Without a lookup the key itself is shown.
std::string TextOfKey(const std::string& key) { return TextLookup() ? TextLookup()(key) : key; }
Color StyleColor(const std::string& name) { return LayoutValue{name}.ToColor(); }

void ForgetLayouts() {
  known_layouts.clear();
  style.clear();
  files_read.clear();
}

// Kept layouts may come from the former theme or be linked to its texts, and the style is mixed
// from both, so all of it has to go.
void UseTheme(std::optional<Bundle> bundle) {
  theme = std::move(bundle);
  ForgetLayouts();
}

std::shared_ptr<const Layout> Layout::Find(const std::string& name) {
  // Must come before the search, as it may empty the map.
  ForgetIfChanged();
  const auto found = known_layouts.find(name);
  if (found != known_layouts.end()) return found->second;
  std::shared_ptr<const Layout> layout;
  if (const std::string text = ReadLayoutFile(name); !text.empty())
    layout = std::make_shared<const Layout>(Parse(name, text));
  if (const std::string text = OfTheme(name); !text.empty())
    Guarded([&] {
      Layout themed = Parse(name, text);
      themed.own_ = layout;
      // Assigned last: if the theme's text does not parse, the package's layout is still the one
      // in hand.
      layout = std::make_shared<const Layout>(std::move(themed));
    });
  // A name without any text is not remembered, so a file added later is found at the next call.
  return layout ? known_layouts[name] = layout : nullptr;
}

Layout Layout::Parse(const std::string& name, std::string_view text) {
  Layout layout;
  layout.name_ = name;
  int number = 0;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    const std::string_view line = text.substr(at, end - at);
    at = end + 1;
    ++number;
    try {
      auto words = Split(line);
      if (words.empty()) continue;
      const auto indent = line.find_first_not_of(' ');
      const int depth = static_cast<int>(indent / 2);
      // Two spaces are one level, and a line may go at most one level below the line before it:
      // after a depth of 1, four spaces are right and six are wrong.
      const int deepest = layout.lines_.empty() ? 0 : layout.lines_.back().depth + 1;
      if (indent % 2 || depth > deepest) throw std::invalid_argument("wrong indentation");
      if (depth == 0 && !layout.lines_.empty()) throw std::invalid_argument("a second object at the top");
      Line parsed{number, depth, words[0], "", {}};
      size_t first = 1;
      const bool refers = words[0] == "use" || words[0] == "at";
      if (refers && words.size() < 2) throw std::invalid_argument(words[0] + " what?");
      // The second word is a name unless it looks like a value: in "slider Volume width=880" it
      // is, in "slider width=880" there is none.
      const bool named = words.size() > 1 && words[1].find_first_of("=\"+") == std::string::npos && words[1] != "fill";
      if (named && !refers && LayoutWord::Find(words[1]))  // a word alone may follow later in the line
        throw std::invalid_argument("'" + words[1] + "' is a word, no object can be called so");
      if (named || refers) parsed.name = words[first++];
      if (!refers && !LayoutKind::Find(words[0])) throw std::invalid_argument("unknown kind '" + words[0] + "'");
      for (; first < words.size(); ++first) {
        const std::string& word = words[first];
        const size_t equals = word.find('=');
        std::string key = word.substr(0, equals), value;
        if (equals != std::string::npos) value = Unquoted(word.substr(equals + 1));
        // Overrides the split at "=" above, so a quoted text may contain that sign.
        if (word[0] == '"') {
          key = "text";
          value = Unquoted(word);
        }
        // Tried with a harmless "0" just to learn whether the word exists. A misspelt word thus
        // fails in parsing, while a wrong value shows only in building.
        if (!LayoutWord::Find(key) && !Placement().Take(key, {"0"}))
          throw std::invalid_argument("unknown word '" + key + "'");
        parsed.words.emplace_back(std::move(key), LayoutValue{std::move(value)});
      }
      layout.lines_.push_back(std::move(parsed));
    } catch (const std::invalid_argument& error) {
      throw LayoutError(name + ".txt:" + std::to_string(number) + ": " + error.what());
    }
  }
  if (layout.lines_.empty()) throw LayoutError(name + ".txt:1: nothing in it");
  return layout;
}

Object Layout::Make(Object parent) const {
  Users users;
  const Object made = Build(parent, users);
  // The objects were made inactive; once the tree is complete they take over the parent's state
  // together. Nested layouts go through Build and wait for this call.
  made.node()->UpdateActive(made.node()->parent->active_in_tree);
  return made;
}

Object Layout::Build(Object parent, Users& users) const {
  // The chain of layouts now being built, by which BuildLines notices one that uses itself.
  users.push_back(this);
  const Scope built([&] { users.pop_back(); });
  try {
    return BuildLines(parent, users);
  } catch (const LayoutError&) {
    if (!own_) throw;
    ReportError(std::current_exception());
  }
  // Reached only when the theme's layout failed; its unfinished tree has been destroyed by then.
  // An error in the package's own layout goes on to the caller.
  return own_->Build(parent, users);
}

Object Layout::BuildLines(Object parent, Users& users) const {
  Object root;
  std::vector<Object> above;  // where the children of each depth go
  for (const Line& line : lines_) {
    // Leaves only the ancestors of this line. For depths 0, 1, 2, 1 the last line cuts the list to
    // one entry and so goes below the root again.
    above.resize(static_cast<size_t>(line.depth));
    const Object to = above.empty() ? parent : above.back();
    Object made;
    try {
      Placement placement;
      if (line.kind == "use") {
        try {
          const auto used = Find(line.name);
          if (!used) throw std::invalid_argument("no layout '" + line.name + "'");
          if (std::ranges::find(users, used.get()) != users.end())
            throw std::invalid_argument("'" + line.name + "' uses itself");
          made = used->Build(to, users);
        } catch (const LayoutError&) {  // a wrong figure takes no screen down with it
          ReportError(std::current_exception());
          made = Object::Make(line.name, to);
          made.node()->active_in_tree = false;
        }
        // Start values, so that "use NAME x=10" keeps the size the used layout gave itself.
        placement.width = made.Size().x;
        placement.height = made.Size().y;
      } else if (line.kind == "at") {
        // The nearest is preferred: first below the line's parent, then in the whole tree built so
        // far.
        made = to.FindBelow(line.name);
        if (!made) made = root.FindBelow(line.name);
        if (!made) throw std::invalid_argument("nothing is called '" + line.name + "'");
        placement = {.width = made.Size().x, .height = made.Size().y, .x = made.Position().x, .y = made.Position().y};
      } else {
        made = Object::Make(line.name.empty() ? line.kind : line.name, to);
        made.node()->active_in_tree = false;
        MakeKind(line.kind, made);
      }
      if (!root) root = made;
      // Lines with "use" and "at" keep their object's placing unless a word of placement follows;
      // new objects are always placed.
      bool placed = line.kind != "use" && line.kind != "at";
      for (const auto& [word, value] : line.words) {
        if (placement.Take(word, value)) placed = true;
        else LayoutWord::Find(word)->apply(made, value);
      }
      if (placed) placement.ApplyTo(*made.node());
    } catch (const std::invalid_argument& error) {
      // Takes away what was built so far, so that Build can begin afresh with the package's
      // layout.
      root.Destroy();
      throw LayoutError(name_ + ".txt:" + std::to_string(line.number) + ": " + error.what());
    }
    // Children written below a "use" go into its object called "content", if it has one, otherwise
    // directly into its root.
    const Object content = line.kind == "use" ? made.FindBelow("content") : Object();
    above.push_back(content ? content : made);
  }
  // The root carries the layout's name, whatever its first line calls it.
  root.SetName(name_);
  return root;
}

Object MakeLayout(const std::string& name, Object parent) {
  if (const auto layout = Layout::Find(name)) return layout->Make(parent);
  // Without a layout the caller still gets an object, empty and as large as its parent.
  const Object empty = Object::Make(name, parent);
  empty.Fill();
  return empty;
}

Object FindOrMakeWidget(Object view, const char* name, const char* kind) {
  // Without a kind this is only a search.
  if (const Object found = view.FindBelow(name); found || !kind || !view) return found;
  // One column gathers all widgets that the view's layout lacks; it is made for the first of them
  // and found by its name afterwards.
  Object column = view.Find("unplaced");
  if (!column) {
    column = Layout::Parse("unplaced", "column fill left=48 right=48 top=48 bottom=48 spacing=16").Make(view);
  }
  const std::string type = kind;
  const bool tall = type == "list" || type == "scroll", captioned = !tall && type != "slider";
  // Gives for example "slider Volume width=880 height=112", or "list Songs width=880 height=640".
  // Kinds other than these and "scroll" also get their name as a text.
  const std::string line = type + " " + name + " width=880 height=" + (tall ? "640" : "112") +
                           (captioned ? std::string(" \"") + name + "\"" : "");
  const Object made = Layout::Parse(name, line).Make(column);
  return made;
}

}  // namespace platform
