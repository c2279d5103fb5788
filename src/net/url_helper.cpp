#include "net/url_helper.h"

#include <algorithm>

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "foundation/utilities.h"
#include "net/ab_manager.h"
#include "net/app_init.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "platform/data/digest.h"
#include "platform/system/device.h"

namespace game {
namespace {

// What does not change while the game runs. The screen's size stays that of the first request.
Params ReadDevice() {
  const DeviceFacts& device = Device();
  return {{"appid", device.app_id},
          {"appname", BaseUtilities::CommonParamAppName},
          {"v", device.version},
          {"langes", device.languages},
          {"phonetype", BaseUtilities::DeviceType},
          {"model", device.model},
          {"device_type", BaseUtilities::DeviceType},
          {"osn", device.os},
          {"osv", std::to_string(device.os_version)},
          {"channel", BaseUtilities::Channel},
          {"build", device.os},
          {"resolution", BaseUtilities::GetResolution()},
          {"install_id", BaseUtilities::GetInstallId()}};
}

std::string Trimmed(const std::string& text, const char* what) {
  const size_t from = text.find_first_not_of(what);
  return from == text.npos ? "" : text.substr(from, text.find_last_not_of(what) - from + 1);
}

}  // namespace

void Params::Set(const std::string& name, std::string value) {
  const auto found = std::ranges::find(*this, name, &value_type::first);
  if (found == end()) emplace_back(name, std::move(value));
  else found->second = std::move(value);
}
void Params::Set(const Params& others) {
  for (const auto& [name, value] : others) Set(name, value);
}

std::string URLHelper::Host() { return ABManager::APIHost(); }

Params URLHelper::CommonParams() {
  static const Params device = ReadDevice();
  Params params = device;
  const auto add_known = [&](const char* name, const std::string& value) {
    if (!value.empty()) params.Set(name, value);
  };
  params.Set("afuid", Report::AttributionId());
  if (AppInitHelper::UseIDFAAvailable()) params.Set("idfa", "");
  params.Set("lts", std::to_string(BaseUtilities::GetTimeStamp()));
  params.Set("ts", std::to_string(TimeCorrectionManager::CurrentServerTimestamp()));
  add_known("auid", UDIDManager::AUID());
  add_known("unique_device_id", UDIDManager::UDID());
  for (const auto& [name, value] : ABManager::GetABDict().Members()) params.Set(name, ABManager::TextOf(value));
  params.Set("ac", BaseUtilities::GetNetworkType());
  params.Set("timezone", BaseUtilities::GetTimeZone());
  add_known("ab_flags", ABManager::SvAbValue());
  if (AppState::SeasonID() >= 1) params.Set("season_id", std::to_string(AppState::SeasonID()));
  return params;
}

std::string URLHelper::AssembleGetURLStr(const std::string& path, const Params& params) {
  Params all = CommonParams();
  all.Set(params);
  return Host() + path + "?" + PramsDictToString(all);
}

std::string URLHelper::AssembleWebSocketURLStr(const std::string& url, const Params& params) {
  const std::string address = url.substr(0, url.find('#'));
  const size_t mark = std::min(address.find('?'), address.size());
  Params all = ParseQueryString(address.substr(mark));
  all.Set(CommonParams());
  all.Set(params);
  return address.substr(0, mark) + "?" + PramsDictToString(all);
}

Params URLHelper::ParseQueryString(const std::string& query) {
  Params params;
  for (size_t from = 0; from < query.size();) {
    const size_t to = std::min(query.find('&', from), query.size());
    const std::string part = query.substr(from, to - from);
    from = to + 1;
    const size_t sign = std::min(part.find('='), part.size());
    const std::string name = Trimmed(part.substr(0, sign), "? ");
    if (!name.empty()) params.Set(name, Trimmed(part.substr(std::min(sign + 1, part.size())), " \t\r\n"));
  }
  return params;
}

std::string URLHelper::PramsDictToString(const Params& params) {
  std::string query;
  for (const auto& [name, value] : params) query += (query.empty() ? "" : "&") + name + "=" + EscapeQuery(value);
  return query;
}

}  // namespace game
