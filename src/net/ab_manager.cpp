#include "net/ab_manager.h"

#include <charconv>

#include "foundation/preferences.h"
#include "net/platform_services.h"
#include "platform/data/preferences.h"
#include "platform/system/services.h"

namespace game {
namespace {

constexpr const char* kSavedTable = "PREF_KEY_CACHE_FETCHED_DEFAULT";
constexpr const char* kIntervalKey = "configuration_minimum_fetch_interval";
constexpr int64_t kInterval = 3600000;  // ms
const PlayerPrefNormalString saved_interval{"PREF_KEY_MINIMUM_FETCH_INTERVAL", std::to_string(kInterval)};

// A value that is fetched takes the type of the one that stands here.
Json& Table() {
  static Json table = Json::Object{
      {"ab_flag", "cover"},
      {"extra_blood", "0"},
      {"API_HOST", ""},
      {"WEBSOCKET_HOST", ""},
      {"fast_ad_disable", false},
      {"waterfall_ad_delay", 2000},
      {"launch_daily_song_window", "true"},
      {kIntervalKey, kInterval},
      {"dense_enable", false},
      {"dense_default", 100},
      {"open_ad_enable", 3},
      {"open_ad_min_launch_count", 5},
      {"open_ad_min_install_duration", 43200},
      {"open_ad_min_show_interval", 180},
      {"open_ad_min_back_duration", 10},
      {"open_ad_max_wait_duration", 2},
      {"play_touch_style", 0},
      {"free_song_policy", 0},
  };
  return table;
}

std::string server_variants;
bool fetched = false, settled = false;

bool OfServer(const std::string& key) { return key.starts_with("sv_"); }

std::optional<int64_t> WholeNumber(const std::string& text) {
  int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::string Joined(const Json& values) {
  std::string joined;
  for (const auto& [key, value] : values.Members())
    if (OfServer(key) && !value.IsNull()) joined += (joined.empty() ? "" : ",") + ABManager::TextOf(value);
  return joined;
}

// The server's own variants become entries only when they are fetched.
void LoadSaved() {
  const std::string text = Prefs().GetText(kSavedTable);
  if (text.empty()) return;
  const Json saved = Json::Parse(text);
  for (const auto& [key, value] : saved.Members())
    if (!value.IsNull() && !OfServer(key) && !Table()[key].IsNull()) Table().Set(key, value);
  server_variants = Joined(saved);
  settled = true;
}

void TakeFetched(const Services::Values& values) {
  Json& table = Table();
  const Json before = table;
  for (const auto& [key, value] : before.Members())
    if (OfServer(key)) table.Remove(key);
  for (const auto& [key, value] : values) {
    const Json& present = table[key];
    if (OfServer(key) || present.IsString()) table.Set(key, value);
    else if (present.IsNumber() && key != kIntervalKey && WholeNumber(value)) table.Set(key, *WholeNumber(value));
    else if (present == Json(true) || present == Json(false)) table.Set(key, Json(value).Bool(present.Bool()));
  }
  server_variants = Joined(table);
  if (const auto interval = values.find(kIntervalKey); interval != values.end() && WholeNumber(interval->second))
    saved_interval = interval->second;
  Prefs().SetText(kSavedTable, table.Text());
  fetched = true;
}

}  // namespace

std::string ABManager::TextOf(const Json& value) {
  if (value == Json(true)) return "True";
  return value == Json(false) ? "False" : value.String();
}

std::string ABManager::APIHost() {
  const std::string other = GetABDict()["API_HOST"].String();
  return other.empty() ? OwnAPIHost : other;
}
std::string ABManager::WebSocketHost() {
  const std::string other = GetABDict()["WEBSOCKET_HOST"].String();
  return other.empty() ? OwnWebSocketHost : other;
}

// A failed fetch leaves the values of the last run.
Task<> ABManager::Init() {
  try {
    Services::Values defaults;
    for (const auto& [key, value] : Table().Members())
      if (!OfServer(key)) defaults[key] = TextOf(value);
    Guarded(LoadSaved);
    co_await PlatformServicesHelper::WaitInitFinish();
    if (PlatformServicesHelper::IsAvailable()) {
      const int64_t interval = WholeNumber(saved_interval).value_or(0);
      TakeFetched(co_await OutsideServices().FetchConfiguration(defaults, interval > 0 ? interval : kInterval));
    }
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  settled = true;
}

bool ABManager::IsFetched() { return fetched; }
bool ABManager::FetchedFinishedOnce() { return settled; }
void ABManager::ForceSetFetchFinishedOnce() { settled = true; }

const Json& ABManager::GetABDict() { return Table(); }
std::string ABManager::SvAbValue() { return server_variants; }

int64_t ABManager::TryGetValue(const std::string& key, int64_t otherwise) {
  const auto number = WholeNumber(TextOf(Table()[key]));
  if (!number) ReportError(std::make_exception_ptr(std::invalid_argument("no number for " + key)));
  return number.value_or(otherwise);
}

OpenADEnableOption ABManager::GetOpenADEnable() {
  const int64_t option = Table()["open_ad_enable"].Int(3);
  return option >= 0 && option <= 3 ? static_cast<OpenADEnableOption>(option) : OpenADEnableOption::None;
}

}  // namespace game
