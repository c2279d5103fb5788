#include "foundation/child_dialogs.h"

namespace game {
namespace {

class ChildDialogs : public Component {
 public:
  std::vector<Ref<BaseDialog>> children;

 private:
  void Destroyed() override {
    for (const Ref<BaseDialog>& child : std::exchange(children, {}))
      if (child) child->Dismiss();
  }
};

}  // namespace

void AddAsChildDialogOf(BaseDialog& child, Component& parent) {
  parent.object.GetOrAdd<ChildDialogs>()->children.push_back(&child);
}

}  // namespace game
