#include "platform/system/services.h"

namespace platform {
namespace {
Services none;
Services* connected = &none;
}  // namespace

void Services::SendEvent(const std::string&, const Values&) {}
void Services::SetCrashUser(const std::string&, const Values&) {}
void Services::LogForCrash(const std::string&) {}
void Services::ReportError(const std::string&) {}
void Services::SetAttributionUser(const std::string&) {}
void Services::SendAttribution(const std::string&, const Values&) {}

Services& OutsideServices() { return *connected; }
void SetOutsideServices(Services* services) { connected = services ? services : &none; }

}  // namespace platform
