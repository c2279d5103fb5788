#include "playroom/gamepad_manager.h"

#include <algorithm>

#include "foundation/app_state.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/boot.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr int kGamePadSelection = 3;  // "type" of the request

TagList& NewBundles() { return HintTagHelper::CurrentModel.newGamePadBundleTids; }

struct GamePadListRespModel {
  std::vector<GamePadBundleModel> Bundles;
  void Json(JsonFields& f) { f("bundles", Bundles); }
};
Task<std::optional<GamePadListRespModel>> FetchList() {
  return ExceptionHelper::FilterHTTPServerException(
      NetworkHelper::SimpleGetRequestAsync<GamePadListRespModel>("/korvandel/gamepad/list"));
}

Task<bool> PostSelection(std::string arrow, std::string click_effect) {
  const auto reply = co_await NetworkHelper::SimplePostRequestAsync<Json>(
      "/korvandel/gamepad/config", {},
      Json::Object{{"type", kGamePadSelection}, {"arr_id", arrow}, {"ceff_id", click_effect}});
  reply.ThrowIfRefused();
  co_return true;
}

const BootStep kFetchList(BootPhase::Player, [] { return GamePadAppearanceManager::Instance().GetInfoBlockedAsync(); });

}  // namespace

// --- one skin ---

GamePadBundleViewModel::GamePadBundleViewModel(GamePadBundleModel bundle)
    : model(std::move(bundle)), HasRedDot(NewBundles().Has(TID())) {}

void GamePadBundleViewModel::ClearRedDot() {
  NewBundles().Remove(TID());
  HasRedDot = false;
}

bool GamePadBundleViewModel::IsUnlocked() const {
  return model.Type == GamePadBundleType::Default || !model.Task || model.Task->Status == TaskRewardStatus::Received;
}

bool GamePadBundleViewModel::CanGo() const {
  const int64_t end = model.Task ? model.Task->ProgressionExpiration.value_or(INT64_MAX) : INT64_MAX;
  return !IsUnlocked() && !model.OpenURL.empty() && AppState::ServerTime() < end;
}

std::string GamePadBundleViewModel::Description() const {
  if (model.Type == GamePadBundleType::Default) return I18N::Text("gamepad_desc_default");
  return model.Task ? model.Task->Desc : "";
}

const RewardModel* GamePadBundleViewModel::Reward() const {
  const RewardModel* reward = model.Task ? model.Task->GetReward() : nullptr;
  return reward && reward->Type == RewardType::GamePadBundle ? reward : nullptr;
}
ArrowModel GamePadBundleViewModel::Arrow() const {
  return Reward() ? Reward()->Arrow.value_or(ArrowModel()) : ArrowModel();
}
ClickEffectModel GamePadBundleViewModel::ClickEffect() const {
  return Reward() ? Reward()->ClickEffect.value_or(ClickEffectModel()) : ClickEffectModel();
}

// --- the list ---

GamePadAppearanceInfos::GamePadAppearanceInfos(std::vector<GamePadBundleModel> bundles) {
  for (GamePadBundleModel& bundle : bundles)
    Bundles.push_back(std::make_shared<GamePadBundleViewModel>(std::move(bundle)));
}

GamePadAppearanceInfos::Bundle GamePadAppearanceInfos::Find(const std::string& tid) const {
  const auto found = std::ranges::find_if(Bundles, [&](const Bundle& bundle) { return bundle->TID() == tid; });
  return tid.empty() || found == Bundles.end() ? nullptr : *found;
}

void GamePadAppearanceInfos::UpdateSelectedByUserModel(const UserModel* user) {
  const std::string wanted = (user && user->Arrow ? *user->Arrow : ArrowModel()).ArrowID;
  const auto first = [&](auto matches) {
    const auto found = std::ranges::find_if(Bundles, matches);
    return found == Bundles.end() ? nullptr : *found;
  };
  Bundle selected = first([&](const Bundle& bundle) { return bundle->Arrow().ArrowID == wanted; });
  if (!selected)
    selected = first([](const Bundle& bundle) { return bundle->model.Type == GamePadBundleType::Default; });
  SelectedBundle = selected;
}

Task<bool> GamePadAppearanceInfos::PostUpdateSelected(std::shared_ptr<GamePadAppearanceInfos> infos, Bundle selected,
                                                      std::function<Scope()> mask) {
  const ArrowModel arrow = selected->Arrow();
  const ClickEffectModel click_effect = selected->ClickEffect();
  const auto posted = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
      [=] { return PostSelection(arrow.ArrowID, click_effect.ClickEffectID); }, mask);
  if (!posted) co_return false;
  if (UserModel* user = UserProfileManager::Instance().User()) {
    user->Arrow = arrow;
    user->ClickEffect = click_effect;
  }
  infos->SelectedBundle = selected;
  selected->ClearRedDot();
  co_return true;
}

void GamePadAppearanceInfos::EnqueueTIDUnlocked(const std::string& tid) {
  const Bundle bundle = Find(tid);
  if (!bundle) return;
  if (UserProfileManager::Instance().MatchUserTs()) pendingUnlocks.push_back(bundle);
  bundle->HasRedDot = true;
}

GamePadAppearanceInfos::Bundle GamePadAppearanceInfos::TryPopGamePadBundle() {
  if (pendingUnlocks.empty()) return nullptr;
  const Bundle next = pendingUnlocks.front();
  pendingUnlocks.pop_front();
  return next;
}

// --- the manager ---

GamePadAppearanceManager::GamePadAppearanceManager() {
  UserProfileManager::Instance().ProfileFetched.Subscribe(this, [this] {
    if (infos) infos->UpdateSelectedByUserModel(UserProfileManager::Instance().User());
  });
}

std::shared_ptr<GamePadAppearanceInfos> GamePadAppearanceManager::Take(std::vector<GamePadBundleModel> bundles) {
  infos = std::make_shared<GamePadAppearanceInfos>(std::move(bundles));
  infos->UpdateSelectedByUserModel(UserProfileManager::Instance().User());
  for (const auto& bundle : infos->Bundles)
    bundle->HasRedDot.Subscribe(this, [this](bool) { HasRedDot = NewBundles().Any(); });
  return infos;
}

Task<std::shared_ptr<GamePadAppearanceInfos>> GamePadAppearanceManager::GetInfoAsync() {
  infos.reset();
  auto list = ExceptionHelper::NullIfFail(
      co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([] { return FetchList(); }));
  co_return list ? Take(std::move(list->Bundles)) : nullptr;
}

Task<> GamePadAppearanceManager::GetInfoBlockedAsync() {
  infos.reset();
  auto list = co_await FetchList();
  if (!list) throw NoResponseException();
  Take(std::move(list->Bundles));
}

void GamePadAppearanceManager::BundleUnlocked(const std::string& tid) {
  if (tid.empty()) return;
  NewBundles().Add(tid);
  if (infos) infos->EnqueueTIDUnlocked(tid);
}

}  // namespace game
