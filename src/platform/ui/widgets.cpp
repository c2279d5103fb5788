#include "platform/ui/widgets.h"

#include <algorithm>

namespace platform {

// --- text ---

constexpr float kSmallest = 0.6f;   // share of its size at which a line can still be read beside its neighbours
constexpr float kShortened = 0.8f;  // that of a line that would have to be even smaller, and ends early instead

std::shared_ptr<const TextBlock> TextPart::Block(float width) const {
  if (!block_ || block_width_ != width || block_text_ != text || !(block_style_ == style)) {
    block_text_ = text;
    block_style_ = style;
    block_width_ = width;
    const float line = wrap ? width : 0;
    block_ = LayOutText(text, style, line);
    // What is wider than its place must not run over its neighbours.
    if (shrink && width > 0 && block_->size.x > width + 1) {
      TextStyle smaller = style;
      const float fitting = width / block_->size.x;
      const bool fits = wrap || fitting >= kSmallest;
      smaller.size = std::max(20.f, std::floor(style.size * (fits ? fitting : kShortened)));
      // The letters of small texts are wider than those of headlines.
      if (const float now = LayOutText(text, smaller, line)->size.x; fits && now > width)
        smaller.size = std::max(20.f, std::floor(smaller.size * width / now));
      smaller.longest = line > 0 ? 0 : width;
      block_ = LayOutText(text, smaller, line);
    }
  }
  return block_;
}

Vec2 TextPart::OwnSize() const {
  return text.empty() ? Vec2{0, style.size * 1.2f} : Block(wrap ? object.Size().x : 0)->size;
}

void TextPart::Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) {
  if (text.empty()) return;
  const auto block = Block(place.w);
  const float share = style.align == Align::Left ? 0 : style.align == Align::Right ? 1 : 0.5f;
  const Vec2 upper_left{place.x + (place.w - block->size.x) * share, place.Top() - (place.h - block->size.y) * middle};
  list.Text(*block, to_screen, upper_left, tint);
}

// --- pictures ---

void ImagePart::Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) {
  if (sprite && sprite->texture && sprite->texture->Destroyed()) return;
  Rect at = place;
  if (keep_aspect && sprite) {
    const Vec2 own = sprite->Size();
    const float k = std::min(place.w / own.x, place.h / own.y);
    at = {place.Center().x - own.x * k / 2, place.Center().y - own.y * k / 2, own.x * k, own.y * k};
  }
  if (mode == Mode::Filled) {
    const Rect clip = from == From::Left     ? Rect{at.x, at.y, at.w * amount, at.h}
                      : from == From::Right  ? Rect{at.Right() - at.w * amount, at.y, at.w * amount, at.h}
                      : from == From::Bottom ? Rect{at.x, at.y, at.w, at.h * amount}
                                             : Rect{at.x, at.Top() - at.h * amount, at.w, at.h * amount};
    const Vec2 a = to_screen * Vec2{clip.x, clip.y}, b = to_screen * Vec2{clip.Right(), clip.Top()};
    list.PushClip({std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)});
  }
  auto low = lower;
  if (low) low->a *= tint.a / color.a;  // fades with what lies above it
  if (!sprite) list.Quad(nullptr, to_screen, at, {0, 0, 1, 1}, tint, low);
  else if (mode == Mode::Tiled) list.Tiled(*sprite, to_screen, at, tint);
  else if (sprite->border.left + sprite->border.right + sprite->border.top + sprite->border.bottom > 0)
    list.Sliced(*sprite, to_screen, at, tint, low);
  else if (round > 0 && !sprite->shape) list.Rounded(*sprite, to_screen, at, round, tint);
  else list.Sprite(*sprite, to_screen, at, tint, low);
  if (mode == Mode::Filled) list.PopClip();
}

void Image::SetTexture(TexturePtr texture) const {
  if (!texture) {
    SetSprite(nullptr);
    return SetEnabled(false);
  }
  auto whole = std::make_shared<platform::Sprite>();
  whole->texture = std::move(texture);
  SetSprite(std::move(whole));
  SetEnabled(true);
}

Rect SpriteRenderer::Place() const {
  if (!sprite) return {};
  const Vec2 size = sprite->Size() * (1 / sprite->pixels_per_unit);
  const float pivot = flip ? 1 - sprite->pivot.x : sprite->pivot.x;
  return {-pivot * size.x, -sprite->pivot.y * size.y, size.x, size.y};
}

void SpriteRenderer::Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) {
  if (!sprite || !sprite->texture || sprite->texture->Destroyed()) return;
  if (!flip) return list.Sprite(*sprite, to_screen, place, tint);
  list.Sprite(*sprite, to_screen * Transform{-1, 0, 0, 1, 2 * place.x + place.w, 0}, place, tint);
}

// --- touches ---

namespace {

struct Touch {
  int finger;
  std::vector<Ref<Component>> chain;  // the nearest first
  Ref<Component> owner;               // who has taken the finger
};
std::vector<Touch> touches;

// Who taps twice in one place means what lay there, not what has come since.
constexpr double kSecondTap = 0.35;  // s after the first
constexpr float kSamePlace = 60;     // canvas units
struct {
  Vec2 point;
  double time = -1;
  Ref<Component> target;
} last_tap;

Touchable* AsTouchable(const Ref<Component>& component) { return dynamic_cast<Touchable*>(component.Get()); }

auto TouchOf(const Finger& finger) {
  return std::find_if(touches.begin(), touches.end(), [&](const Touch& touch) { return touch.finger == finger.id; });
}

}  // namespace

bool IsSecondTap(Vec2 point) {
  const double seen = UnscaledRunningTime() - UnscaledFrameTime();  // the picture for which it was meant
  if (seen - last_tap.time > kSecondTap) return false;
  if ((point - last_tap.point).Length() > kSamePlace * CanvasFactor()) return false;
  for (const Vec2 place : {point, last_tap.point})  // while that is still there, a neighbour is meant
    for (Object at = Pick(place); at; at = at.Parent())
      if (last_tap.target && at == last_tap.target->object) return false;
  return true;
}

void PressWidget(const Finger& finger) {
  if (IsSecondTap(finger.point)) return;
  Touch touch{finger.id, {}, {}};
  for (Object at = finger.touched; at; at = at.Parent())
    for (Component* component : at.node()->components)
      if (component->Enabled() && dynamic_cast<Touchable*>(component)) touch.chain.push_back(component);
  const auto chain = touch.chain;
  touches.push_back(std::move(touch));
  for (const auto& component : chain)
    if (Touchable* target = AsTouchable(component)) Guarded([&] { target->Press(finger); });
}

void DragWidget(const Finger& finger) {
  const auto touch = TouchOf(finger);
  if (touch == touches.end()) return;
  if (touch->owner) return Guarded([&] { AsTouchable(touch->owner)->Drag(finger); });
  const auto chain = touch->chain;
  for (const auto& component : chain) {
    Touchable* target = AsTouchable(component);
    if (!target || !target->Drag(finger)) continue;
    touch->owner = component;
    for (const auto& other : chain)
      if (Touchable* loser = AsTouchable(other); loser && !(other == component)) loser->Cancel();
    return;
  }
}

void ReleaseWidget(const Finger& finger) {
  const auto found = TouchOf(finger);
  if (found == touches.end()) return;
  const Touch touch = std::move(*found);
  touches.erase(found);
  const Object now = Pick(finger.point);
  for (const auto& component : touch.chain) {
    Touchable* target = AsTouchable(component);
    if (!target || (touch.owner && !(component == touch.owner))) continue;
    bool inside = false;
    for (Object at = now; at && !inside; at = at.Parent()) inside = at == component->object;
    if (inside) last_tap = {finger.point, UnscaledRunningTime(), component};
    Guarded([&] { target->Release(finger, inside); });
    break;
  }
  for (const auto& component : touch.chain)
    if (Touchable* other = AsTouchable(component)) other->Cancel();
}

Signal<Object> AnyClicked;

void ButtonPart::Press(const Finger&) {
  if (!clickable) return;
  down_ = true;
  pressed();
}
void ButtonPart::Cancel() {
  if (std::exchange(down_, false)) released();
}
void ButtonPart::Release(const Finger&, bool inside) {
  const bool click = down_ && inside;
  Cancel();
  if (click) Click();
}
void ButtonPart::Click() {
  if (!clickable || !Enabled() || !object.ActiveInTree()) return;
  AnyClicked(object);
  clicked();
}

// A pressed button shrinks to 0.94 in 60 ms.
void ButtonPart::Frame() {
  const float target = down_ ? 1.f : 0.f;
  if (shrink_ == target) return;
  const auto step = static_cast<float>(UnscaledFrameTime() / 0.06);
  shrink_ = down_ ? std::min(1.f, shrink_ + step) : std::max(0.f, shrink_ - step);
  object.node()->pressed = 1 - 0.06f * shrink_;
}

Button::Button(Object object) : Widget(object) {
  if (object && !object.node()->graphic) object.Add<ImagePart>()->color.a = 0;  // something to touch
}
void Button::OnClick(std::function<void()> action) const {
  With([&](ButtonPart& p) { p.clicked.Subscribe(&p, std::move(action)); });
}
void Button::SetClick(std::function<void()> action) const {
  ClearClicks();
  OnClick(std::move(action));
}

static Task<> RunOnce(Ref<ButtonPart> button, std::function<Task<>()> begin) {
  button->busy = true;
  const Scope done([=] {
    if (button) button->busy = false;
  });
  co_await begin();
}
void Button::SetTask(std::function<Task<>()> begin) const {
  SetClick([button = Ref(part()), begin = std::move(begin)] {
    if (!button->busy) RunOnce(button, begin);
  });
}
void Button::SetClickable(bool clickable) const {
  With([&](ButtonPart& p) { p.clickable = clickable; });
  SetAlpha(clickable ? 1 : 0.5f);
}
void Button::SetCaption(std::string_view text) const {
  for (TextPart* part : AllBelow<TextPart>()) {
    part->text = text;
    return;
  }
}
std::string Button::Caption() const {
  const auto texts = AllBelow<TextPart>();
  return texts.empty() ? "" : texts[0]->text;
}

// --- layout groups ---

namespace {

Vec2 SizeOf(Node* child) {
  Vec2 size = child->Size();
  if (auto* text = dynamic_cast<TextPart*>(child->graphic); text && text->fit) {
    size.y = text->OwnSize().y;
    Object(child).SetSize(size);
  }
  return size;
}

}  // namespace

float LayoutGroup::ContentLength() const {
  const bool row = kind == Kind::Row;
  float length = row ? left + right : top + bottom;
  int count = 0;
  for (Node* child : object.node()->children) {
    if (!child->active) continue;
    const Vec2 size = SizeOf(child);
    length += (row ? size.x * child->scale.x : size.y * child->scale.y) + (count++ ? spacing : 0);
  }
  return length;
}

void LayoutGroup::Place() {
  std::vector<Node*> shown;
  for (Node* child : object.node()->children)
    if (child->active) shown.push_back(child);
  if (reversed) std::reverse(shown.begin(), shown.end());
  const bool row = kind != Kind::Column;
  const Vec2 room = object.Size() - Vec2{left + right, top + bottom};

  const auto put = [&](Node* child, float x, float y, Vec2 size) {  // upper left corner, from the group's own
    child->anchor_min = child->anchor_max = {0, 1};
    child->size_offset = size;
    const Vec2 seen = size * child->scale;
    child->position = {x + child->pivot.x * seen.x, -(y + (1 - child->pivot.y) * seen.y)};
  };

  if (kind == Kind::Grid) {
    float x = 0, y = 0, line = 0;
    int column = 0;
    for (Node* child : shown) {
      const Vec2 size = SizeOf(child);
      if (column > 0 && (columns > 0 ? column >= columns : x + size.x > room.x + 0.5f)) {
        x = 0;
        column = 0;
        y += std::exchange(line, 0.f) + line_spacing;
      }
      put(child, left + x, top + y, size);
      x += size.x + spacing;
      line = std::max(line, size.y);
      ++column;
    }
    if (fit) object.SetHeight(top + y + line + bottom);
    return;
  }

  const float content = ContentLength();
  if (fit) row ? object.SetWidth(content) : object.SetHeight(content);
  const float spare = fit ? 0 : std::max(0.f, (row ? object.Size().x : object.Size().y) - content);
  float at = (row ? left : top) + spare * distribute;
  for (Node* child : shown) {
    Vec2 size = SizeOf(child);
    if (stretch) (row ? size.y : size.x) = row ? room.y : room.x;
    const Vec2 seen = size * child->scale;
    if (row) put(child, at, top + (room.y - seen.y) * align, size);
    else put(child, left + (room.x - seen.x) * align, at, size);
    at += (row ? seen.x : seen.y) + spacing;
  }
}

void LayOut(Object object) {
  Node* node = object.node();
  if (!node || !node->active) return;
  // From the inside out, so that a group knows how large its fitting parts are; then their content once more, since
  // a stretched part has now got its width.
  for (Node* child : node->children) LayOut(Object(child));
  if (!node->layout_group || !node->layout_group->Enabled()) return;
  node->layout_group->Place();
  for (Node* child : node->children)
    if (child->active && child->layout_group && child->layout_group->Enabled()) child->layout_group->Place();
}

void LayOut() {
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    for (Node* child : root->children) LayOut(Object(child));
}

}  // namespace platform
