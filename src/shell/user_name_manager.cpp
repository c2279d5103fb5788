#include "shell/user_name_manager.h"

#include "content/name_box_helper.h"
#include "foundation/notifications.h"
#include "net/network_helper.h"
#include "shell/boot.h"
#include "shell/purse.h"
#include "shell/user_info_manager.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

struct BoxModelList {
  std::vector<BoxModel> boxModels;
  void Json(JsonFields& f) { f("items", boxModels); }
};

const RewardKind kBorder(
    RewardType::Border,
    [](const RewardModel& reward) {
      return ItemLook{.name = reward.Box->boxTitle, .cover = reward.Box->boxImage, .drawing = "DrawnBorder"};
    },
    [](const RewardModel&) { UserNameManager::Instance().LoadProfileModelFromServer(true); });

// Also the way through the adventure may be longer.
const Scope kAnew = Purse::Doubt.On(0, [] { UserNameManager::Instance().LoadProfileModelFromServer(true); });

const BootStep kName(BootPhase::Player, [] { return UserNameManager::Instance().LoadProfileModelFromServer(false); });

bool IsConnectionError(const std::exception& error) {
  const auto* failed = dynamic_cast<const HttpError*>(&error);
  return failed && failed->result.error == HttpResult::Error::Connection;
}

// Up to four attempts, with growing breaks.
Task<bool> Persistently(std::function<Task<bool>()> attempt, bool ignore_exception) {
  for (int failed = 0;;) {
    try {
      co_return co_await attempt();
    } catch (const std::exception& error) {
      if (!ignore_exception && (IsConnectionError(error) || failed == 3)) throw;
      if (failed == 3) co_return false;
    }
    co_await Delay(100 * ++failed);
  }
}

}  // namespace

const BoxModel UserNameManager::DEFAULT_BOX{.boxId = "__DEFAULT_BOX__", .nameColor = "#FFFFFF"};

Task<> UserNameManager::LoadProfileModelFromServer(bool needRefresh) {
  const bool ready = co_await GetProfileModel(needRefresh);
  if (co_await GetBoxModelList() && ready) LoadSelectedBorder();
}

Task<bool> UserNameManager::GetProfileModel(bool needRefresh, bool ignoreException) {
  return Persistently([this, needRefresh] { return TakeProfile(needRefresh); }, ignoreException);
}
Task<bool> UserNameManager::GetBoxModelList(bool ignoreException) {
  return Persistently([this] { return TakeBoxes(); }, ignoreException);
}

Task<bool> UserNameManager::TakeProfile(bool refresh) {
  if (refresh) co_await UserProfileManager::Instance().FetchUserProfileAsync();
  const auto& profile = UserProfileManager::Instance().Profile;
  ChangeNamePrice = profile ? profile->changeNamePrice.value_or(0) : 0;
  if (profile) UserInfoManager::GamePlayCount = profile->PlayCount;
  if (!profile || !profile->user || !profile->advProgress) co_return false;
  userName = profile->user->ScreenName;
  userBoxModel = profile->user->NameBox.value_or(DEFAULT_BOX);
  co_return true;
}

Task<bool> UserNameManager::TakeBoxes() {
  const HttpResult reply = co_await NetworkHelper::Send(NetworkHelper::GetRequest("/korvandel/user/box/list"));
  auto list = co_await NetworkHelper::DataInResponseAsync<BoxModelList>(reply.body);
  canBox = list && !list->boxModels.empty();
  if (canBox) boxModels = std::move(list->boxModels);
  co_return canBox;
}

Task<> UserNameManager::LoadSelectedBorder() {
  std::optional<BoxModel> box = userBoxModel;
  if (!box) co_return;
  box->BorderSprite = co_await NameBoxHelper::LoadBorderTexture(*box);
  if (box->BorderSprite && userBoxModel->value_or(DEFAULT_BOX).boxId == box->boxId) userBoxModel = box;
}

void UserNameManager::NeedMoreDiamonds() { NotificationCenter::NeedMoreDiamonds(); }

}  // namespace game
