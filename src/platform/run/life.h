#pragma once
// Lives and weak references. An Owner is anything that tasks, subscriptions and references can be tied to: a component,
// a manager, an object of the tree. When its life ends, every Ref to it reads as none at once, its tasks end quietly
// and its subscriptions fall silent; its memory stays until the end of the frame, so that a running operation can
// finish. Main thread only.

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <new>
#include <utility>

namespace platform {

class Owner;

struct LifeId {
  uint32_t slot = 0, generation = 0;  // slot 0 is nobody
  Owner* Get() const;                 // null once the life has ended
  bool operator==(const LifeId&) const = default;
};

class Owner {
 public:
  Owner();
  Owner(const Owner&) : Owner() {}
  Owner& operator=(const Owner&) { return *this; }
  virtual ~Owner();
  // Tasks end before the members that their scopes still use: `delete` sees to it. An owner that is a member of another
  // thing or lies on the stack, and has tasks, begins its destructor with EndTasks(); forgetting it is reported.
  void operator delete(Owner* owner, std::destroying_delete_t);

  void EndTasks();

  LifeId Life() const { return life_; }
  bool Alive() const { return life_.Get() == this; }

 private:
  friend void EndLife(Owner&);
  friend void FreeTheDead();
  friend class TaskState;
  LifeId life_;
  class TaskState* tasks_ = nullptr;  // the tasks that end with this owner
};

void EndLife(Owner& owner);               // references read as none from here on; the memory is the caller's business
void Bury(std::unique_ptr<Owner> owner);  // ends the life now; ends its tasks and frees it at the end of the frame
void FreeTheDead();                       // the end of the frame, called by the frame loop

// A weak reference. Small, free to copy, and none once the thing is gone.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* owner) : life_(owner ? owner->Life() : LifeId{}) {}
  template <class U>
    requires std::is_convertible_v<U*, T*>
  Ref(const Ref<U>& other) : Ref(other.Get()) {}

  T* Get() const { return static_cast<T*>(life_.Get()); }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }
  explicit operator bool() const { return life_.Get() != nullptr; }
  bool operator==(const Ref& other) const { return Get() == other.Get(); }

 private:
  LifeId life_;
};

// Where errors go that nobody awaits: one hook, action, observer or task ends, the frame goes on.
void ReportError(std::exception_ptr error);                       // from any thread
void SetErrorSink(std::function<void(std::exception_ptr)> sink);  // of the main thread; none: a line on standard error

// Runs the action; its error goes to the sink.
template <class Action>
void Guarded(Action&& action) {
  try {
    action();
  } catch (...) {
    ReportError(std::current_exception());
  }
}

// Runs its action once, when it ends or is closed.
class Scope {
 public:
  Scope() = default;
  explicit Scope(std::function<void()> end) : end_(std::move(end)) {}
  Scope(Scope&& other) noexcept : end_(std::exchange(other.end_, nullptr)) {}
  Scope& operator=(Scope&& other) noexcept {
    if (this != &other) {
      Close();
      end_ = std::exchange(other.end_, nullptr);
    }
    return *this;
  }
  ~Scope() { Close(); }
  void Close() {
    if (auto end = std::exchange(end_, nullptr)) Guarded(end);
  }

 private:
  std::function<void()> end_;
};

}  // namespace platform

namespace game {
using namespace platform;  // the game speaks the layer's words without a prefix
}
