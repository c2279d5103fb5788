#pragma once
// What lies behind the characters: one of the backgrounds that a song has.

#include "platform/tree/template.h"

namespace game {

class Backdrop {
 public:
  explicit Backdrop(std::vector<platform::TemplatePtr> choices);  // shows the first, or the one that every stage has
  void Show(int index);  // one that there isn't changes nothing

 private:
  void Replace(platform::TemplatePtr shown);
  const std::vector<platform::TemplatePtr> choices_;
  platform::Object shown_;
  int current_ = 0;
};

}  // namespace game
