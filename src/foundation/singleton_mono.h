#pragma once
// A Singleton that is a component, for managers with frame hooks. One that lies in the scene is taken and goes with it.

#include "foundation/singleton.h"
#include "platform/tree/view.h"

namespace game {

struct SingletonMonoHelper {
  static inline std::vector<void (*)()> all;
  static void DestroyAllInstance() { singletons::DestroyAll(all); }
};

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
    return static_cast<T&>(*instance_);
  }
  static bool Exists() { return static_cast<bool>(instance_); }
  static void DestroyImmediate() {
    if (instance_) instance_->object.Destroy();
  }

 protected:
  SingletonMono() {
    if (!instance_) instance_ = this;
  }  // so that its own constructor may use it

 private:
  static inline Ref<SingletonMono> instance_;
};

}  // namespace game
