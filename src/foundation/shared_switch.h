#pragma once

#include "platform/run/value.h"

namespace game {

// A switch that several holders can throw: it returns when the last one lets go.
class SharedSwitch : public Owner {
 public:
  explicit SharedSwitch(bool rest) : rest_(rest), value_(rest) {}
  [[nodiscard]] Scope Hold() {
    Enter();
    return Scope([section = Ref(this)] {
      if (section) section->Exit();
    });
  }
  void Enter() {
    if (level_++ == 0) value_ = !rest_;
  }
  void Exit() {
    if (--level_ == 0) value_ = rest_;
  }
  int Level() const { return level_; }
  Value<bool>& Watch() { return value_; }
  operator bool() const { return value_; }

 private:
  const bool rest_;
  Value<bool> value_;
  int level_ = 0;
};

}  // namespace game
