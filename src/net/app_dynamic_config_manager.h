#pragma once
// Content of seasons and events that the server changes without an update of the game. Empty until the first fetch.
//
//   if (const auto guide = AppDynamicConfigManager::TryGetSeasonGuideModel(AppState::SeasonID())) ...

#include "foundation/singleton.h"
#include "models/dynamic_config.h"

namespace game {

class AppDynamicConfigManager : public Singleton<AppDynamicConfigManager> {
 public:
  Task<> FetchAsync(int timeout, std::function<void()> finished = {});  // timeout in s; never fails
  static Task<> DidFinishLaunchAsync(int timeout) { return Instance().FetchAsync(timeout); }
  static void DidFinishLaunch(std::function<void()> finished = {}) { Instance().FetchAsync(15, std::move(finished)); }

  static bool HaveCache();  // one has come before, in this run or an earlier one

  // The entries of a section, by the id of a season, an activity or a collection.
  template <class Model>
  struct Section {
    const char* name;
    std::optional<Model> operator()(const std::string& id) const {
      try {
        const Json& entry = Instance().configs[name][id];
        return entry.IsNull() ? std::nullopt : std::optional(FromJson<Model>(entry));
      } catch (const JsonError&) {
        return std::nullopt;
      }
    }
    std::optional<Model> operator()(int id) const { return (*this)(std::to_string(id)); }
  };
  static constexpr Section<SeasonGuideModel> TryGetSeasonGuideModel{"season_guides"};
  static constexpr Section<DynamicCollectionListModel> TryGetDynamicCollectionListModel{"collection_info"};
  static constexpr Section<HolidayActivityModel> TryGetHolidayActivityModel{"holiday_activity"};
  static constexpr Section<HolidayBackgroundReplacementModel> TryGetHolidayBackgroundReplacementModel{
      "holiday_background_replacement"};
  static constexpr Section<TeamVSTermModel> TryGetTeamVSTermModel{"team_vs"};
  static constexpr Section<WorldBattleModel> TryGetWorldBattleModel{"world_battle"};
  static constexpr Section<SeasonHotfixBundleConfigModel> TryGetSeasonHotfixBundleModel{"season_hotfix_bundle"};

  // What a reward is given for, by its type.
  struct RewardTexts {
    const char* name;
    std::optional<std::string> operator()(int type, const std::vector<std::string>& args) const;
  };
  static constexpr RewardTexts TryGetBossFightRewardDescValue{"boss_fight_reward"};
  static constexpr RewardTexts TryGetWorldBossRewardDescValue{"world_boss_reward"};
  static constexpr RewardTexts TryGetTeamVSRewardDescValue{"team_vs_reward"};

  // A text under a path such as "shop.title"; "" when there is none.
  static std::string TryGetLocalized(const std::string& path, const std::vector<std::string>& args = {});

 private:
  Task<> TryFetch(int timeout, std::function<void()> finished);
  Json configs;
};

}  // namespace game
