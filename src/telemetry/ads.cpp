// Keeps one advertisement of each unit loaded, shows them when ADHelper asks, and tells what they earned.

#include <algorithm>
#include <charconv>
#include <map>

#include "foundation/singleton.h"
#include "net/ab_manager.h"
#include "net/app_config_manager.h"
#include "net/app_run_helper.h"
#include "net/udid_manager.h"
#include "platform/data/preferences.h"
#include "platform/system/services.h"
#include "telemetry/ad_config.h"
#include "telemetry/ad_helper.h"
#include "telemetry/ad_network.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr const char* kSource = "max";  // the only one that the configuration may name
constexpr const char* kStartedOnce = "Qarv_MAX_AD_INITED_ONCE_FLAG";
constexpr const char* kEarned = "__TaichiTroasCache";  // US dollars since it was last told
constexpr const char* kConsent = "AD_CONSENT";         // the player's answer, once he was asked
constexpr float kWorthTelling = 0.01f;
constexpr int kLongestPause = 64;  // s, after a failure
constexpr ConfigKey<bool> kNoAudioSession{"ad_max_disable_audio_session", false};

AdNetwork* connected = nullptr;

// --- what is told ---

std::string TextOf(auto number) {
  // Room enough for the shortest text that reads back as the same float or double, 24 characters
  // at most. to_chars heeds no locale, so the decimal point stays a point.
  char text[32];
  return {text, std::to_chars(text, std::end(text), number).ptr};
}

void TellEarned(const AdInfo& ad) {
  const float sum = Prefs().GetFloat(kEarned) + static_cast<float>(ad.revenue);
  Prefs().SetFloat(kEarned, sum >= kWorthTelling ? 0 : sum);
  if (sum < kWorthTelling) return;
  Tracker::SendPlatformAnalytics("Total_Ads_Revenue_001", {{"ad_platform", "MAX"},
                                                           {"ad_unit_name", ad.unit},
                                                           {"ad_format", ad.format},
                                                           {"value", TextOf(sum)},
                                                           {"currency", "USD"},
                                                           {"ad_source", ad.network}});
}

void TellPaid(const AdInfo& ad, AdFormat format) {
  Services::Values values{{"ad_platform", "MAX"},   {"ad_source", ad.network},     {"ad_unit_name", ad.unit},
                          {"ad_format", ad.format}, {"value", TextOf(ad.revenue)}, {"currency", "USD"}};
  Tracker::SendPlatformAnalytics("ad_impression", values);
  // An open ad stops here, so its revenue does not join the sum that TellEarned keeps.
  if (format == AdFormat::Open) return;
  values.insert({{"max_country_code", connected ? connected->Country() : ""},
                 {"precision", ad.precision},
                 {"creative_identifier", ad.creative},
                 {"network_placement", ad.network_placement}});
  Tracker::SendPlatformAnalytics("ad_impression", values);
  Tracker::SendPlatformAnalytics("Ad_Impression_Revenue", values);
  TellEarned(ad);
}

// --- one unit ---

const char* NameOf(AdFormat format) {
  if (format == AdFormat::Rewarded) return "rewarded_video";
  return format == AdFormat::Open ? "open_ad" : "interstitial";
}

// Goes round by itself: the constructor starts Load, a loaded ad sets ready_, Show uses it up and
// starts Load again. Both coroutines use the members after a wait, so a unit must stay where it is
// while they run.
class AdUnit : public Owner {
 public:
  AdUnit(std::string id, AdFormat format, std::string placement)
      : id_(std::move(id)), format_(format), placement_(std::move(placement)) {
    Load();
  }
  bool Ready() const { return ready_ && connected; }
  Task<bool> Show();

 private:
  Task<> Load();
  void TellFailure(const AdError& error, const std::string& where) const;
  void Tell(const std::string& event, const std::string& label) const;

  const std::string id_;
  const AdFormat format_;
  const std::string placement_;  // as the log calls it
  AdInfo ad_;                    // the last one
  std::string network_;          // of the one that is loaded; an interstitial tells none
  bool ready_ = false;
};

// Until there is one. After each failure it waits twice as long.
Task<> AdUnit::Load() {
  // The pauses run 2, 4, 8, 16, 32, 64 and then stay at 64. A disconnection ends the loop at its
  // next check, with the unit not ready.
  for (int pause = 2; connected; pause = std::min(pause * 2, kLongestPause)) {
    // Taken anew for each try, so cost_time leaves out earlier failures and the pauses after them.
    const double begun = MachineTime();
    try {
      ad_ = co_await connected->Load(id_, format_);
      ready_ = true;
      if (format_ != AdFormat::Interstitial) network_ = ad_.network;
      // The load event says "rewarded" where NameOf says "rewarded_video"; the other formats keep
      // their name, as in "ad_load_open_ad".
      const char* const kind = format_ == AdFormat::Rewarded ? "rewarded" : NameOf(format_);
      Tracker::Send(std::string("ad_load_") + kind, "cost",
                    {{"ad_id", id_},
                     {"ad_placement", placement_},
                     {"cost_time", static_cast<int64_t>((MachineTime() - begun) * 1000)}});
      co_return;
    } catch (const AdError& error) {
      TellFailure(error, "_error_max");
      if (error.code == AdError::kTimeout && format_ != AdFormat::Open) Tell(placement_, "timeout");
      network_.clear();
    }
    // Stands behind the handler because C++ allows no co_await inside a catch block.
    co_await UnscaledDelay(pause * 1000);
  }
}

Task<bool> AdUnit::Show() {
  // Cleared before the first wait, so that FindReady cannot hand out this unit again while its ad
  // is on the screen.
  ready_ = false;
  bool seen = false;
  Tell(placement_, std::string(NameOf(format_)) + "_impression");
  try {
    // For a rewarded ad the network's answer counts. An interstitial that was closed early gives
    // false || true, so it counts as seen.
    seen = co_await connected->Show(id_) || format_ != AdFormat::Rewarded;  // only a reward asks for its end
    if (seen && format_ != AdFormat::Open) Tell(placement_, std::string(NameOf(format_)) + "_finish");
    // Not before the "_finish" event, since Tell sends network_ as "ad_platform".
    network_.clear();
  } catch (const AdError& error) {
    TellFailure(error, "_error_" + error.network);
  }
  // Not awaited: the caller learns the result at once while the next ad loads. This runs after a
  // failed show, too.
  Load();
  co_return seen;
}

void AdUnit::TellFailure(const AdError& error, const std::string& where) const {
  // An interstitial that fails to load with code 204 gets the label
  // "interstitial_error_max_no_fill"; with another code the error's own text stands at the end.
  Tell("ad_error", NameOf(format_) + where + "_" + (error.code == AdError::kNoFill ? "no_fill" : error.what()));
}

void AdUnit::Tell(const std::string& event, const std::string& label) const {
  // ad_ outlives its showing and later failures, so these facts are those of the last ad loaded.
  // Before the first one the unit is empty, and an empty string is sent instead of an object.
  const Json shown = ad_.unit.empty() ? Json("") : Json::Object{{"adUnitIdentifier", ad_.unit},
                                                                {"networkName", ad_.network},
                                                                {"networkPlacement", ad_.network_placement},
                                                                {"creativeIdentifier", ad_.creative},
                                                                {"placement", ad_.placement},
                                                                {"revenue", ad_.revenue}};
  const Json::Object extra{
      {"ad_platform", network_}, {"ad_mediation", kSource}, {"ad_ird", shown.IsObject() ? Json(shown.Text()) : shown}};
  Tracker::SendBoth("ad_" + event, label, extra);
}

// --- all of them ---

class ADManager : public Singleton<ADManager> {
 public:
  Task<> Start();
  AdUnit* FindReady(ADPlacement placement) const;

 private:
  void Add(ADPlacement placement);
  // Read once, when the manager is made; the units of this run are built from it.
  const Json config_ = KeptAdConfig();
  // The order within a placement is that of the configuration, and FindReady goes by it. The
  // pointers keep each unit in place when the vector grows, which its running coroutines need.
  std::map<ADPlacement, std::vector<std::unique_ptr<AdUnit>>> units_;
};

// The order in which they begin to load: what may be needed first has a head start.
Task<> ADManager::Start() {
  if (kNoAudioSession()) connected->SetParameter("disable_audio_session", "true");
  co_await connected->Start(UDIDManager::UDID());
  // ConnectAds may have taken the network away during the wait.
  if (!connected) co_return;
  Prefs().SetInt(kStartedOnce, 1);
  if (Prefs().Has(kConsent)) connected->SetConsent(Prefs().GetInt(kConsent) == 1);
  const OpenADEnableOption open = ABManager::GetOpenADEnable();
  // For a cold start the open ad loads first. With Hot it comes last, as it is not wanted before
  // the player returns.
  if (open == OpenADEnableOption::All || open == OpenADEnableOption::Cold) Add(ADPlacement::open);
  if (!ABManager::FastADDisable()) Add(ADPlacement::fast);
  // Manual and passive ads wait only if there is a fast unit to stand in for them and this is not
  // the first launch.
  if (!units_[ADPlacement::fast].empty() && AppRunHelper::LaunchCount > 1)
    co_await UnscaledDelay(static_cast<double>(ABManager::WaterFallADDelay()));
  Add(ADPlacement::manual);
  Add(ADPlacement::passive);
  if (open == OpenADEnableOption::Hot) Add(ADPlacement::open);
}

void ADManager::Add(ADPlacement placement) {
  const std::string name = ADHelper::NameOf(placement);
  const Json& item = config_[name + "_ad"];
  for (const Json& entry : item["mediation"].Items()) {
    // An entry without a type gets -1, which is not a known format, so it is skipped below.
    const int64_t type = entry["type"].Int(-1);
    const bool known = type == 0 || type == 1 || (type == 4 && placement == ADPlacement::open);
    const char* units = type == 1 ? "reward_video" : "interstitial";
    if (placement == ADPlacement::open) units = "open";
    const std::string id = item[units][kSource]["id"].String();
    if (!known || entry["source"].String() != kSource || id.empty()) continue;
    const bool fast = placement == ADPlacement::fast;
    // Has to come before the unit is made, because its constructor begins to load at once.
    if (fast) connected->SetParameter("disable_b2b_ad_unit_ids", id);
    units_[placement].push_back(std::make_unique<AdUnit>(id, static_cast<AdFormat>(type), fast ? "manual" : name));
  }
}

AdUnit* ADManager::FindReady(ADPlacement placement) const {
  const auto units = units_.find(placement);
  if (units == units_.end()) return nullptr;
  const auto ready = std::ranges::find_if(units->second, [](const auto& unit) { return unit->Ready(); });
  return ready == units->second.end() ? nullptr : ready->get();
}

}  // namespace

void ConnectAds(AdNetwork* network) {
  static Scope paid;
  connected = network;
  paid = network ? network->paid.Subscribe(TellPaid) : Scope();
  ADHelper::Service = nullptr;
  if (!network) return;
  ADHelper::Loaded = [](ADPlacement placement) { return ADManager::Instance().FindReady(placement) != nullptr; };
  // Relies on a ready unit: FindReady may give null, so the caller must have asked Loaded just
  // before, with no wait between.
  ADHelper::Service = [](ADPlacement placement) { return ADManager::Instance().FindReady(placement)->Show(); };
}

void StartAds() {
  // Before the fetch, so the manager is made from the configuration kept until now.
  if (connected) ADManager::Instance().Start();
  FetchAdConfig();
}

void SetAdConsent(bool given) {
  // Stored even without a network; ADManager::Start hands it over once one has started.
  Prefs().SetInt(kConsent, given);
  if (connected) connected->SetConsent(given);
}

}  // namespace game
