#include "shell/season.h"

#include "content/season_hotfix_manager.h"
#include "foundation/languages.h"
#include "net/app_dynamic_config_manager.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "platform/tree/scene.h"
#include "shell/boot.h"
#include "shell/purse.h"

namespace game {
namespace {

constexpr int64_t kDay = 86'400'000;
constexpr int kWordsTimeout = 15;  // s, for what the server says about a season elsewhere

bool NeedsDescription() {
  const int64_t shown = std::atoll(Seasons::PanelShown.Get().c_str());
  const bool lately = shown + kDay >= AppState::ServerTime();
  const bool readable = Seasons::DescribedIn.Get() == ToDescription(LocalizationManager::Instance().CurrentLang);
  return !lately || !readable || Seasons::IsNew.Get() == "True" || Seasons::Described.Get().empty();
}

Task<> FetchSeason(std::optional<int64_t> refresh) {
  Params query;
  if (refresh) query.Set("refresh_ts", std::to_string(*refresh));
  if (NeedsDescription()) query.Set("need_description", "1");
  Json told = co_await Purse::Steady(
      [=] { return NetworkHelper::TrySimpleGetRequestAsync<Json>("/korvandel/battle/season", query); });
  auto season = FromJson<VSSeasonModel>(told);
  season.Told = std::move(told);
  const bool is_new = season.SeasonID != AppState::SeasonID();
  if (is_new && !AppDynamicConfigManager::TryGetSeasonGuideModel(season.SeasonID)) {
    const Task<> words = AppDynamicConfigManager::Instance().FetchAsync(kWordsTimeout);
    if (AppState::Season) co_await words;  // it has begun long after this run. The start doesn't wait
  }
  AppState::Season = std::make_shared<const VSSeasonModel>(std::move(season));
  Seasons::Fetched();
  Seasons::Changed();
}

// For those who don't wait for it: whoever needs the season asks again, and tells the player.
Task<> TryFetch() {
  if (!UDIDManager::IsReady()) co_return;
  try {
    co_await Seasons::Fetch();
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

Task<> Begin() {
  co_await TryFetch();
  SeasonHotfixManager::Instance().StartPreload();
}
const BootStep kBegin(BootPhase::Known, Begin);  // requests for songs name it
const Scope kOutdated = AppEvents::SeasonOutdated.On(0, [] { TryFetch(); });
const Scope kUnsure = Purse::Doubt.On(0, [] { TryFetch(); });  // passes, points and boosters follow the season

// A season begins and ends while the player is at home.
const Scope kAtHome = SceneShown.Subscribe([](const std::string& scene) {
  const int64_t now = AppState::ServerTime();
  const VSSeasonModel* season = AppState::Season.get();
  if (scene == "MainRoom" && (!season || now < season->StartTs || now > season->EndTs)) TryFetch();
});

}  // namespace

// Battles and screens keep the record that they began with.
void Seasons::Change(const std::function<void(VSSeasonModel&)>& change) {
  if (!AppState::Season) return;
  const auto changed = std::make_shared<VSSeasonModel>(*AppState::Season);
  change(*changed);
  AppState::Season = changed;
  Changed();
}

Task<> Seasons::Fetch(std::optional<int64_t> refresh) {
  static Task<> running;
  if (running.Ended() || refresh) running = FetchSeason(refresh);
  return running;
}

}  // namespace game
