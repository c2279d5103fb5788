#include "net/platform_services.h"

#include "platform/services.h"

namespace game {
namespace {

std::optional<Task<>> check;
bool available = false;

Task<> Check() {
  try {
    available = co_await OutsideServices().Available();
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

}  // namespace

void PlatformServicesHelper::Init() {
  if (!check) check = Check();
}
Task<> PlatformServicesHelper::WaitInitFinish() {
  Init();
  return *check;
}
bool PlatformServicesHelper::IsInitFinish() { return check && check->Ended(); }
bool PlatformServicesHelper::IsAvailable() { return available; }

}  // namespace game
