#pragma once
// Managers of which there is one. Made at the first use, gone with a restart of the game, made anew by the next use.
// Main thread only.
//
//   class ShopManager : public Singleton<ShopManager> { ... };
//   ShopManager::Instance().Open();
//
// What must happen at once when it goes stands in a member `void Dispose()`: the memory stays to the end of the frame.
// One with frame hooks is a SingletonMono.

#include <vector>

#include "platform/run/task.h"
#include "platform/run/value.h"

namespace game {

namespace singletons {
void Remember(std::vector<void (*)()>& all, void (*destroy)());
void DestroyAll(std::vector<void (*)()>& all);
}  // namespace singletons

struct SingletonHelper {
  static inline std::vector<void (*)()> all;
  static void DestroyAllInstance() { singletons::DestroyAll(all); }
};

template <class T>
class Singleton : public Owner {
 public:
  static T& Instance() {
    if (!instance_) {
      being_made_ = true;
      Make();
      singletons::Remember(SingletonHelper::all, &DestroyImmediate);
    }
    return static_cast<T&>(*instance_);
  }
  static bool Exists() { return instance_; }
  static void DestroyImmediate() {
    if (!instance_) return;
    std::unique_ptr<Owner> gone(std::exchange(instance_, nullptr));
    if constexpr (requires(T& manager) { manager.Dispose(); }) Guarded([&] { static_cast<T&>(*gone).Dispose(); });
    Bury(std::move(gone));
  }

 protected:
  Singleton() {
    if (std::exchange(being_made_, false)) instance_ = this;
  }  // so that its own constructor may use it

 private:
  static void Make() {
    try {
      new T;
    } catch (...) {
      instance_ = nullptr;
      throw;
    }
  }
  static inline Singleton* instance_ = nullptr;
  static inline bool being_made_ = false;
};

}  // namespace game
