#include "shell/beginner_guider_helper.h"

#include "net/app_config_manager.h"
#include "net/udid_manager.h"

namespace game {
namespace {
constexpr ConfigKey<bool> kClosed{"gbjc", true};
}

bool BeginnerGuiderHelper::Showed() { return UDIDManager::TutorialShown == 1 || kClosed(); }
void BeginnerGuiderHelper::SetShowed() { UDIDManager::TutorialShown = 1; }

BeatmapModel BeginnerGuiderHelper::GetPreloadBPM() {
  constexpr int kBeat = 600, kHold = 900;  // ms
  BeatmapModel chart{.Ambients = {{.ts = 0, .roleAnimationType = 3},
                                  {.ts = 1200, .CurrentBGMTimeLineType = BeatmapAmbientModel::BGMTimeLineType::Start},
                                  {.ts = 64724, .CurrentBGMTimeLineType = BeatmapAmbientModel::BGMTimeLineType::End}},
                     .Bpm = 100,
                     .Speed = 1};
  for (const int group : {57000, 67000, 77000})
    for (int i = 0; i < 2 * kLaneCount; ++i) {
      const bool hold = i >= kLaneCount;
      chart.Actions.push_back(
          {.ts = group + i * kBeat, .at = hold ? 2 : 0, .keyValue = i % kLaneCount, .duration = hold ? kHold : 0});
    }
  return chart;
}

}  // namespace game
