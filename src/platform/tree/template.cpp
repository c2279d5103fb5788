#include "platform/tree/template.h"

#include <map>

#include "platform/data/files.h"

namespace platform {

TemplatePtr Template::Take(const Bundle& bundle, const std::string& name) {
  const auto layout = bundle.Take(name + ".txt");
  if (!layout) return nullptr;
  auto taken = std::make_shared<Template>();
  taken->name_ = name;
  taken->layout_ = Layout::Parse(name, *layout);
  auto moves = bundle.Take(name + ".moves.txt");
  if (!moves) moves = bundle.Take("moves.txt");
  if (moves) taken->moves_ = AnimatorController::Parse(name + ".moves", *moves);
  return taken;
}

TemplatePtr Template::Find(const std::string& name) {
  static const auto bundle = Bundle::Read(PackDirectory(PackageDirectory() + "/assets/bundles/stage"));
  static std::map<std::string, TemplatePtr> known;
  const auto found = known.find(name);
  if (found != known.end()) return found->second;
  TemplatePtr& kept = known[name];
  Guarded([&] { kept = Take(*bundle, name); });  // told once
  return kept;
}

Object Template::Make(Object parent) const {
  const Object made = layout_.Make(parent);
  if (moves_) Animator(MovingPart(made)).SetController(moves_);
  return made;
}

Object MovingPart(Object made) { return made.Name().find("_ugoku") == std::string::npos ? made : made.Child(0); }

}  // namespace platform
