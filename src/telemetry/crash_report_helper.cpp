/*
 * Passes unexpected errors to the outside crash service, or to the standard error while that is
 * not available. Init waits until the services have settled and then describes the player; the
 * other two methods do not wait, but ask at each call.
 */
#include "telemetry/crash_report_helper.h"

#include <cstdio>

#include "foundation/hooks.h"
#include "foundation/utilities.h"
#include "net/exception_helper.h"
#include "net/platform_services.h"
#include "net/udid_manager.h"
#include "net/url_helper.h"
#include "platform/system/device.h"
#include "platform/system/services.h"

namespace game {
namespace {

// Set up during static initialization, so code that reports through the hook need not know this
// class.
const Install kErrors([] { Report::Exception = CrashReportHelper::LogNonFatalCrash; });

}  // namespace

Task<> CrashReportHelper::Init() {
  co_await PlatformServicesHelper::WaitInitFinish();
  if (!PlatformServicesHelper::IsAvailable()) co_return;
  OutsideServices().SetCrashUser(UDIDManager::UDID(), {{"host", URLHelper::Host()},
                                                       {"NetISO", ""},
                                                       {"NetOperator", ""},
                                                       {"NetType", BaseUtilities::GetNetworkType()},
                                                       {"SystemLanguage", Device().languages},
                                                       {"Timezone", BaseUtilities::GetTimeZone()}});
}

void CrashReportHelper::Log(const std::string& line) {
  // Without the service the line is dropped; unlike an error, it is not printed.
  if (PlatformServicesHelper::IsAvailable()) OutsideServices().LogForCrash(line);
}

void CrashReportHelper::LogNonFatalCrash(std::exception_ptr error) {
  // Cut before the choice, so both ways get the same text.
  const std::string text = ExceptionHelper::ToTruncatedLogString(error, 4000);
  if (PlatformServicesHelper::IsAvailable()) OutsideServices().ReportError(text);
  else std::fprintf(stderr, "error: %s\n", text.c_str());
}

}  // namespace game
