#pragma once
// The present season of the versus mode. It lies in AppState::Season, for all to read.

#include <functional>
#include <optional>

#include "foundation/app_state.h"
#include "foundation/preferences.h"
#include "models/season.h"
#include "platform/run/task.h"

namespace game {

struct Seasons {
  // A second call joins the one under way. Throws, and leaves the season as it was. The time names a change within the
  // season that has just come.
  static platform::Task<> Fetch(std::optional<int64_t> refresh = {});
  static inline platform::Signal<> Fetched;  // what hangs on the season follows it
  static inline platform::Signal<> Changed;  // also by what the player has just won or spent
  static void Change(const std::function<void(VSSeasonModel&)>& change);

  // An entry that only one feature reads:  if (const auto arena = Seasons::Told<ArenaEntry>("arena_entry")) ...
  template <class T>
  static std::optional<T> Told(const char* entry) {  // none: the whole reply
    const auto season = AppState::Season;
    if (!season) return std::nullopt;
    const platform::Json& told = entry ? season->Told[entry] : season->Told;
    return told.IsNull() ? std::nullopt : std::optional(platform::FromJson<T>(told));
  }

  // Marks of the player's device.
  static inline const PlayerPrefNormalInt Known{"__VS_SEASON_ID_SAVED__", 0};  // the latest that was looked at
  static inline const PlayerPrefNormalString IsNew{"__VS_IS_NEW_SEASON_SAVED__", "False"};
  static inline const PlayerPrefNormalString Described{"Pref.VS.Season.Description", ""},
      DescribedInDetail{"Pref.VS.Season.Description.Detail", ""},
      DescribedIn{"Pref.VS.Season.Description.Language", ""};
  static inline const PlayerPrefNormalString PanelShown{"__VS_NEW_SEASON_PANEL_LAST_SHOWTIME__", "-1"};  // ms
  static PlayerPrefNormalInt EndShown(int season) {  // 1: the player has seen how it ended for him
    return {"__SHOW_PREV_SEASON_RANK__" + std::to_string(season), -1};
  }
};

}  // namespace game
