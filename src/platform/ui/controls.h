#pragma once
// What players set: sliders, toggles and text inputs. Each tells its change, whoever made it, unless set quietly.

#include "platform/tree/view.h"

namespace platform {

// A track; its children `fill` and `handle` follow the value. In a layout:  slider volume range=0,100 color=raised
class SliderPart : public Component, public Touchable {
 public:
  float low = 0, high = 1;
  Signal<float> changed;
  Signal<> pressed, released;

  float Get() const { return value_; }
  void Set(float value, bool quietly = false);

  void Press(const Finger& finger) override;
  bool Drag(const Finger& finger) override;
  void Release(const Finger&, bool) override { released(); }

 protected:
  Task<> Start() override {
    Set(value_, true);
    return {};
  }

 private:
  float value_ = 0;
};

class Slider : public Widget<SliderPart> {
 public:
  Slider() = default;
  explicit Slider(Object object);
  void SetRange(float low, float high) const;
  void SetValue(float value) const {
    With([&](auto& p) { p.Set(value); });
  }
  void SetQuietly(float value) const {
    With([&](auto& p) { p.Set(value, true); });
  }
  float Value() const { return part() ? part()->Get() : 0; }
  void OnChange(std::function<void(float)> action) const;
};
template <>
inline constexpr const char* kWidgetKind<Slider> = "slider";

// A button whose child `on` is shown while it is on. Below a ToggleGroup exactly one is on, at first the first:
//   row modes spacing=16 +ToggleGroup
class TogglePart : public Component {
 public:
  Signal<bool> changed;
  bool IsOn() const { return on_; }
  void Set(bool on, bool quietly = false);

 protected:
  Task<> Start() override;

 private:
  std::vector<Ref<TogglePart>> Group() const;
  void Switch(bool on, bool quietly);
  void Show();
  bool on_ = false;
};
class ToggleGroup : public Component {};

class Toggle : public Button {
 public:
  Toggle() = default;
  explicit Toggle(Object object);
  bool IsOn() const { return toggle_ && toggle_->IsOn(); }
  void Set(bool on) const {
    if (toggle_) toggle_->Set(on);
  }
  void SetQuietly(bool on) const {
    if (toggle_) toggle_->Set(on, true);
  }
  void OnChange(std::function<void(bool)> action) const;

 private:
  Ref<TogglePart> toggle_;
};
template <>
inline constexpr const char* kWidgetKind<Toggle> = "toggle";

// Child i of the pages shows while toggle i is on. `chosen` hears of the first one, too.
void PairTabs(Object toggles, Object pages, std::function<void(int tab)> chosen = {});

// The first text below it shows what was typed; its child `hint` is there while that is nothing.
class TextInputPart : public Component, public Touchable {
 public:
  int limit = 0;           // in UTF-16 units; 0: none
  bool multiline = false;  // Enter begins a new line. In a layout:  input about multiline
  Signal<std::string> changed;

  const std::string& Get() const { return value_; }
  void Set(std::string value);
  void Focus();
  void Blur();
  bool HasFocus() const;

  void Release(const Finger&, bool inside) override {
    if (inside) Focus();
  }

 protected:
  Task<> Start() override {
    Show();
    return {};
  }
  void Frame() override;
  void Hidden() override { Blur(); }

 private:
  void Show();
  std::string value_;
  bool caret_ = false;
};

bool Typing();  // a text input has the keys

class TextInput : public Widget<TextInputPart> {
 public:
  TextInput() = default;
  explicit TextInput(Object object);
  std::string Get() const { return part() ? part()->Get() : ""; }
  void SetValue(std::string text) const {
    With([&](auto& p) { p.Set(std::move(text)); });
  }
  void SetLimit(int units) const {
    With([&](auto& p) { p.limit = units; });
  }
  void Focus() const {
    With([](auto& p) { p.Focus(); });
  }
  bool HasFocus() const { return part() && part()->HasFocus(); }
  void OnChange(std::function<void(std::string)> action) const;
};
template <>
inline constexpr const char* kWidgetKind<TextInput> = "input";

}  // namespace platform
