#include "net/udid_manager.h"

#include <algorithm>

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "net/app_run_helper.h"
#include "net/cookie_helper.h"
#include "net/network_helper.h"

namespace game {
namespace {

using Store = PlayerPrefsSaveManager;

const PlayerPrefNormalString device{"UDIDManager_UniqueDeviceIDKey", ""},
    account{"com.tarquil.UDIDManager.auid.key", ""}, transfer{"com.vyl.UDIDManager.transferID.key", ""};

std::optional<Json> transfer_info;

std::string TextIn(const Json& data, const char* name) { return data[name].IsString() ? data[name].String() : ""; }

void StoreTransfer(const Json& info) {
  transfer_info = info;
  static const std::map<int64_t, int> kPlatforms{{1, 1}, {2, 3}};  // by the type of the log-in
  const auto known = kPlatforms.find(info["login_type"].Int());
  UDIDManager::SignedIn = known != kPlatforms.end();
  UDIDManager::SignInPlatform = known != kPlatforms.end() ? known->second : -1;
  transfer = "";
}

Task<> FetchIds(int timeout) {
  Params query;
  if (!UDIDManager::TransferID().empty()) query.Set("transfer_id", UDIDManager::TransferID());
  HttpRequest request = NetworkHelper::GetRequest("/common/unique_device_id", query);
  request.timeout = timeout;
  const auto reply = co_await NetworkHelper::SendForResponse<Json>(std::move(request));
  reply.ThrowIfRefused();
  const Json data = reply.Status == 1 && reply.Data ? *reply.Data : Json();
  const std::string new_device = TextIn(data, "unique_device_id"), new_account = TextIn(data, "auid");
  if (new_device.empty() || new_account.empty()) throw NoResponseException("the server gave no ids");
  SHHelper::SH = data["shms"] == Json(true);
  device = new_device;
  account = new_account;
  if (data["transfer_info"].IsObject()) StoreTransfer(data["transfer_info"]);
  Store::Save();
}

// Empties the store but for what belongs to the device and to the sign-in.
void Wipe(const std::string& new_account, const std::string& cookie) {
  const std::string old_device = device;
  const int64_t first_launch = AppRunHelper::FirstLaunchTime();
  const bool was_signed_in = UDIDManager::SignedIn;
  const int old_platform = UDIDManager::SignInPlatform;
  Store::DeleteAll();
  device = old_device;
  account = new_account;
  CookieHelper::SaveCookie(cookie);
  AppRunHelper::SetFirstLaunchTime(first_launch);
  UDIDManager::SignedIn = was_signed_in;
  UDIDManager::SignInPlatform = old_platform;
  UDIDManager::TutorialShown = 1;
}

const Install kClearOldData([] {
  Store::ClearOldData = [] {
    if (!UDIDManager::UDID().empty()) UDIDManager::ClearAllPlayerPref();
  };
});

}  // namespace

std::string UDIDManager::UDID() { return device; }
std::string UDIDManager::AUID() { return account; }
std::string UDIDManager::TransferID() { return transfer; }

Task<> UDIDManager::TryFetchAsync() {
  for (int failed = 0; !IsReady();) {
    if (failed) co_await Delay(failed);
    try {
      co_await FetchIds(std::max(5 + 3 * failed, 10));
    } catch (const std::exception&) {
      if (++failed == 3) throw;
    }
  }
}

std::optional<Json> UDIDManager::TryConsumeTransferInfo() { return std::exchange(transfer_info, std::nullopt); }

void UDIDManager::UpdateUser(const SwitchAccountInfo& to) {
  Report::UploadLog(false);
  if (to.Auid.empty() && to.TransferID.empty()) return;
  Wipe(to.Auid, to.Auid.empty() ? "" : CookieHelper::GetCookie());
  if (to.Auid.empty()) transfer = to.TransferID;
  Store::Save();
  AppEvents::AccountSwitch();
}

void UDIDManager::ClearAllPlayerPref() {
  Wipe(AUID(), CookieHelper::GetCookie());
  Store::Save();
}

// Written at once: the restart that follows reads the stored values again.
void UDIDManager::CleanAUID() {
  account = "";
  Store::Save();
}

}  // namespace game
