#pragma once
// The service that brings advertisements. None is connected here, so none ever shows; a build for a shop, a test or
// `./play --ads` brings its own:
//
//   ConnectAds(&network);

#include "platform/run/task.h"
#include "platform/run/value.h"

namespace game {

enum class AdFormat { Interstitial = 0, Rewarded = 1, Open = 4 };  // as the configuration counts them

struct AdInfo {
  std::string unit, format, network, network_placement, placement, creative, precision;
  double revenue = 0;  // US dollars
};

struct AdError : std::runtime_error {
  static constexpr int kNoFill = 204, kTimeout = -1001;
  AdError(int code, const std::string& name, std::string network = "")
      : runtime_error(name), code(code), network(std::move(network)) {}
  const int code;
  const std::string network;  // the one that failed
};

struct AdNetwork : platform::Owner {
  virtual platform::Task<> Start(std::string user) = 0;  // again after an account's change
  virtual void SetConsent(bool /*given*/) {}
  virtual void SetParameter(const std::string& /*name*/, const std::string& /*value*/) {}
  virtual std::string Country() { return ""; }
  virtual platform::Task<AdInfo> Load(std::string unit, AdFormat format) = 0;  // throws AdError
  virtual platform::Task<bool> Show(std::string unit) = 0;                     // true: seen to its end. Throws AdError
  platform::Signal<AdInfo, AdFormat> paid;
};

void ConnectAds(AdNetwork* network);  // null: none again
void StartAds();                      // once at each start, when the device is known; goes on by itself
void SetAdConsent(bool given);

}  // namespace game
