#pragma once
// Managers of which there is one. Made at the first use, gone with a restart of the game, made anew by the next use.
// Main thread only.
//
//   class ShopManager : public Singleton<ShopManager> { ... };
//   ShopManager::Instance().Open();
//
// What must happen at once when it goes stands in a member `void Dispose()`: the memory stays to the end of the frame.

#include "platform/tree/view.h"

namespace game {

namespace singletons {
void Remember(std::vector<void (*)()>& all, void (*destroy)());
void DestroyAll(std::vector<void (*)()>& all);
}  // namespace singletons

struct SingletonHelper {
  static inline std::vector<void (*)()> all;
  static void DestroyAllInstance() { singletons::DestroyAll(all); }
};
struct SingletonMonoHelper {
  static inline std::vector<void (*)()> all;
  static void DestroyAllInstance() { singletons::DestroyAll(all); }
};

template <class T>
class Singleton : public Owner {
 public:
  static T& Instance() {
    if (!instance_) {
      instance_ = new T;
      singletons::Remember(SingletonHelper::all, &DestroyImmediate);
    }
    return *instance_;
  }
  static bool Exists() { return instance_; }
  static void DestroyImmediate() {
    if (!instance_) return;
    std::unique_ptr<Owner> gone(std::exchange(instance_, nullptr));
    if constexpr (requires(T& manager) { manager.Dispose(); }) Guarded([&] { static_cast<T&>(*gone).Dispose(); });
    Bury(std::move(gone));
  }

 private:
  static inline T* instance_ = nullptr;
};

// The same as a component, for managers with frame hooks. One that lies in the scene is taken and goes with it.
template <class T>
class SingletonMono : public Component {
 public:
  static T& Instance() {
    if (!instance_) instance_ = FindAny<T>();
    if (!instance_) {
      const Object own = Object::Make("(singleton) " + TypeName<T>());
      own.KeepThroughScenes();
      instance_ = own.Add<T>();
      singletons::Remember(SingletonMonoHelper::all, &DestroyImmediate);
    }
    return *instance_;
  }
  static bool Exists() { return static_cast<bool>(instance_); }
  static void DestroyImmediate() {
    if (instance_) instance_->object.Destroy();
  }

 private:
  static inline Ref<T> instance_;
};

}  // namespace game
