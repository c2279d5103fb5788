#pragma once
// Advertisements. Without a service for them none is ever ready, and none is ever shown.

#include <functional>

#include "foundation/preferences.h"
#include "platform/run/task.h"

namespace game {

enum class ADPlacement {
  manual,   // the player asks for one, to get something
  passive,  // between two screens
  fast,     // in place of a manual one
  open,     // when the game comes to the front
};

struct ADHelper {
  // Shows one; true: it was seen to its end.
  static inline std::function<platform::Task<bool>(ADPlacement)> Service;
  static inline std::function<bool(ADPlacement)> Loaded = [](ADPlacement) { return true; };  // by the service

  static const char* NameOf(ADPlacement placement);  // as the log and the configuration call it
  static bool IsReady(ADPlacement placement) { return Service && Loaded(placement); }
  static bool IsADShowing();
  // `closed` hears whether it was seen to its end. For what the player asked for, `not_ready` runs when there is none;
  // without it the player is told.
  static void TryShow(ADPlacement placement, std::function<void(bool seen)> closed = {},
                      std::function<void()> not_ready = {});
  static platform::Task<bool> Watch(ADPlacement placement);  // the same, awaited

  // Those that come when the game does: at its start (cold) or on the return to it (hot), as the experiments allow.
  static bool IsColdOpenADEnable();
  static bool IsHotOpenADEnable();
  static bool CanShowOpenAds(const char* category);    // not too early, not too often; tells the log, unless it is null
  static void CloseHotOpenAD() { hot_closed = true; }  // while the player is away to sign in
  static void ReOpenHotOpenAD() { hot_closed = false; }
  static inline bool IsADShowingWhenEnterBack = false;

  static inline const PlayerPrefNormalInt TotalImpressionManualADCount{"TOTAL_IMPRESSION_MANUAL_AD_COUNT", 0},
      TotalImpressionPassiveADCount{"TOTAL_IMPRESSION_PASSIVE_AD_COUNT", 0};        // all but the manual ones
  static inline const PlayerPrefNormalLong OpenADShowTime{"AD_OPEN_SHOW_TIME", 0};  // ms since 1970

 private:
  static inline bool hot_closed = false;
};

}  // namespace game
