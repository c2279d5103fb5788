#include "net/platform_services.h"

#include "platform/system/services.h"

namespace game {

Task<> PlatformServicesHelper::Check() {
  try {
    available_ = co_await OutsideServices().Available();
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

}  // namespace game
