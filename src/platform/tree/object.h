#pragma once
// The tree of objects. An Object is a small handle: free to copy, none once the thing is destroyed, and every call on
// none does nothing. What an object does is in its components.

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/geometry.h"
#include "platform/run/life.h"
#include "platform/run/task.h"

namespace platform {

class Component;
class Node;

class Object {
 public:
  Object() = default;
  Object(Node* node);
  static Object Make(std::string name, Object parent = {});  // without a parent: at the root of the active scene
  explicit operator bool() const { return static_cast<bool>(node_); }
  bool operator==(const Object&) const = default;

  const std::string& Name() const;
  void SetName(std::string name) const;
  const std::string& Tag() const;
  void SetTag(std::string tag) const;

  // Gone at once, with all below it, for everyone who holds it; the memory stays to the end of the frame.
  void Destroy() const;
  void KeepThroughScenes() const;

  bool Active() const;        // asked for itself
  bool ActiveInTree() const;  // with all its parents
  void SetActive(bool active) const;

  // The tree. Children count from 0, inactive ones too; the first is drawn lowest.
  Object Parent() const;
  void SetParent(Object parent, bool keep_world_place = false) const;
  int ChildCount() const;
  Object Child(int index) const;
  std::vector<Object> Children() const;
  // "name", "list/2/play": each step a child's name or its number; a child named "content" may be left out.
  Object Find(std::string_view path) const;
  Object FindBelow(std::string_view name) const;  // the nearest one of that name, however deep
  int Index() const;
  void SetIndex(int index) const;  // -1: last, drawn on top
  void DestroyChildren() const;

  // Components, by type or by interface.
  template <class T, class... Args>
  T* Add(Args&&... args) const;
  template <class T>
  T* Get() const;
  template <class T>
  T* GetOrAdd() const {
    T* present = Get<T>();
    return present ? present : Add<T>();
  }
  template <class T>
  T* GetBelow() const;  // on itself or below, depth first, active objects only
  template <class T>
  std::vector<T*> AllBelow() const;  // inactive ones included
  template <class T>
  T* GetAbove() const;  // on itself or above

  // Placement. A widget's edges hang on its parent's rectangle by anchors (shares of it); on the stage there is no
  // rectangle, and the position is simply relative to the parent.
  Vec2 Position() const;  // of the pivot, from the anchors' own point
  void SetPosition(Vec2 position) const;
  float Angle() const;  // degrees, counter-clockwise
  void SetAngle(float degrees) const;
  Vec2 Scale() const;
  void SetScale(Vec2 scale) const;
  void SetScale(float scale) const { SetScale({scale, scale}); }
  Vec2 Size() const;              // resolved
  void SetSize(Vec2 size) const;  // whatever the anchors are
  void SetWidth(float width) const { SetSize({width, Size().y}); }
  void SetHeight(float height) const { SetSize({Size().x, height}); }
  Vec2 AnchorMin() const;
  Vec2 AnchorMax() const;
  Vec2 Pivot() const;
  void SetPivot(Vec2 pivot) const;
  void SetAnchors(Vec2 min, Vec2 max) const;
  void SetEdges(float left, float bottom, float right, float top) const;  // distances inwards from the anchors
  void Fill() const { SetAnchors({0, 0}, {1, 1}), SetEdges(0, 0, 0, 0); }
  Rect LocalRect() const;  // around the pivot
  Transform ToParent() const;
  Transform ToWorld() const;   // of its canvas, or of the stage
  Transform ToScreen() const;  // in pixels
  Vec2 WorldPosition() const;
  void SetWorldPosition(Vec2 position) const;
  float WorldAngle() const;
  void SetWorldAngle(float degrees) const;
  Vec2 WorldScale() const;  // negative where it is mirrored

  // The picture.
  void SetAlpha(float alpha) const;                        // of all below it
  void SetTint(Color by, Color add = {0, 0, 0, 0}) const;  // likewise: colours are multiplied, then added to
  float Alpha() const;
  Tone Tint() const;
  Color GraphicColor() const;  // of the component that draws it, whatever its kind
  void SetGraphicColor(Color color) const;
  void SetTakesTouches(bool takes) const;  // it and all below it
  void SetClips(bool clips) const;         // shows its children only inside its rectangle
  void SetSorting(int order) const;        // all below it is one layer among its neighbours; higher lies above
  void MakeCanvas(int order, bool on_stage = false) const;  // see screen.h
  int Order() const;

  Node* node() const { return node_.Get(); }

 private:
  Ref<Node> node_;
};

// Hooks run in the order of engine frames: created (first time active), shown, start, then frame and late each frame.
class Component : public Owner {
 public:
  Component();
  Object object;  // there from the first member's initializer on

  bool Enabled() const { return enabled_; }
  void SetEnabled(bool enabled);  // off stops the frame hooks, not the tasks
  void Destroy();                 // this component alone
  std::stop_token Lifetime();     // stops when the component is destroyed

  // Runs the action after some seconds of scaled time; ends with the component, or by its name.
  void Invoke(std::string name, double seconds, std::function<void()> action);
  void CancelInvoke(std::string_view name);

 protected:
  friend class Node;
  friend struct Hooks;
  virtual void Created() {}
  virtual void Shown() {}  // object active and component enabled
  virtual void Hidden() {}
  virtual Task<> Start() { return {}; }  // once, before the first frame
  virtual void Frame() {}
  virtual void Late() {}  // after tweens and animators: what it changes is this frame's picture
  virtual void Destroyed() {}
  virtual void Paused(bool) {}
  virtual void Quitting() {}

 private:
  bool enabled_ = true, created_ = false, running_ = false, started_ = false, ended_ = false;
  bool frame_hook_ = true, late_hook_ = true;
  int frame_place_ = -1, late_place_ = -1;
  std::vector<std::pair<std::string, Task<>>> invoked_;
  std::stop_source lifetime_{std::nostopstate};
};

// An object's own data; the layer's other files work on it, games use the handle.
class Node : public Owner {
 public:
  std::string name, tag;
  Node* parent = nullptr;
  std::vector<Node*> children;
  std::vector<Component*> components;
  bool active = true, active_in_tree = false, destroyed = false;

  Vec2 anchor_min{0.5f, 0.5f}, anchor_max{0.5f, 0.5f}, pivot{0.5f, 0.5f};
  Vec2 position, size_offset;
  float angle = 0;
  Vec2 scale{1, 1};
  float pressed = 1;  // by how much a finger shrinks it, whatever scale the game gives it

  enum class Canvas : uint8_t { None, Stage, Screen } canvas = Canvas::None;
  bool sorted = false, clips = false, takes_touches = true;
  int order = 0;
  float alpha = 1;
  Tone tone;
  class Graphic* graphic = nullptr;           // the one component that draws
  class LayoutGroup* layout_group = nullptr;  // the one that places the children

  Vec2 Size() const;
  Rect LocalRect() const {
    const Vec2 size = Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
  }
  Transform ToParent() const;

  void Attach(Component* component, bool has_frame, bool has_late);
  void UpdateActive(bool parents_active);
  void Link(Node* to, int index);
  void Unlink();
  void Destroy();

 private:
  void End();
};

Node& SceneRoot();       // what a scene change clears
Node& PersistentRoot();  // what stays

// The layer's frame loop runs the hooks through these.
void RunStartHooks();
void RunFrameHooks();
void RunLateHooks();
void TellPaused(bool paused);
void TellQuitting();

namespace object_detail {
// While it lives, the next component belongs to the node. Making its arguments may make other components first.
struct NextComponent {
  explicit NextComponent(Node* node);
  ~NextComponent();
  Node* const before;
};

// Whether T has a hook of its own. A private one can't be named here: then it surely has.
template <class T>
constexpr bool kPlainFrame = requires { requires std::same_as<decltype(&T::Frame), void (Component::*)()>; };
template <class T>
constexpr bool kPlainLate = requires { requires std::same_as<decltype(&T::Late), void (Component::*)()>; };
}  // namespace object_detail

template <class T, class... Args>
T* Object::Add(Args&&... args) const {
  Node* node = node_.Get();
  if (!node) return nullptr;
  const object_detail::NextComponent next(node);
  T* component = new T(std::forward<Args>(args)...);
  const Ref<Component> alive = component;
  node->Attach(component, !object_detail::kPlainFrame<T>, !object_detail::kPlainLate<T>);
  return alive ? component : nullptr;
}

template <class T>
T* Object::Get() const {
  if (Node* node = node_.Get())
    for (Component* component : node->components)
      if (auto* found = dynamic_cast<T*>(component)) return found;
  return nullptr;
}

template <class T>
T* Object::GetBelow() const {
  if (!ActiveInTree()) return nullptr;
  if (T* found = Get<T>()) return found;
  for (Node* child : node_.Get()->children)
    if (T* found = Object(child).GetBelow<T>()) return found;
  return nullptr;
}

template <class T>
std::vector<T*> Object::AllBelow() const {
  std::vector<T*> found;
  const auto visit = [&](auto& self, Node* node) -> void {
    for (Component* component : node->components)
      if (auto* match = dynamic_cast<T*>(component)) found.push_back(match);
    for (Node* child : node->children) self(self, child);
  };
  if (Node* node = node_.Get()) visit(visit, node);
  return found;
}

template <class T>
T* Object::GetAbove() const {
  for (Object at = *this; at; at = at.Parent())
    if (T* found = at.Get<T>()) return found;
  return nullptr;
}

// In all loaded scenes: the first active component of a type, an object by name.
template <class T>
T* FindAny() {
  T* found = Object(&SceneRoot()).GetBelow<T>();
  return found ? found : Object(&PersistentRoot()).GetBelow<T>();
}
template <class T>
std::vector<T*> FindAll() {
  std::vector<T*> found;
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    for (T* one : Object(root).AllBelow<T>())
      if (one->object.ActiveInTree()) found.push_back(one);
  return found;
}
Object FindObject(std::string_view name_or_path);

}  // namespace platform
