#include "shell/user_info_manager.h"

#include "models/replies.h"
#include "net/network_helper.h"
#include "shell/boot.h"

namespace game {
namespace {
const BootStep kWealth(BootPhase::Known, [] { return UserInfoManager::Instance().FetchAsync(); });
}

Task<> UserInfoManager::FetchAsync(int timeout) {
  HttpRequest request = NetworkHelper::GetRequest(URLHelper::USER_WEALTH);
  request.timeout = timeout;
  const auto wealth = (co_await NetworkHelper::SendForResponse<UserWealthModel>(std::move(request))).OrThrow();
  diamond = wealth.Diamond;
  bfTicket = wealth.BfTicket;
  challengePrize = wealth.ChallengePrize;
}

void UserInfoManager::LoadFetchAsync() { FetchAsync(); }

}  // namespace game
