#pragma once
// A template of a content bundle: an object with all below it, made as often as a game needs it.

#include <memory>

#include "platform/data/bundle.h"
#include "platform/tree/animator.h"

namespace platform {

class Template {
 public:
  // Of the bundle's parts NAME.txt, a layout, and NAME.moves.txt or, without one, moves.txt: the animator table of the
  // object. One named "..._ugoku" is only a frame, and its first child moves. None when the bundle has no such layout;
  // throws LayoutError for a wrong one.
  static std::shared_ptr<const Template> Take(const Bundle& bundle, const std::string& name);

  // One that comes with the game, from assets/bundles/stage. Kept once it was asked for. A wrong one goes to the error
  // sink and counts as missing.
  static std::shared_ptr<const Template> Find(const std::string& name);

  const std::string& Name() const { return name_; }
  Object Make(Object parent = {}) const;

 private:
  std::string name_;
  Layout layout_;
  AnimatorControllerPtr moves_;
};
using TemplatePtr = std::shared_ptr<const Template>;

// What moves of an object that a template made.
Object MovingPart(Object made);

}  // namespace platform
