#include "platform/ui/drop_down.h"

#include "platform/ui/scroll.h"

namespace platform {
namespace {

constexpr float kRow = 100, kGap = 8;  // units

constexpr auto kFace = R"(object face fill
  object icon left=12 size=72
  text caption left=96 right=72 top=0 bottom=0 font=36 weight=bold align=left wrap=no
  path arrow right=24 size=32 d="M-14 7 L0 -7 L14 7" color=ink line=7
)";
constexpr auto kList = R"(object list fill order=32000
  button beside width=6000 height=8000 color=ink/0 back
  box ground left=0 right=0 color=panel corner=24
    scroll rows left=8 right=8 top=8 bottom=8
      column content left=0 right=0 fit stretch
)";
constexpr auto kChoice = "button choice height=100 color=pressed/0 corner=20";

Object Make(const char* layout, Object parent) { return Layout::Parse("dropdown", layout).Make(parent); }

const LayoutKind kKind("dropdown", [](Object o) {
  MakeKind("button", o);
  Make(kFace, o);
  DropDown{o};
});

void Show(const Object& place, const DropDownPart::Choice& choice) {
  Text(place.FindBelow("caption")) = choice.text;
  const Object icon = place.FindBelow("icon");
  icon.DestroyChildren();
  if (choice.drawing.empty()) return;
  const Object drawing = MakeLayout(choice.drawing, icon);
  drawing.SetScale(icon.Size().x / drawing.Size().x);
}

}  // namespace

void DropDownPart::Offer(std::vector<Choice> choices, int chosen) {
  list_.Destroy();
  choices_ = std::move(choices);
  chosen_ = chosen;
  if (chosen >= 0 && chosen < static_cast<int>(choices_.size())) Show(object, choices_[static_cast<size_t>(chosen)]);
}

void DropDownPart::Choose(int choice) {
  const bool another = choice != chosen_;
  Offer(std::move(choices_), choice);
  if (another) changed(choice);
}

// Below the button or above it, where there is more room.
void DropDownPart::Open() {
  list_ = Make(kList, object);
  Button(list_.Find("beside")).OnClick([this] { list_.Destroy(); });
  const Object ground = list_.Find("ground");
  const Scroll rows(ground.Find("rows"));
  for (size_t i = 0; i < choices_.size(); ++i) {
    const Button row(Make(kChoice, rows.Content()));
    Make(kFace, row).Find("arrow").SetActive(false);
    Show(row, choices_[i]);
    if (static_cast<int>(i) == chosen_) row.SetGraphicColor(StyleColor("pressed"));
    row.OnClick([this, i] { Choose(static_cast<int>(i)); });
  }
  const float wanted = kRow * static_cast<float>(choices_.size()) + 16, own = object.Size().y;
  const float below = (object.ToScreen() * Vec2{0, object.LocalRect().y}).y / CanvasFactor() - 2 * kGap;
  const float above = CanvasSize().y - below - own - 4 * kGap;
  const bool down = below >= std::min(wanted, above);
  const float height = std::min(wanted, down ? below : above);
  ground.SetHeight(height);
  ground.SetPosition({0, (own + height) / 2 * (down ? -1.f : 1.f) + (down ? -kGap : kGap)});
  rows.SetPosition(1 - static_cast<float>(chosen_) / std::max(1.f, static_cast<float>(choices_.size() - 1)));
}

}  // namespace platform
