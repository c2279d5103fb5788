#include "shell/store_review.h"

#include "foundation/preferences.h"
#include "net/app_config_manager.h"
#include "platform/system/services.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kCounted = 13;     // plays; the configuration can't ask for more
constexpr float kWellSung = 66;  // percent: two stars
constexpr ConfigKey<int> kEnough{"store_review_finish_count", 5};

const PlayerPrefNormalBool asked{"StoreReview.Shown", false};
const PlayerPrefNormalInt plays{"StoreReview.FinishCount", 0};
const PlayerPrefNormalFloat last{"StoreReview.LastProgress", 0};

}  // namespace

void StoreReview::CountPlay(float progress) {
  if (asked || plays >= kCounted) return;
  plays = plays + 1;
  last = progress;
}

void StoreReview::AskIfDue() {
  if (asked || plays < kEnough() || last < kWellSung) return;
  asked = true;
  Tracker::SendPlatformAnalyticsOnce("rate_app_done");
  Tracker::Send("review_alert_window", "show");
  OutsideServices().AskForReview();
}

}  // namespace game
