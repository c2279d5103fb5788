#include "roles/own_roles_manager.h"

#include <algorithm>
#include <set>

#include "foundation/app_state.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/utilities.h"
#include "models/reward.h"
#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "platform/data/files.h"
#include "shell/boot.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

const BootStep kOwnRoles(BootPhase::Player, []() -> Task<> {
  OwnRolesManager& roles = OwnRolesManager::Instance();
  co_await roles.InitOwnRoles();
  co_await roles.PostCacheSelectRoleIfNeed();
  roles.TryLoadSelectedPrefabAsync();  // the first screen will show them
});

constexpr const char* kStoredDecors = "OwnRolesManager.OWN_DECORS";
constexpr int kRequests = 6, kRetryStep = 300;  // ms

OwnRole Unlocked(RoleModel role) {
  auto entry = std::make_shared<CustomBfModel>();
  entry->Role = std::move(role);
  entry->Restriction = RestrictionModel{.UnlockStatus = true};
  return entry;
}

OwnRole Find(const std::vector<OwnRole>& roles, const std::string& rid) {
  const auto found = std::ranges::find(roles, rid, [](const OwnRole& entry) { return entry->Role.Rid; });
  return found == roles.end() ? nullptr : *found;
}

std::vector<OwnRole> FirstOfEach(std::vector<OwnRole> roles) {
  std::set<std::string> known;
  std::erase_if(roles, [&](const OwnRole& entry) { return !entry || !known.insert(entry->Role.Rid).second; });
  return roles;
}

template <class T>
T Stored(const char* key) {
  const std::string text = PlayerPrefsSaveManager::GetStringWithoutStore(key);
  T list;
  if (!text.empty()) Guarded([&] { list = ParseJson<T>(text); });
  return list;
}

template <class T>
void Store(const char* key, const T& list) {
  PlayerPrefsSaveManager::SetStringWithoutStore(key, ToJson(list, true));
}

AniTypes UseOf(RoleType type) {
  if (type == RoleType::Bf) return AniTypes::BF;
  return type == RoleType::Gf ? AniTypes::Gf : AniTypes::Death;
}

}  // namespace

struct OwnRolesManager::Kind {
  const char* stored;
  const char *default_rid, *default_title, *default_portrait;
  RoleType type;
  OwnRole OwnRolesManager::* selected;
  const PlayerPrefNormalString& selected_rid;
  std::optional<RoleModel> UserModel::* chosen;
  OwnRolesModel::Roles OwnRolesModel::* owned;
  std::optional<RoleModel> OwnRolesModel::* of_server;
};
// By AniTypes.
const OwnRolesManager::Kind OwnRolesManager::kKinds[] = {
    {"OwnRolesManager.OWN_BFS", DEFAULT_BF_RID, TextKey("initial_role_bf"), "BF_Default", RoleType::Bf,
     &OwnRolesManager::selectedRole, SelectedRoleRid, &UserModel::BF, &OwnRolesModel::bfs, &OwnRolesModel::DefBf},
    {"OwnRolesManager.OWN_GFS", DEFAULT_GF_RID, TextKey("initial_role_gf"), "GF_Default", RoleType::Gf,
     &OwnRolesManager::selectGf, SelectedGfRid, &UserModel::GF, &OwnRolesModel::gfs, &OwnRolesModel::DefGf},
    {"OwnRolesManager.OWN_REVIVES", DEFAULT_REVIVES_RID, TextKey("initial_revive"), "Bf_Death", RoleType::Revive,
     &OwnRolesManager::selectedRevive, SelectedDeathRid, &UserModel::Revive, &OwnRolesModel::revives,
     &OwnRolesModel::DefRevive},
};

OwnRolesManager::OwnRolesManager() {
  for (size_t i = 0; i < owned_.size(); ++i) owned_[i] = FirstOfEach(Stored<std::vector<OwnRole>>(kKinds[i].stored));
  decors_ = Stored<std::vector<DecorInfoModel>>(kStoredDecors);
  Select();
}

void OwnRolesManager::Save() const {
  for (size_t i = 0; i < owned_.size(); ++i) Store(kKinds[i].stored, owned_[i]);
  Store(kStoredDecors, decors_);
}

bool OwnRolesManager::IsDefaultRid(const std::string& rid) {
  return std::ranges::find(BattleBFDefaultRids, rid) != BattleBFDefaultRids.end();
}

// The profile knows best. What it names and the player does not own becomes the default.
void OwnRolesManager::Select() {
  const UserModel* user = UserProfileManager::Instance().User();
  for (size_t i = 0; i < owned_.size(); ++i) {
    const Kind& kind = kKinds[i];
    OwnRole& selected = this->*kind.selected;
    const RoleModel* chosen = user && user->*kind.chosen ? &*(user->*kind.chosen) : nullptr;
    if (chosen && !chosen->Rid.empty()) selected = Find(owned_[i], chosen->Rid);
    if (!selected || selected->Role.Rid == kind.default_rid) selected = DefaultModel(AniTypes(i));
    kind.selected_rid = selected->Role.Rid;
  }
  KeepEXLevel();
}

void OwnRolesManager::KeepEXLevel() const {
  const auto shown = selectedRole->ConstructPreviewingBF();
  SelectedEXLevel = shown ? shown->EXLevel.value_or(-1) : -1;
}

const OwnRole& OwnRolesManager::Selected(AniTypes type) const { return this->*kKinds[size_t(type)].selected; }

Task<> OwnRolesManager::Choose(AniTypes type, OwnRole role) {
  const Kind& kind = kKinds[size_t(type)];
  this->*kind.selected = role;
  kind.selected_rid = role->Role.Rid;
  KeepEXLevel();
  return told_ = Tell(type, std::move(role), told_);
}

// One after another: the server keeps what it hears last.
Task<> OwnRolesManager::Tell(AniTypes type, OwnRole role, Task<> before) {
  if (!before.Ended()) co_await Until([=] { return before.Ended(); });
  UserProfileManager& profile = UserProfileManager::Instance();
  if (type == AniTypes::BF) co_await profile.UpdateBFAsync(*role);
  if (type == AniTypes::Gf) co_await profile.UpdateGFAsync(role->Role);
  if (type == AniTypes::Death) co_await profile.UpdateReviveAsync(role->Role);
}

// --- what the player owns ---

OwnRole OwnRolesManager::DefaultModel(AniTypes type) const {
  const auto& sent = default_[size_t(type)];
  if (sent && !sent->Rid.empty()) return Unlocked(*sent);
  const Kind& kind = kKinds[size_t(type)];
  const bool plain = type == AniTypes::BF && AppConfigManager::Plain();
  const std::string portrait = plain ? "BF_selfmade" : kind.default_portrait;
  return Unlocked({.Rid = kind.default_rid,
                   .Title = plain ? "Default" : I18N::Text(kind.default_title),
                   .type = int(kind.type),
                   .Icon = {.Urls = {ContentDirectory() + "/characters/" + portrait + ".png"}}});
}

std::vector<OwnRole> OwnRolesManager::GetAniListByType(AniTypes type) const {
  std::vector<OwnRole> roles = owned_[size_t(type)];
  if (type == AniTypes::BF) {
    using State = ArrangeStateInfoModel::ArrangeStateType;
    const auto is = [](State state) {
      return [=](const OwnRole& entry) { return entry->ArrangeInfo && entry->ArrangeInfo->State == state; };
    };
    const auto rarity = [](const OwnRole& entry) { return entry->Role.RarityV2(); };
    const auto won = [](const OwnRole& entry) { return entry->Restriction ? entry->Restriction->UnlockTs : 0; };
    const int order = OwnRolesHelper::RarityOrder;
    if (order != 3) std::erase_if(roles, is(State::Hidden));
    if (order == 1) std::ranges::stable_sort(roles, std::greater(), rarity);
    if (order == 2) std::ranges::stable_sort(roles, std::greater(), won);
    const auto rest = std::ranges::stable_partition(roles, is(State::Pinned)).begin();
    if (order != 1 && order != 2)
      std::stable_sort(roles.begin(), rest,
                       [](const auto& a, const auto& b) { return a->ArrangeInfo->Ts < b->ArrangeInfo->Ts; });
  }
  roles.insert(roles.begin(), DefaultModel(type));
  return roles;
}

std::vector<DecorInfoModel> OwnRolesManager::GetOwnDecors(DecorLocation location) const {
  std::vector<DecorInfoModel> decors = decors_;
  if (OwnRolesHelper::SortUseDecor == 1) std::ranges::reverse(decors);
  std::ranges::stable_partition(decors, [&](const auto& entry) { return entry.Decor.HasLocation(location); });
  decors.insert(
      decors.begin(),
      {.Decor = {.Did = NO_ORNAMENTS, .Title = I18N::Text("vs_room_decor_no_select"), .Depth = DecorDepth(-1)},
       .Restriction = RestrictionModel{.UnlockStatus = true}});
  return decors;
}

RoleModel OwnRolesManager::DisplayBfModel() {
  return {.Rid = DESPLAY_BF,
          .RoleLocationDecorInfoDict = {{{DecorLocation::CenterTop, {.anchor = {0, 2.6f}}},
                                         {DecorLocation::LeftBottom, {.anchor = {-0.9f, 0}}},
                                         {DecorLocation::RightBottom, {.anchor = {0.75f, 0}}}}}};
}

OwnRole OwnRolesManager::GetCustomBFModel(const std::string& rid) const {
  return Find(owned_[size_t(AniTypes::BF)], rid);
}

// What the server answers changes nothing: the next list shows what it keeps.
Task<> OwnRolesManager::Arrange(std::string rid, ArrangeStateInfoModel::ArrangeStateType state) {
  const OwnRole owned = GetCustomBFModel(rid);
  if (!owned || !owned->ArrangeInfo) co_return;
  owned->ArrangeInfo = {state, AppState::ServerTime()};
  const Json body = Json::Object{{"action", 1}, {"state", int(state)}, {"ids", Json::Array{rid}}};
  co_await NetworkHelper::SimplePostRequestAsync<Json>("/korvandel/role/action", {}, body);
}

std::pair<int, int> OwnRolesManager::GetOwnedAndMaxCount(const RoleCollectionDescriptorModel& collection) const {
  if (collection.rids.empty() || owned_[size_t(AniTypes::BF)].empty()) return {-1, -1};
  const auto owned =
      std::ranges::count_if(collection.rids, [&](const auto& rid) { return GetCustomBFModel(rid) != nullptr; });
  return {int(owned), int(collection.rids.size())};
}

EXUnlockType OwnRolesManager::GetUnlockType(const RoleModel& role) const {
  const OwnRole owned = role.IsEX() ? GetCustomBFModel(role.Rid) : nullptr;
  if (!owned || !owned->Restriction || !owned->Restriction->UnlockedEXLevel) return EXUnlockType::None;
  return *owned->Restriction->UnlockedEXLevel < role.MaxEXLevelForFullModel() ? EXUnlockType::Upgrade
                                                                              : EXUnlockType::Max;
}

RoleModel OwnRolesManager::AtNextLevel(const RoleModel& role) const {
  if (GetUnlockType(role) == EXUnlockType::None) return role;
  const int level = *GetCustomBFModel(role.Rid)->Restriction->UnlockedEXLevel + 1;
  return role.TryConstructRoleModelForEXLevel(std::min(level, role.MaxEXLevelForFullModel())).value_or(role);
}

std::optional<RoleModel> OwnRolesManager::ConstructRewardedRoleForDisplay(const RewardModel& reward) const {
  if (reward.Type != RewardType::Role || !reward.Role) return std::nullopt;
  const auto won =
      reward.UnlockedEXLevel ? reward.Role->TryConstructRoleModelForEXLevel(*reward.UnlockedEXLevel) : std::nullopt;
  return won ? won : AtNextLevel(*reward.Role);
}

// --- what the player wins ---

void OwnRolesManager::AddRole(const RoleModel& role) { AddRewardRole({.Role = role}); }

void OwnRolesManager::AddRewardRole(const RewardModel& reward) {
  if (!reward.Role) return;
  const RoleModel& role = *reward.Role;
  const RoleType type = role.GetRoleType();
  HintTagHelper::AddNewRole(type, role.Rid);
  if (type != RoleType::Unknown && !role.Rid.empty()) {
    const OwnRole won = Unlocked(role);
    won->Restriction->UnlockTs = BaseUtilities::GetTimeStamp();
    if (reward.UnlockedEXLevel && reward.BFPreview) {
      won->Restriction->UnlockedEXLevel = reward.UnlockedEXLevel;
      won->PreviewState = reward.BFPreview;
    }
    won->Challenge = reward.BFChallenge;
    won->ArrangeInfo = ArrangeStateInfoModel{.Ts = -1};

    std::vector<OwnRole>& roles = owned_[size_t(UseOf(type))];
    const OwnRole known = Find(roles, role.Rid);
    if (known && !won->Challenge) won->Challenge = known->Challenge;  // a new look doesn't end it
    if (known && known->ArrangeInfo) won->ArrangeInfo = known->ArrangeInfo;
    if (!known) roles.push_back(won);
    else if (role.IsEX()) *known = *won;
    Save();
  }
  NotificationCenter::RoleAdded(int(type));
  Changed();
}

void OwnRolesManager::AddRewardDecor(const RewardModel& reward) {
  if (!reward.Decor || reward.Decor->BelongingType != DecorBelongingType::BF) return;
  const DecorModel& decor = *reward.Decor;
  HintTagHelper::CurrentModel.newDids.Add(decor.Did);
  const bool known = std::ranges::any_of(decors_, [&](const auto& entry) { return entry.Decor.Did == decor.Did; });
  if (decor.Did.empty() || known) return;
  decors_.push_back({.Decor = decor, .Restriction = RestrictionModel{.UnlockStatus = true}});
  Save();
}

// --- the server ---

// Asked again a few times. The game goes on with what the device knows.
Task<> OwnRolesManager::InitOwnRoles() {
  Select();
  for (int failures = 0;;) {
    try {
      co_return co_await RefreshOwnRolesFromServer();
    } catch (const std::exception&) {
      if (++failures == kRequests) co_return;
    }
    co_await Delay(failures * kRetryStep);
  }
}

Task<> OwnRolesManager::RefreshOwnRolesFromServer() {
  const HttpResult reply = co_await NetworkHelper::Send(NetworkHelper::GetRequest("/korvandel/role/own"));
  auto sent = co_await NetworkHelper::DataInResponseAsync<OwnRolesModel>(reply.body);
  if (!sent) co_return;
  for (size_t i = 0; i < owned_.size(); ++i) {
    if (auto& roles = *sent.*kKinds[i].owned) owned_[i] = FirstOfEach(std::move(*roles));
    default_[i] = *sent.*kKinds[i].of_server;
  }
  if (sent->decors) decors_ = std::move(*sent->decors);
  BfPreview = {sent->BfSinglePlayer, nullptr};
  GfPreview = {sent->GfSinglePlayer, nullptr};
  Save();
  PlayerPrefsSaveManager::Save();
  Select();
  Changed();
}

Task<> OwnRolesManager::PostCacheSelectRoleIfNeed(std::stop_token stop) {
  UserProfileManager& profile = UserProfileManager::Instance();
  const UserModel* user = profile.User();
  const bool bf = !user || !user->BF, gf = !user || !user->GF, revive = !user || !user->Revive;
  if (!bf && !gf && !revive) co_return;
  co_await profile.UpdateCacheRolesAsync(bf ? std::optional(*selectedRole) : std::nullopt,
                                         gf ? std::optional(selectGf->Role) : std::nullopt,
                                         revive ? std::optional(selectedRevive->Role) : std::nullopt, stop);
  co_await profile.FetchUserProfileAsync(stop);
}

Task<CustomBfModel> OwnRolesManager::GetBFInfoAsync(std::string rid, std::stop_token stop) {
  co_return (co_await NetworkHelper::SimpleGetRequestAsync<CustomBfModel>("/korvandel/role/info", {{"rid", rid}}, stop))
      .OrThrow();
}

bool OwnRolesManager::FillBFInfo(const CustomBfModel& info) {
  const OwnRole owned = GetCustomBFModel(info.Role.Rid);
  if (!owned) return false;
  owned->Restriction = info.Restriction;
  owned->PreviewState = info.PreviewState;
  return true;
}

Task<bool> OwnRolesManager::UpdateBFPreviewStateAsync(std::string rid, int ex_level, BFEditType place,
                                                      std::stop_token stop) {
  const Json body = Json::Object{
      {"client_id", NetworkHelper::GetNewClientID()}, {"rid", rid}, {"ex_level", ex_level}, {"type", int(place)}};
  (co_await NetworkHelper::SimplePostRequestAsync<Json>("/korvandel/role/preview", {}, body, stop)).ThrowIfRefused();
  const OwnRole owned = GetCustomBFModel(rid);
  if (!owned) co_return false;
  if (!owned->PreviewState) owned->PreviewState.emplace();
  (place == BFEditType::BFPanel ? owned->PreviewState->BFExLevel : owned->PreviewState->BattleBFExLevel) = ex_level;
  co_return true;
}

// --- who stands on a stage ---

namespace {
bool Allows(const std::optional<StageModel>& stage, StageMetaModel::AssertFlag own) {
  return stage && stage->MetaModel.assetFlag & own;
}
}  // namespace

std::string OwnRolesHelper::GetTrackActualBF(const std::optional<StageModel>& stage) {
  return Allows(stage, StageMetaModel::SupportCustomBF) ? OwnRolesManager::SelectedRoleRid.Get()
                                                        : OwnRolesManager::DEFAULT_BF_RID;
}
std::string OwnRolesHelper::GetTrackActualGF(const std::optional<StageModel>& stage) {
  return Allows(stage, StageMetaModel::SupportCustomGF) ? OwnRolesManager::SelectedGfRid.Get()
                                                        : OwnRolesManager::DEFAULT_GF_RID;
}

}  // namespace game
