#include "platform/draw/screen.h"

#include <algorithm>

#include "platform/ui/controls.h"

namespace platform {
namespace {

Vec2 screen_size{1080, 1920};
Rect safe_area{0, 0, 1080, 1920};

struct Item {
  int order;
  size_t place;
  Graphic* graphic;
  Transform to_screen;
  Rect clip;
  float alpha;
  Tone tone;
  bool touchable;
};

Rect Around(const Transform& at, const Rect& place) {
  const Vec2 corners[] = {at * Vec2{place.x, place.y}, at * Vec2{place.Right(), place.y},
                          at * Vec2{place.x, place.Top()}, at * Vec2{place.Right(), place.Top()}};
  Vec2 low = corners[0], high = corners[0];
  for (Vec2 corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Keeps the tree's order among equals, and takes no memory for it.
void SortByOrder(std::vector<Item>& items, size_t first) {
  const auto begin = items.begin() + static_cast<long>(first);
  if (std::is_sorted(begin, items.end(), [](const Item& a, const Item& b) { return a.order < b.order; })) return;
  for (size_t i = first; i < items.size(); ++i) items[i].place = i;
  std::sort(begin, items.end(),
            [](const Item& a, const Item& b) { return a.order != b.order ? a.order < b.order : a.place < b.place; });
}

// Collects what is to be drawn, lowest first.
class Gatherer {
 public:
  std::vector<Item> items;

  void Run() {
    items.clear();
    canvases_.clear();
    const State whole{{}, {0, 0, screen_size.x, screen_size.y}, 1, {}, true};
    for (Node* root : {&SceneRoot(), &PersistentRoot()})
      for (Node* child : root->children) Visit(child, whole, nullptr);
    SortByOrder(items, 0);
    const auto by_order = [](const Found& a, const Found& b) { return a.node->order < b.node->order; };
    for (size_t done = 0; done < canvases_.size();) {  // a canvas may hold more of them
      std::stable_sort(canvases_.begin() + static_cast<long>(done), canvases_.end(), by_order);
      const Found next = canvases_[done++];
      const size_t first = items.size();
      VisitBelow(next.node, next.state);
      SortByOrder(items, first);
    }
  }

 private:
  struct State {
    Transform to_screen;
    Rect clip;
    float alpha;
    Tone tone;
    bool touchable;
  };
  struct Found {
    Node* node;
    State state;
  };

  void Visit(Node* node, State state, const Node* parent) {
    if (!node->active) return;
    state.to_screen = parent ? state.to_screen * node->ToParent() : RootToScreen(*node);
    if (node->canvas == Node::Canvas::Screen) {
      canvases_.push_back({node, state});
    } else if (node->sorted || node->canvas == Node::Canvas::Stage) {
      const size_t first = items.size();
      VisitBelow(node, state);
      SortByOrder(items, first);
      for (size_t i = first; i < items.size(); ++i) items[i].order = node->order;
    } else {
      VisitBelow(node, state);
    }
  }

  void VisitBelow(Node* node, State state) {
    state.alpha *= node->alpha;
    state.tone = state.tone * node->tone;
    state.touchable = state.touchable && node->takes_touches;
    if (node->clips) state.clip = Common(state.clip, Around(state.to_screen, node->LocalRect()));
    if (node->graphic && node->graphic->Enabled())
      items.push_back({node->graphic->order, 0, node->graphic, state.to_screen, state.clip, state.alpha, state.tone,
                       state.touchable});
    for (Node* child : node->children) Visit(child, state, node);
  }

  std::vector<Found> canvases_;
};

Gatherer gatherer;
std::vector<Finger> fingers;
bool any_pressed = false, multi_touch = true;

}  // namespace

Signal<Finger> FingerDown, FingerMoved, FingerUp;
Signal<InputEvent> Typed;

Vec2 ScreenSize() { return screen_size; }
Rect SafeArea() { return safe_area; }
float CanvasFactor() { return screen_size.x / kCanvasWidth; }
Vec2 CanvasSize() { return screen_size * (1 / CanvasFactor()); }

void SetScreenSize(Vec2 pixels, Rect safe) {
  screen_size = pixels;
  safe_area = safe.w > 0 ? safe : Rect{0, 0, pixels.x, pixels.y};
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    for (Object child : Object(root).Children())
      if (child.node()->canvas != Node::Canvas::None) child.SetSize(CanvasSize());
}

Transform RootToScreen(const Node& root) {
  const Vec2 middle = screen_size * 0.5f;
  if (root.canvas != Node::Canvas::None) {
    const float factor = CanvasFactor();
    return Transform{factor, 0, 0, factor, middle.x, middle.y} * root.ToParent();
  }
  const Camera* camera = Camera::Main();
  return (camera ? camera->ToScreen() : Transform{}) * root.ToParent();
}

Camera* Camera::Main() {
  static Ref<Camera> main;
  if (!main || !main->Enabled() || !main->object.ActiveInTree()) main = FindAny<Camera>();
  return main.Get();
}

Transform Camera::ToScreen() const {
  const float pixels = std::min(screen_size.y, screen_size.x * 16 / 9) / (2 * size);
  const Transform turned = Transform::From({}, -object.WorldAngle(), {pixels, pixels});
  const Vec2 to = screen_size * 0.5f - turned * object.WorldPosition();
  return {turned.a, turned.b, turned.c, turned.d, to.x, to.y};
}

Rect Graphic::WorldBounds() const { return Around(object.ToWorld(), Place()); }

void DrawScene(DrawList& list) {
  list.Start(screen_size);
  gatherer.Run();
  for (const Item& item : gatherer.items) {
    const Color color = item.graphic->color;
    if (item.alpha * color.a <= 0 || item.clip.w <= 0 || item.clip.h <= 0) continue;
    const Rect place = item.graphic->Place();
    if (!Around(item.to_screen, place).Overlaps(item.clip)) continue;
    const bool clipped = !(item.clip == list.Clip());
    if (clipped) list.PushClip(item.clip);
    list.tone = item.tone;
    item.graphic->Draw(list, item.to_screen, place, color.WithAlpha(color.a * item.alpha));
    if (clipped) list.PopClip();
  }
  list.tone = {};
  DrawChosen(list);
}

Object Pick(Vec2 point) {
  gatherer.Run();
  for (auto item = gatherer.items.rbegin(); item != gatherer.items.rend(); ++item)
    if (item->touchable && item->graphic->catches && item->clip.Contains(point) &&
        item->graphic->Place().Contains(item->to_screen.Inverse() * point))
      return item->graphic->object;
  return {};
}

const std::vector<Finger>& Fingers() { return fingers; }
bool AnyPressed() { return any_pressed; }
void SetMultiTouch(bool on) { multi_touch = on; }
void EndInputFrame() { any_pressed = false; }

void Feed(const InputEvent& event) {
  using Kind = InputEvent::Kind;
  const auto finger =
      std::find_if(fingers.begin(), fingers.end(), [&](const Finger& f) { return f.id == event.finger; });
  switch (event.kind) {
    case Kind::Down: {
      any_pressed = true;
      if (finger != fingers.end() || (!multi_touch && !fingers.empty())) return;
      fingers.push_back({event.finger, event.point, Pick(event.point), event.time});
      const Finger down = fingers.back();
      PressWidget(down);
      FingerDown(down);
      return;
    }
    case Kind::Move: {
      if (finger == fingers.end()) return;
      finger->point = event.point;
      finger->time = event.time;
      const Finger moved = *finger;
      DragWidget(moved);
      FingerMoved(moved);
      return;
    }
    case Kind::Up: {
      if (finger == fingers.end()) return;
      finger->point = event.point;
      finger->time = event.time;
      const Finger lifted = *finger;
      FingerUp(lifted);
      std::erase_if(fingers, [&](const Finger& f) { return f.id == lifted.id; });
      ReleaseWidget(lifted);
      return;
    }
    default: {
      any_pressed = true;
      const bool typing = Typing();
      Typed(event);
      if (!typing) PressByKey(event.kind);
    }
  }
}

}  // namespace platform
