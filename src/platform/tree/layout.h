#pragma once
// Layout files: what a screen looks like, one object a line, two spaces of indentation a level.
//
//   box SongRow height=176 color=panel corner=24
//     image cover left=16 width=144 height=144 corner=16
//     text title left=184 right=220 top=24 height=56 font=44 align=left "Title"
//     button play right=16 width=180 height=112 color=accent "@play"
//     use Badge
//       at sign color=warn
//
// A line is a kind, a name when others speak of the object, and words, most with a value. Edges (left, right, top,
// bottom) are distances from the parent's; two opposite ones stretch the object; without any it lies in the middle,
// moved by x and y. Texts that begin with @ are keys of the text tables. Colours and numbers have names in style.txt.
// A line "use NAME" takes in another file, also one of assets/bundles/stage and parts; what is indented below it goes
// into that file's object `content`, if there is one. "at NAME" dresses what is there already: the object of that name
// below the line it is indented under, else anywhere in the file so far. A faulty file goes to the error sink and leaves its place empty.
// Kinds and words are registered where they are made, see below.

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/run/registry.h"
#include "platform/tree/object.h"

namespace platform {

struct LayoutError : std::runtime_error {
  using std::runtime_error::runtime_error;  // "MainRoom.txt:12: unknown word 'colr'"
};

// A value as written. A wrong one throws std::invalid_argument, to which the reader adds file and line.
struct LayoutValue {
  std::string text;
  float Number() const;   // or a name from style.txt
  Vec2 Pair() const;      // "640x480", "0.5,1"
  Color ToColor() const;  // "#FFB03B", "#FFB03B80", a name from style.txt, "accent/0.5" for a share of it
  bool Flag() const { return text != "no"; }  // a word without a value means yes
};

class Layout {
 public:
  static std::shared_ptr<const Layout> Find(const std::string& name);  // assets/layouts/NAME.txt; none if there is none
  static Layout Parse(const std::string& name, std::string_view text);  // throws LayoutError
  Object Make(Object parent = {}) const;                                // its first line's object, with all below it

 private:
  using Users = std::vector<const Layout*>;  // those that are being built around it
  Object Build(Object parent, Users& users) const;
  Object BuildLines(Object parent, Users& users) const;  // no hook runs before all of it is there
  struct Line {
    int number, depth;
    std::string kind, name;
    std::vector<std::pair<std::string, LayoutValue>> words;
  };
  std::string name_;
  std::vector<Line> lines_;
  std::shared_ptr<const Layout>
      own_;  // the game's, of one that comes with a theme: takes its place when that is faulty
};

// Registration, as static objects:  const LayoutKind kSlider("slider", [](Object o) { o.Add<SliderPart>(); });
struct LayoutKind : Registered<LayoutKind> {
  std::function<void(Object)> make;
};
struct LayoutWord : Registered<LayoutWord> {
  std::function<void(Object, const LayoutValue&)> apply;
};
// A component that a layout adds by its name, with a word "+NAME".
template <class T>
struct LayoutComponent {
  explicit LayoutComponent(std::string name) : word{"+" + name, [](Object o, const LayoutValue&) { o.Add<T>(); }} {}
  const LayoutWord word;
};

void MakeKind(const std::string& kind, Object object);  // gives the object what the kind brings
void ForgetLayouts();                                   // each is read anew at its next use, style.txt too
void SetTextLookup(std::function<std::string(const std::string& key)> lookup);
std::string TextOfKey(const std::string& key);
Color StyleColor(const std::string& name);

}  // namespace platform
