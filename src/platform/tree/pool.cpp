#include "platform/tree/pool.h"

namespace platform {
namespace {

struct Pooled : Component {
  std::shared_ptr<const Layout> layout;
};
std::vector<Ref<Pooled>> idle;

}  // namespace

Object TakeCopy(const std::shared_ptr<const Layout>& layout, Object parent) {
  if (!layout) return {};
  std::erase_if(idle, [](const auto& copy) { return !copy; });
  for (auto& copy : idle)
    if (copy->layout == layout) {
      const Object taken = copy->object;
      copy = idle.back();
      idle.pop_back();
      if (!(taken.Parent() == parent)) taken.SetParent(parent);
      taken.SetIndex(-1);
      taken.SetActive(true);
      return taken;
    }
  const Object made = layout->Make(parent);
  made.Add<Pooled>()->layout = layout;
  return made;
}

void GiveBack(Object copy) {
  auto* pooled = copy.Get<Pooled>();
  if (!pooled) return copy.Destroy();
  if (!copy.Active()) return;
  copy.SetActive(false);
  idle.push_back(pooled);
}

}  // namespace platform
