#include "platform/ui/controls.h"

#include <algorithm>

#include "platform/draw/unicode.h"
#include "platform/run/time.h"

namespace platform {
namespace {

Image Box(const char* name, Object parent, const char* color, const char* look) {
  return Image(Layout::Parse(name, std::string("image ") + name + " color=" + color + " " + look).Make(parent));
}

void MakeGround(Object object) {
  if (!object || object.node()->graphic) return;
  auto* ground = object.Add<ImagePart>();
  ground->sprite = ShapeSprite({.corner = LayoutValue{"corner"}.Number()});
  ground->color = StyleColor("raised");
}

const LayoutKind kKinds[] = {
    {"slider",
     [](Object o) {
       Slider{o};
       Box("fill", o, "accent", "fill corner=corner");
       Box("handle", o, "ink", "size=56x56 shape=circle");
     }},
    {"toggle",
     [](Object o) {
       MakeGround(o);
       Toggle{o};
       Box("on", o, "accent", "fill corner=corner");
     }},
    {"input",
     [](Object o) {
       TextInput{o};
       Layout::Parse("shown", "text shown fill left=24 right=24 align=left").Make(o);
     }},
};
const LayoutComponent<ToggleGroup> kToggleGroup("ToggleGroup");
const LayoutWord kWords[] = {
    {"range", [](Object o, const LayoutValue& v) { Slider(o).SetRange(v.Pair().x, v.Pair().y); }},
    {"multiline", [](Object o, const LayoutValue& v) { o.Get<TextInputPart>()->multiline = v.Flag(); }},
    {"limit", [](Object o, const LayoutValue& v) { TextInput(o).SetLimit(static_cast<int>(v.Number())); }},
};

}  // namespace

// --- sliders ---

void SliderPart::Set(float value, bool quietly) {
  value = std::clamp(value, low, high);
  const float share = high > low ? (value - low) / (high - low) : 0;
  if (const Object fill = object.Find("fill")) fill.SetAnchors({0, 0}, {share, 1});
  if (const Object handle = object.Find("handle")) handle.SetAnchors({share, 0.5f}, {share, 0.5f});
  if (std::exchange(value_, value) != value && !quietly) changed(value);
}

void SliderPart::Press(const Finger& finger) {
  pressed();
  Drag(finger);
}

bool SliderPart::Drag(const Finger& finger) {
  const Rect place = object.LocalRect();
  const float share = ((object.ToScreen().Inverse() * finger.point).x - place.x) / std::max(1.f, place.w);
  Set(Mix(low, high, share));
  return true;
}

Slider::Slider(Object object) : Widget(object) { MakeGround(object); }
void Slider::SetRange(float low, float high) const {
  With([&](SliderPart& p) {
    p.low = low;
    p.high = high;
    p.Set(p.Get(), true);
  });
}
void Slider::OnChange(std::function<void(float)> action) const {
  With([&](SliderPart& p) { p.changed.Subscribe(&p, std::move(action)); });
}

// --- toggles ---

std::vector<Ref<TogglePart>> TogglePart::Group() const {
  const auto* group = object.GetAbove<ToggleGroup>();
  const auto all = group ? group->object.AllBelow<TogglePart>() : std::vector<TogglePart*>();
  return {all.begin(), all.end()};
}

Task<> TogglePart::Start() {
  const auto group = Group();
  on_ |= !group.empty() && std::none_of(group.begin(), group.end(), [](const auto& other) { return other->on_; });
  Show();
  return {};
}

void TogglePart::Set(bool on, bool quietly) {
  const auto group = Group();
  if (on == on_ || (!on && !group.empty())) return;
  Switch(on, quietly);
  for (const auto& other : group)
    if (other && other.Get() != this && other->on_) other->Switch(false, quietly);
}

void TogglePart::Switch(bool on, bool quietly) {
  on_ = on;
  Show();
  if (!quietly) changed(on);
}

void TogglePart::Show() { object.Find("on").SetActive(on_); }

Toggle::Toggle(Object object) : Button(object), toggle_(object ? object.Get<TogglePart>() : nullptr) {
  if (!object || toggle_) return;
  toggle_ = object.Add<TogglePart>();
  OnClick([toggle = toggle_] { toggle->Set(!toggle->IsOn()); });
}
void Toggle::OnChange(std::function<void(bool)> action) const {
  if (toggle_) toggle_->changed.Subscribe(toggle_.Get(), std::move(action));
}

static void ShowChosen(const Toggle& tab, bool chosen) {
  if (const Object name = tab.Find("name")) Text(name).SetColor(StyleColor(chosen ? "on_accent" : "ink"));
}

void PairTabs(Object toggles, Object pages, std::function<void(int tab)> chosen) {
  int first = 0;
  for (int tab = 0; tab < toggles.ChildCount(); ++tab) {
    const Toggle toggle(toggles.Child(tab));
    if (toggle.IsOn()) first = tab;
    toggle.OnChange([=](bool on) {
      ShowChosen(toggle, on);
      pages.Child(tab).SetActive(on);
      if (on && chosen) chosen(tab);
    });
  }
  const Toggle open(toggles.Child(first));
  open.SetQuietly(true);  // it may not have begun yet
  for (int page = 0; page < pages.ChildCount(); ++page) pages.Child(page).SetActive(page == first);
  ShowChosen(open, true);
  if (chosen) chosen(first);
}

// --- text inputs ---

namespace {

Ref<TextInputPart> focused;

void Type(const InputEvent& event) {
  if (!focused) return;
  std::string text = focused->Get();
  switch (event.kind) {
    case InputEvent::Kind::Text:  // what is pasted may have several lines
      std::ranges::copy_if(event.text, std::back_inserter(text),
                           [](char c) { return uint8_t(c) >= ' ' || (c == '\n' && focused->multiline); });
      break;
    case InputEvent::Kind::Backspace:
      while (!text.empty() && Utf16Units(text.back()) == 0) text.pop_back();
      if (!text.empty()) text.pop_back();
      break;
    case InputEvent::Kind::Enter:
      if (!focused->multiline) return focused->Blur();
      text += '\n';
      break;
    case InputEvent::Kind::Back: return focused->Blur();
    default: return;
  }
  focused->Set(std::move(text));
}

}  // namespace

bool Typing() { return static_cast<bool>(focused); }

void TextInputPart::Focus() {
  static const Scope typed = Typed.Subscribe(Type);
  static const Scope elsewhere = FingerDown.Subscribe([](const Finger& finger) {
    if (focused && !(finger.touched == focused->object)) focused->Blur();
  });
  if (focused) focused->Blur();
  focused = this;
  Show();
}

void TextInputPart::Blur() {
  if (!HasFocus()) return;
  focused = nullptr;
  Show();
}
bool TextInputPart::HasFocus() const { return focused.Get() == this; }

void TextInputPart::Set(std::string value) {
  if (limit > 0) value = CutToUtf16(value, static_cast<size_t>(limit));
  if (value == value_) return;
  value_ = std::move(value);
  Show();
  changed(value_);
}

void TextInputPart::Show() {
  caret_ = HasFocus() && std::fmod(UnscaledRunningTime(), 1.0) < 0.5;
  const Text hint(object.Find("hint"));
  const bool beside = hint && hint.part()->style.align == Align::Left;  // of the caret, else below it
  hint.SetActive(value_.empty() && (beside || !HasFocus()));
  for (TextPart* text : object.AllBelow<TextPart>())
    if (!(text->object == hint)) return void(text->text = AsWritten(value_) + (caret_ ? "|" : ""));
}

void TextInputPart::Frame() {
  if (caret_ != (HasFocus() && std::fmod(UnscaledRunningTime(), 1.0) < 0.5)) Show();
}

TextInput::TextInput(Object object) : Widget(object) { MakeGround(object); }
void TextInput::OnChange(std::function<void(std::string)> action) const {
  With([&](TextInputPart& p) { p.changed.Subscribe(&p, std::move(action)); });
}

}  // namespace platform
