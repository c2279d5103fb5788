#include "shell/beginner_guider_helper.h"

#include "net/app_config_manager.h"
#include "net/udid_manager.h"

namespace game {
namespace {
constexpr ConfigKey<bool> kClosed{"gbjc", true};
}

bool BeginnerGuiderHelper::Showed() { return UDIDManager::TutorialShown == 1 || kClosed(); }

}  // namespace game
