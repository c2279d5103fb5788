#pragma once
// Widgets: small handles, like Object, each with the operations of its kind. On an absent or destroyed widget a call
// does nothing and a question answers with an empty value.
//
// A handle's component (TextPart for Text, ...) is reached with ->part(), where a game needs more than the handle says.

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/draw/screen.h"

namespace platform {

template <class Part>
class Widget : public Object {
 public:
  Widget() = default;
  explicit Widget(Object object) : Object(object), part_(object ? object.GetOrAdd<Part>() : nullptr) {}
  Part* part() const { return part_.Get(); }
  void SetEnabled(bool enabled) const {
    if (Part* p = part()) p->SetEnabled(enabled);
  }

 protected:
  template <class Change>
  void With(Change change) const {
    if (Part* p = part()) change(*p);
  }

 private:
  Ref<Part> part_;
};

// --- what draws ---

class TextPart : public Graphic {
 public:
  TextPart() { catches = false; }
  std::string text;
  TextStyle style;
  float middle = 0.5f;  // where the lines lie in the rectangle: 0 top, 1 bottom
  bool wrap = true, fit = false,
       shrink = true;  // fit: the object takes the text's height; shrink: long words get smaller
  void Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) override;
  Vec2 OwnSize() const override;

 private:
  std::shared_ptr<const TextBlock> Block(float width) const;
  // The laid-out text is kept while nothing changes.
  mutable std::shared_ptr<const TextBlock> block_;
  mutable std::string block_text_;
  mutable TextStyle block_style_;
  mutable float block_width_ = -1;
};

class ImagePart : public Graphic {
 public:
  enum class Mode { Simple, Sliced, Tiled, Filled } mode = Mode::Simple;
  SpritePtr sprite;  // none: one plain colour
  bool keep_aspect = false;
  float amount = 1;  // Filled: the share that shows, from `from`
  enum class From { Left, Right, Bottom, Top } from = From::Left;
  std::optional<Color> lower;  // the colour at the lower edge, for soft grounds
  float round = 0;             // radius of a picture's corners
  void Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) override;
  Vec2 OwnSize() const override { return sprite ? sprite->Size() : Vec2(); }
};

// A sprite on the stage: as large as its pixels say, around its own pivot.
class SpriteRenderer : public Graphic {
 public:
  SpriteRenderer() { catches = false; }
  SpritePtr sprite;
  bool flip = false;
  void Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) override;
  Rect Place() const override;
};

// --- what answers touches ---

// A finger's events go to the components above the thing it touched, the nearest first. One that answers true to a
// drag keeps the finger for itself.
class Touchable {
 public:
  virtual ~Touchable() = default;
  virtual void Press(const Finger&) {}
  virtual bool Drag(const Finger&) { return false; }
  virtual void Release(const Finger&, bool /*inside*/) {}
  virtual void Cancel() {}
};
void PressWidget(const Finger& finger);
void DragWidget(const Finger& finger);
void ReleaseWidget(const Finger& finger);
bool IsSecondTap(Vec2 point);  // of two quick ones, and what the first one met has left: nothing hears it

class ButtonPart : public Component, public Touchable {
 public:
  Signal<> clicked, pressed, released;
  bool clickable = true;
  bool busy = false;  // with a task
  bool back = false;  // the way back from here, for the Escape key
  void Press(const Finger&) override;
  void Release(const Finger&, bool inside) override;
  void Cancel() override;
  void Click();  // as a tap would: nothing when it is not clickable

 protected:
  void Frame() override;

 private:
  float shrink_ = 0;
  bool down_ = false;
};
extern Signal<Object> AnyClicked;  // before the button's own actions; sounds hang on it

// Enter presses what is meant next, or what the arrows have chosen; Back leads back. Only where a finger could press now.
void PressByKey(InputEvent::Kind key);
void DrawChosen(DrawList& list);  // a frame around it

// --- handles ---

class Text : public Widget<TextPart> {
 public:
  using Widget::Widget;
  const Text& operator=(std::string_view text) const { return SetText(text), *this; }
  void SetText(std::string_view text) const {
    With([&](auto& p) { p.text = text; });
  }
  std::string Get() const { return part() ? part()->text : ""; }
  void SetColor(Color color) const {
    With([&](auto& p) { p.color = color; });
  }
  void SetFontSize(float size) const {
    With([&](auto& p) { p.style.size = size; });
  }
};

class Image : public Widget<ImagePart> {
 public:
  using Widget::Widget;
  void SetSprite(SpritePtr sprite) const {
    With([&](auto& p) { p.sprite = std::move(sprite); });
  }
  void SetTexture(TexturePtr texture) const;  // the whole picture; none shows nothing
  SpritePtr Sprite() const { return part() ? part()->sprite : nullptr; }
  void SetColor(Color color) const {
    With([&](auto& p) { p.color = color; });
  }
  Color GetColor() const { return part() ? part()->color : Color(); }
  void SetAmount(float amount) const {
    With([&](auto& p) { p.amount = amount; });
  }
  float Amount() const { return part() ? part()->amount : 0; }
};

class Button : public Widget<ButtonPart> {
 public:
  using Widget::Widget;
  explicit Button(Object object);
  void OnClick(std::function<void()> action) const;   // one more action
  void SetClick(std::function<void()> action) const;  // in place of all present ones
  void SetTask(std::function<Task<>()> begin) const;  // what pays: a second tap while it runs is nothing
  void Press() const {
    With([](auto& p) { p.Click(); });
  }  // as a tap would
  void ClearClicks() const {
    With([](auto& p) { p.clicked = {}; });
  }
  void SetClickable(bool clickable) const;  // a button that isn't is drawn paler
  void SetBack(bool back) const {
    With([=](auto& p) { p.back = back; });
  }
  bool Clickable() const { return part() && part()->clickable; }
  void SetCaption(std::string_view text) const;  // the first text below it
  std::string Caption() const;
};

// --- layout groups ---

// Places the active children one after another, in a row, a column or a grid.
class LayoutGroup : public Component {
 public:
  LayoutGroup() {
    if (object) object.node()->layout_group = this;
  }
  enum class Kind { Row, Column, Grid } kind = Kind::Column;
  float spacing = 0, line_spacing = 0;
  float left = 0, bottom = 0, right = 0, top = 0;  // padding
  int columns = 0;                                 // of a grid; 0: as many as fit
  float align = 0.5f;                              // across the direction: 0 left or top, 1 right or bottom
  float distribute = 0;                            // along it, when there is room: 0 start, 0.5 middle, 1 end
  bool stretch = false;  // children take the whole width of a column, the whole height of a row
  bool fit = false;      // the object takes the size of its content along the direction
  bool reversed = false;
  void Place();
  float ContentLength() const;  // along the direction, with padding
};
void LayOut(Object object);  // now, with all below it

}  // namespace platform
