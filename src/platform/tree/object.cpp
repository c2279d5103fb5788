#include "platform/tree/object.h"

#include <algorithm>
#include <charconv>

#include "platform/ui/widgets.h"

namespace platform {
namespace {

Node* next_component_node = nullptr;

const std::string kNoText;

Node* MakeRoot(const char* name) {
  auto* root = new Node;
  root->name = name;
  root->active_in_tree = true;
  return root;
}

std::string_view NextStep(std::string_view& path) {
  const auto end = std::min(path.find('/'), path.size());
  const auto step = path.substr(0, end);
  path.remove_prefix(std::min(path.size(), end + 1));
  return step;
}

// Components with a hook of one kind, in the order in which they began to run. A place is emptied when its component
// stops, so that a running pass is not disturbed, and closed up by the next pass.
class HookList {
 public:
  void Add(Component* component, int& place) {
    place = static_cast<int>(list_.size());
    list_.push_back(component);
  }
  void Remove(int& place) {
    if (place >= 0) {
      list_[place] = nullptr;
      ++holes_;
    }
    place = -1;
  }
  template <class Place, class Hook>
  void Run(Place place_of, Hook hook) {
    if (holes_ > 0) {
      size_t kept = 0;
      for (Component* component : list_)
        if (component) {
          place_of(*component) = static_cast<int>(kept);
          list_[kept++] = component;
        }
      list_.resize(kept);
      holes_ = 0;
    }
    const size_t count = list_.size();  // who begins now runs from the next frame on
    for (size_t i = 0; i < count; ++i) {
      if (!list_[i]) continue;
      try {
        hook(*list_[i]);
      } catch (...) {
        ReportError(std::current_exception());
      }
    }
  }

 private:
  std::vector<Component*> list_;
  int holes_ = 0;
};

HookList frame_hooks, late_hooks;
std::vector<Ref<Component>> starting;

}  // namespace

namespace object_detail {
NextComponent::NextComponent(Node* node) : before(std::exchange(next_component_node, node)) {}
NextComponent::~NextComponent() { next_component_node = before; }
}  // namespace object_detail

Node& SceneRoot() {
  static Node* root = MakeRoot("scene");
  return *root;
}
Node& PersistentRoot() {
  static Node* root = MakeRoot("persistent");
  return *root;
}

// --- hooks ---

struct Hooks {
  static void Switch(Component& component, bool run) {
    if (run == component.running_) return;
    const Ref<Component> alive = &component;
    component.running_ = run;
    if (run) {
      if (!component.created_) {
        component.created_ = true;
        Guarded([&] { component.Created(); });
        if (!alive || !component.running_) return;
      }
      if (component.frame_hook_) frame_hooks.Add(&component, component.frame_place_);
      if (component.late_hook_) late_hooks.Add(&component, component.late_place_);
      if (!component.started_) starting.push_back(&component);
      Guarded([&] { component.Shown(); });
    } else {
      frame_hooks.Remove(component.frame_place_);
      late_hooks.Remove(component.late_place_);
      Guarded([&] { component.Hidden(); });
    }
  }
  static void End(Component& component) {
    if (std::exchange(component.ended_, true)) return;
    Switch(component, false);
    if (component.created_) Guarded([&] { component.Destroyed(); });
    component.lifetime_.request_stop();
    Node& node = *component.object.node();
    if (node.graphic == &component) node.graphic = nullptr;
    if (node.layout_group == &component) node.layout_group = nullptr;
    Bury(std::unique_ptr<Owner>(&component));
  }
  static void Start() {
    for (size_t i = 0; i < starting.size(); ++i) {  // starting one may bring more
      Component* component = starting[i].Get();
      if (!component || !component->running_ || component->started_) continue;
      component->started_ = true;
      Guarded([&] { component->Start(); });
    }
    starting.clear();
  }
  static void Frame() {
    frame_hooks.Run([](Component& c) -> int& { return c.frame_place_; }, [](Component& c) { c.Frame(); });
  }
  static void Late() {
    late_hooks.Run([](Component& c) -> int& { return c.late_place_; }, [](Component& c) { c.Late(); });
  }
  template <class Hook>
  static void Tell(Hook hook) {
    for (Node* root : {&PersistentRoot(), &SceneRoot()})
      for (Component* component : Object(root).AllBelow<Component>())
        if (Ref<Component> alive = component; component->running_) Guarded([&] { hook(*component); });
  }
  static void Paused(bool paused) {
    Tell([=](Component& component) { component.Paused(paused); });
  }
  static void Quitting() {
    Tell([](Component& component) { component.Quitting(); });
  }
};

void RunStartHooks() { Hooks::Start(); }
void RunFrameHooks() { Hooks::Frame(); }
void RunLateHooks() { Hooks::Late(); }
void TellPaused(bool paused) { Hooks::Paused(paused); }
void TellQuitting() { Hooks::Quitting(); }

// --- components ---

Component::Component() : object(std::exchange(next_component_node, nullptr)) {}

void Component::SetEnabled(bool enabled) {
  if (enabled == enabled_) return;
  enabled_ = enabled;
  if (object) Hooks::Switch(*this, enabled && object.ActiveInTree());
}

void Component::Destroy() {
  if (!Alive()) return;
  Hooks::End(*this);
  if (Node* node = object.node()) std::erase(node->components, this);
}

std::stop_token Component::Lifetime() {
  if (!lifetime_.stop_possible()) lifetime_ = std::stop_source();
  return lifetime_.get_token();
}

void Component::Invoke(std::string name, double seconds, std::function<void()> action) {
  std::erase_if(invoked_, [](const auto& entry) { return entry.second.Ended(); });
  static constexpr auto kRun = [](Component&, double delay, std::function<void()> then) -> Task<> {
    co_await Delay(delay * 1000);
    Guarded(then);
  };
  invoked_.emplace_back(std::move(name), kRun(*this, seconds, std::move(action)));
}

void Component::CancelInvoke(std::string_view name) {
  for (auto& [present, task] : invoked_)
    if (present == name) task.Cancel();
}

// --- nodes ---

Vec2 Node::Size() const {
  const Vec2 share = anchor_max - anchor_min;
  return parent && !(share == Vec2{}) ? size_offset + share * parent->Size() : size_offset;
}

Transform Node::ToParent() const {
  Vec2 at = position;
  if (parent) {
    const Rect around = parent->LocalRect();
    const Vec2 anchor = anchor_min + (anchor_max - anchor_min) * pivot;
    at += Vec2{around.x, around.y} + anchor * around.Size();
  }
  return Transform::From(at, angle, scale * pressed);
}

void Node::Attach(Component* component, bool has_frame, bool has_late) {
  component->frame_hook_ = has_frame;
  component->late_hook_ = has_late;
  if (!component->Alive()) return;                                // its own constructor has ended it,
  if (destroyed) return Bury(std::unique_ptr<Owner>(component));  // or this object
  components.push_back(component);
  if (active_in_tree) Hooks::Switch(*component, component->enabled_);
}

void Node::UpdateActive(bool parents_active) {
  const bool now = active && parents_active;
  if (now == active_in_tree) return;
  active_in_tree = now;
  const Ref<Node> alive = this;
  for (Component* component : std::vector(components)) {
    if (const Ref<Component> there = component; there) Hooks::Switch(*component, now && component->enabled_);
    if (!alive || active_in_tree != now) return;
  }
  for (Node* child : std::vector(children)) {
    if (const Ref<Node> there = child; there && child->parent == this) child->UpdateActive(now);
    if (!alive || active_in_tree != now) return;
  }
}

void Node::Link(Node* to, int index) {
  parent = to;
  const auto place =
      index < 0 || index >= static_cast<int>(to->children.size()) ? to->children.end() : to->children.begin() + index;
  to->children.insert(place, this);
}

void Node::Unlink() {
  if (parent) std::erase(parent->children, this);
  parent = nullptr;
}

void Node::Destroy() {
  if (std::exchange(destroyed, true)) return;
  Unlink();
  End();
}

// The hooks still find the objects around them; they may destroy what ends anyway, and what they add ends too.
void Node::End() {
  active_in_tree = false;
  for (Component* component : std::vector(components)) Hooks::End(*component);
  for (; !components.empty(); components.pop_back()) Hooks::End(*components.back());
  while (!children.empty())
    for (Node* child : std::exchange(children, {}))
      if (!std::exchange(child->destroyed, true)) child->End();
  parent = nullptr;
  Bury(std::unique_ptr<Owner>(this));
}

// --- handles ---

Object::Object(Node* node) : node_(node) {}

Object Object::Make(std::string name, Object parent) {
  auto* node = new Node;
  node->name = std::move(name);
  node->Link(parent ? parent.node() : &SceneRoot(), -1);
  node->active_in_tree = node->parent->active_in_tree;
  return node;
}

const std::string& Object::Name() const { return *this ? node()->name : kNoText; }
void Object::SetName(std::string name) const {
  if (*this) node()->name = std::move(name);
}
const std::string& Object::Tag() const { return *this ? node()->tag : kNoText; }
void Object::SetTag(std::string tag) const {
  if (*this) node()->tag = std::move(tag);
}
void Object::Destroy() const {
  if (*this) node()->Destroy();
}
void Object::KeepThroughScenes() const { SetParent(&PersistentRoot()); }
bool Object::Active() const { return *this && node()->active; }
bool Object::ActiveInTree() const { return *this && node()->active_in_tree; }

void Object::SetActive(bool active) const {
  if (!*this || node()->active == active) return;
  node()->active = active;
  node()->UpdateActive(!node()->parent || node()->parent->active_in_tree);
}

Object Object::Parent() const { return *this ? Object(node()->parent) : Object(); }

void Object::SetParent(Object parent, bool keep_world_place) const {
  if (!*this) return;
  for (Object above = parent; above; above = above.Parent())
    if (above == *this) return;  // not below itself
  Node* child = node();
  const Vec2 position = WorldPosition(), scale = WorldScale();
  const float angle = WorldAngle();
  child->Unlink();
  child->Link(parent ? parent.node() : &SceneRoot(), -1);
  if (keep_world_place) {
    const Vec2 around = Parent().WorldScale();
    SetScale({around.x == 0 ? 0 : scale.x / around.x, around.y == 0 ? 0 : scale.y / around.y});
    SetWorldAngle(angle);
    SetWorldPosition(position);
  }
  child->UpdateActive(child->parent->active_in_tree);
}

int Object::ChildCount() const { return *this ? static_cast<int>(node()->children.size()) : 0; }
Object Object::Child(int index) const {
  return index >= 0 && index < ChildCount() ? Object(node()->children[index]) : Object();
}
std::vector<Object> Object::Children() const {
  if (!*this) return {};
  return {node()->children.begin(), node()->children.end()};
}

Object Object::Find(std::string_view path) const {
  Object at = *this;
  while (at && !path.empty()) {
    const auto step = NextStep(path);
    Object next, content;
    for (Node* child : at.node()->children) {
      if (child->name == step) {
        next = child;
        break;
      }
      if (child->name == "content") content = child;
    }
    if (!next && content) next = content.Find(step);
    int number = 0;
    if (const auto [end, error] = std::from_chars(step.data(), step.data() + step.size(), number);
        !next && error == std::errc() && end == step.data() + step.size())
      next = at.Child(number);
    at = next;
  }
  return at;
}

Object Object::FindBelow(std::string_view name) const {
  static std::vector<Node*> seen;  // level by level; animators ask for many objects on every beat
  seen.assign(1, node());
  for (size_t i = 0; i < seen.size() && seen[0]; ++i)
    for (Node* child : seen[i]->children) {
      if (child->name == name) return child;
      seen.push_back(child);
    }
  return {};
}

int Object::Index() const {
  if (!*this || !node()->parent) return 0;
  const auto& all = node()->parent->children;
  return static_cast<int>(std::find(all.begin(), all.end(), node()) - all.begin());
}
void Object::SetIndex(int index) const {
  if (!*this || !node()->parent) return;
  Node* parent = node()->parent;
  node()->Unlink();
  node()->Link(parent, index);
}
void Object::DestroyChildren() const {
  for (Object child : Children()) child.Destroy();
}

Vec2 Object::Position() const { return *this ? node()->position : Vec2(); }
void Object::SetPosition(Vec2 position) const {
  if (*this) node()->position = position;
}
float Object::Angle() const { return *this ? node()->angle : 0; }
void Object::SetAngle(float degrees) const {
  if (*this) node()->angle = degrees;
}
Vec2 Object::Scale() const { return *this ? node()->scale : Vec2{1, 1}; }
void Object::SetScale(Vec2 scale) const {
  if (*this) node()->scale = scale;
}
Vec2 Object::Size() const { return *this ? node()->Size() : Vec2(); }
Vec2 Object::AnchorMin() const { return *this ? node()->anchor_min : Vec2(); }
Vec2 Object::AnchorMax() const { return *this ? node()->anchor_max : Vec2(); }
Vec2 Object::Pivot() const { return *this ? node()->pivot : Vec2(); }
void Object::SetPivot(Vec2 pivot) const {
  if (*this) node()->pivot = pivot;
}

void Object::SetSize(Vec2 size) const {
  if (*this) node()->size_offset += size - node()->Size();
}
void Object::SetAnchors(Vec2 min, Vec2 max) const {
  if (!*this) return;
  node()->anchor_min = min;
  node()->anchor_max = max;
}
void Object::SetEdges(float left, float bottom, float right, float top) const {
  if (!*this) return;
  node()->size_offset = {-left - right, -bottom - top};
  const Vec2 pivot = node()->pivot;
  node()->position = {left * (1 - pivot.x) - right * pivot.x, bottom * (1 - pivot.y) - top * pivot.y};
}

Rect Object::LocalRect() const { return *this ? node()->LocalRect() : Rect(); }
Transform Object::ToParent() const { return *this ? node()->ToParent() : Transform(); }

Transform Object::ToWorld() const {
  Transform world;
  for (const Node* at = node(); at && at->parent; at = at->parent) world = at->ToParent() * world;
  return world;
}
Transform Object::ToScreen() const {
  Transform local;
  const Node* at = node();
  for (; at && at->parent && at->parent->parent; at = at->parent) local = at->ToParent() * local;
  return at ? RootToScreen(*at) * local : local;
}
Vec2 Object::WorldPosition() const { return ToWorld() * Vec2{}; }
void Object::SetWorldPosition(Vec2 position) const {
  if (!*this) return;
  const Vec2 local = Parent().ToWorld().Inverse() * position;
  node()->position += local - ToParent() * Vec2{};
}

Vec2 Object::WorldScale() const {
  Vec2 scale{1, 1};
  for (const Node* at = node(); at; at = at->parent) scale = scale * at->scale;
  return scale;
}
// Below a mirrored object everything turns the other way.
float Object::WorldAngle() const {
  float angle = 0;
  for (const Node* at = node(); at; at = at->parent)
    angle = at->angle + (at->scale.x * at->scale.y < 0 ? -angle : angle);
  return angle;
}
void Object::SetWorldAngle(float degrees) const {
  const Vec2 around = Parent().WorldScale();
  const float local = degrees - Parent().WorldAngle();
  SetAngle(around.x * around.y < 0 ? -local : local);
}

void Object::SetTint(Color by, Color add) const {
  if (*this) node()->tone = {by, add};
}
void Object::SetAlpha(float alpha) const {
  if (*this) node()->alpha = alpha;
}
Tone Object::Tint() const { return *this ? node()->tone : Tone(); }
float Object::Alpha() const { return *this ? node()->alpha : 0; }
Color Object::GraphicColor() const { return *this && node()->graphic ? node()->graphic->color : Color(); }
void Object::SetGraphicColor(Color color) const {
  if (*this && node()->graphic) node()->graphic->color = color;
}
void Object::SetTakesTouches(bool takes) const {
  if (*this) node()->takes_touches = takes;
}
void Object::SetClips(bool clips) const {
  if (*this) node()->clips = clips;
}
int Object::Order() const { return *this ? node()->order : 0; }
void Object::SetSorting(int order) const {
  if (!*this) return;
  node()->sorted = true;
  node()->order = order;
}
void Object::MakeCanvas(int order, bool on_stage) const {
  if (!*this) return;
  node()->canvas = on_stage ? Node::Canvas::Stage : Node::Canvas::Screen;
  node()->order = order;
  if (!node()->parent->parent) SetSize(CanvasSize());
}

Object FindObject(std::string_view path) {
  std::string_view rest = path;
  const auto first = NextStep(rest);
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    if (Object found = Object(root).FindBelow(first).Find(rest)) return found;
  return {};
}

}  // namespace platform
