#include "telemetry/ad_helper.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/toast.h"
#include "foundation/utilities.h"
#include "net/ab_manager.h"
#include "net/app_config_manager.h"
#include "net/app_run_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kMilestone = 15, kLastMilestone = 1500;  // advertisements seen
constexpr ConfigKey<bool> kFastADFill{"fast_ad_fill", true};
int showing = 0;

void CountImpression(ADPlacement placement) {
  const auto& count = placement == ADPlacement::manual ? ADHelper::TotalImpressionManualADCount
                                                       : ADHelper::TotalImpressionPassiveADCount;
  count = count + 1;
  const int total = ADHelper::TotalImpressionManualADCount + ADHelper::TotalImpressionPassiveADCount;
  if (total > kLastMilestone || total % kMilestone != 0) return;
  const std::string event = "video_ad_impression_" + std::to_string(total);
  Tracker::SendAF(event);
  Tracker::SendPlatformAnalytics(event);
}

// That one was wanted, and whether it came. Those that come when the game does are not told.
void Tell(ADPlacement placement, const char* what) {
  const std::string name = ADHelper::NameOf(placement), event = name + "_ad_" + what;
  Tracker::SendAF(event);
  Tracker::SendPlatformAnalytics(event);
}
void Log(ADPlacement placement, const char* label) {
  Tracker::SendBoth(std::string("ad_") + ADHelper::NameOf(placement), label);
}

Task<> Show(ADPlacement placement, std::function<void(bool)> closed) {
  bool seen = false;
  {
    ++showing;
    NotificationCenter::StopBGMIfNeeded();
    const Scope over([] {
      --showing;
      NotificationCenter::PlayBGMIfNeeded();
    });
    CountImpression(placement);
    seen = co_await ADHelper::Service(placement);
  }
  if (closed) closed(seen);
}

// A quick one stands in for one that has not loaded.
ADPlacement Fill(ADPlacement placement) {
  if (placement != ADPlacement::manual || !kFastADFill()) return placement;
  for (const ADPlacement ready : {ADPlacement::manual, ADPlacement::fast}) {
    if (!ADHelper::IsReady(ready)) continue;
    Tracker::Send("ad_fill", ADHelper::NameOf(ready));
    return ready;
  }
  Tracker::Send("ad_fill", "no_ready");
  return placement;
}

}  // namespace

const char* ADHelper::NameOf(ADPlacement placement) {
  static constexpr const char* kNames[] = {"manual", "passive", "fast", "open"};
  return kNames[static_cast<size_t>(placement)];
}

bool ADHelper::IsADShowing() { return showing > 0; }

void ADHelper::TryShow(ADPlacement placement, std::function<void(bool)> closed, std::function<void()> not_ready) {
  placement = Fill(placement);
  const bool open = placement == ADPlacement::open;
  if (!open) {
    Log(placement, "ad_play_encount");
    Tell(placement, "encount");
  }
  if (IsReady(placement) && (!open || CanShowOpenAds(nullptr))) {
    if (open) OpenADShowTime = BaseUtilities::GetTimeStamp();
    else Tell(placement, "impression");
    Show(placement, std::move(closed));
    return;
  }
  if (!open) Log(placement, "encount_not_impression");
  if (closed) closed(false);
  if (placement != ADPlacement::manual && placement != ADPlacement::fast) return;
  if (not_ready) not_ready();
  else ToastManager::Show(I18N::Text("ad_no_fill_retry_later"));
}

Task<bool> ADHelper::Watch(ADPlacement placement) {
  Completion<bool> closed;
  TryShow(placement, [closed](bool seen) mutable { closed.Set(seen); });
  co_return co_await std::move(closed);
}

bool ADHelper::IsColdOpenADEnable() {
  const OpenADEnableOption option = ABManager::GetOpenADEnable();
  return option == OpenADEnableOption::All || option == OpenADEnableOption::Cold;
}
bool ADHelper::IsHotOpenADEnable() {
  const OpenADEnableOption option = ABManager::GetOpenADEnable();
  return !hot_closed && (option == OpenADEnableOption::All || option == OpenADEnableOption::Hot);
}

bool ADHelper::CanShowOpenAds(const char* category) {
  const int64_t now = BaseUtilities::GetTimeStamp(), launches = AppRunHelper::LaunchCount;
  const int64_t installed = now - AppRunHelper::InstallTime, shown = now - OpenADShowTime,
                back = now - AppRunHelper::EnterBackTime;
  const std::pair<const char*, bool> obstacles[] = {
      {"launch_count", launches <= ABManager::GetOpenADMinLaunchCount()},
      {"install_time", installed <= ABManager::GetOpenADMinInstallDuration() * 1000},
      {"show_interval", shown <= ABManager::GetOpenADMinShowInterval() * 1000},
      {"back_duration", back <= ABManager::GetOpenADMinBackDuration() * 1000},
      {"other_ad", IsADShowing()},
  };
  const bool can = std::ranges::none_of(obstacles, &std::pair<const char*, bool>::second);
  if (!category) return can;
  Json::Object extra;
  if (!can)
    for (const auto& [name, holds] : obstacles) extra.emplace_back(name, holds);
  extra.emplace_back("param_launch_count", launches);
  extra.emplace_back("param_install_duration", installed);
  extra.emplace_back("param_back_duration", back);
  extra.emplace_back("param_show_interval", shown);
  Tracker::Send("v2_ad_open_" + std::string(category) + "_can_show_check", can ? "ok" : "fail", extra);
  return can;
}

}  // namespace game
