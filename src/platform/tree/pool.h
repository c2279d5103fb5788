#pragma once
// Copies of layouts that are used again and again. Each taking shows the copy anew: its shown hooks run in the call.

#include "platform/tree/layout.h"

namespace platform {

Object TakeCopy(const std::shared_ptr<const Layout>& layout, Object parent);
void GiveBack(Object copy);  // hides it until it is taken again; one that came from elsewhere is destroyed

}  // namespace platform
