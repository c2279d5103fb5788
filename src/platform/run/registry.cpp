#include "platform/run/registry.h"

#include <cstdio>
#include <cstdlib>

namespace platform {

void EndForSecondEntry(const std::string& kind, const std::string& name) {
  std::fprintf(stderr, "There are two of %s '%s'.\n", kind.c_str(), name.c_str());
  std::_Exit(1);
}

}  // namespace platform
