#include "shell/beginner_guider_helper.h"

#include "foundation/preferences.h"
#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "shell/scene_helper.h"

namespace game {
namespace {
constexpr ConfigKey<bool> kClosed{"gbjc", true};
}

bool BeginnerGuiderHelper::Showed() { return UDIDManager::TutorialShown == 1 || kClosed(); }
void BeginnerGuiderHelper::SetShowed() {
  UDIDManager::TutorialShown = 1;
  PlayerPrefsSaveManager::Save();
}

Task<bool> BeginnerGuiderHelper::Open() {
  try {
    const auto reply =
        co_await NetworkHelper::SimpleGetRequestAsync<StageModel>("/korvandel/stage/info", {{"sid", SID}});
    if (!reply.Data || reply.Data->GetSelfSid() != SID) co_return false;
    SceneHelper::TryShowPlayRoomWithLoading(*reply.Data, SID, "splash");
    co_return true;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  co_return false;
}

}  // namespace game
