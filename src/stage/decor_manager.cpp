#include "stage/decor_manager.h"

#include <algorithm>

#include "content/downloads.h"
#include "net/network_helper.h"
#include "roles/own_roles_manager.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr auto kRoomConfig = "/korvandel/battle/room/config";
constexpr size_t kKeptFiles = 60;
constexpr DecorLocation kPlaces[] = {DecorLocation::CenterTop, DecorLocation::LeftBottom, DecorLocation::RightBottom};
constexpr BFTeamMemberType kMembers[] = {BFTeamMemberType::BF1, BFTeamMemberType::BF2, BFTeamMemberType::BF3};

using Choices = DecorManager::Choices;

void CopyPlaces(const Choices& from, Choices& to) {
  for (const DecorLocation place : kPlaces) {
    const auto found = from.find(place);
    to[place] = found == from.end() ? std::nullopt : found->second;
  }
}

Choices AroundRole(const std::optional<RoleModel>& role) {
  Choices choices;
  if (role && role->RoleLocationDecorInfoDict)
    for (const auto& [place, info] : *role->RoleLocationDecorInfoDict) choices[place] = info.RoleDecor;
  return choices;
}

void Choose(Choices& choices, DecorLocation location, const DecorModel* decor, const RoleModel* role) {
  if (!decor && !role) {
    choices.erase(location);
    return;
  }
  RoleDecorModel choice;
  if (decor && decor->Did != OwnRolesManager::NO_ORNAMENTS) choice.Type = RoleDecorType::Decor, choice.Decor = *decor;
  if (!decor && role->Rid != OwnRolesManager::DEFAULT_GF_RID)
    choice.Type = RoleDecorType::GF, choice.Role = std::make_shared<RoleModel>(*role);
  choices[location] = std::move(choice);
}

// What stands there, or the choice of nothing.
RoleDecorModel At(const Choices& choices, DecorLocation location) {
  const auto found = choices.find(location);
  return found == choices.end() ? RoleDecorModel() : found->second.value_or(RoleDecorModel());
}

std::string IdOf(const std::optional<RoleDecorModel>& choice) {
  if (!choice) return "";
  if (choice->Decor && !choice->Decor->Did.empty()) return choice->Decor->Did;
  return choice->Role ? choice->Role->Rid : "";
}

DecorLocation Find(const Choices& choices, const std::string& id) {
  if (!id.empty() && id != OwnRolesManager::NO_ORNAMENTS)
    for (const auto& [location, choice] : choices)
      if (IdOf(choice) == id) return location;
  return DecorLocation::None;
}

const bool kWornKnown = [] {
  UserProfileManager::Worn = [](int member) {
    DecorManager& decors = DecorManager::Instance();
    return DecorManager::Chosen(member == UserProfileManager::kRole ? decors.common.saved
                                                                    : decors.team[BFTeamMemberType(member)].saved);
  };
  return true;
}();

}  // namespace

DecorManager::DecorManager() {
  RefreshProfileModel();
  UserProfileManager::Instance().ProfileFetched.Subscribe(this, [this] { RefreshProfileModel(); });
}

void DecorManager::RefreshProfileModel() {
  const UserModel* user = UserProfileManager::Instance().User();
  const Choices bf = AroundRole(user ? user->BF : std::nullopt);
  CopyPlaces(bf, common.saved);
  CopyPlaces(bf, common.preview);
  for (const BFTeamMemberType member : kMembers) {
    Dicts& own = team[member];
    if (!user || size_t(member) >= user->BattleBFs.size()) {
      own.saved.clear();
      continue;
    }
    const Choices role = AroundRole(user->BattleBFs[size_t(member)]);
    CopyPlaces(role, own.saved);
    CopyPlaces(role, own.preview);
  }
}

RoleModel::Decorations DecorManager::Chosen(const Choices& choices) {
  RoleModel::Decorations chosen;
  for (const auto& [location, choice] : choices)
    if (choice) chosen[location] = *choice;
  return chosen;
}

void DecorManager::ReSetTeamPreviewDict() {
  for (const BFTeamMemberType member : kMembers) CopyPlaces(team[member].saved, team[member].preview);
}

void DecorManager::SetDecorForCommonBF(DecorLocation location, const DecorModel* decor, const RoleModel* role,
                                       bool for_preview) {
  Choose(common.preview, location, decor, role);
  if (!for_preview) Choose(common.saved, location, decor, role);
}

void DecorManager::SetDecorForBattleBF(BFTeamMemberType member, DecorLocation location, const DecorModel* decor,
                                       const RoleModel* role, bool for_preview) {
  Choose(team[member].preview, location, decor, role);
  RefreshBattleBFsDecorStatus(member, true);
  if (for_preview) return;
  Choose(team[member].saved, location, decor, role);
  RefreshBattleBFsDecorStatus(member, false);
}

void DecorManager::RefreshBattleBFsDecorStatus(BFTeamMemberType member, bool for_preview) {
  const auto own = team.find(member);
  if (own == team.end()) return;
  const std::optional<RoleModel> role = TeamRole(member, for_preview);
  for (auto& [location, choice] : for_preview ? own->second.preview : own->second.saved) {
    if (!role || !role->RoleLocationDecorInfoDict) {
      choice.reset();
      continue;
    }
    const auto place = role->RoleLocationDecorInfoDict->find(location);
    const bool accepted =
        place != role->RoleLocationDecorInfoDict->end() && choice && place->second.IsSupportDecor(choice->Type);
    if (!accepted) choice.reset();
  }
}

void DecorManager::RemoveNormalSpecifyDecor(DecorLocation location) {
  if (common.preview.contains(location)) common.preview[location] = At(common.saved, location);
}

void DecorManager::RemoveTeamSpecifyDecor(BFTeamMemberType member, DecorLocation location) {
  const auto own = team.find(member);
  if (own != team.end() && own->second.preview.contains(location))
    own->second.preview[location] = At(own->second.saved, location);
}

void DecorManager::RemoveDecorIfContainsForBattleBfs(const std::string& id, RoleDecorType type) {
  for (auto& [member, own] : team)
    for (auto& [location, choice] : own.saved) {
      if (!choice || choice->Type != type || IdOf(choice) != id) continue;
      choice = RoleDecorModel();
      return ReSetTeamPreviewDict();
    }
}

bool DecorManager::UseDefault(DecorLocation location, DecorPanelType panel, BFTeamMemberType member) const {
  const auto own = team.find(member);
  if (panel != DecorPanelType::NormalDecor && own == team.end()) return false;
  const Choices& choices = panel == DecorPanelType::NormalDecor ? common.saved : own->second.saved;
  const auto found = choices.find(location);
  if (found == choices.end()) return false;
  if (!found->second) return true;
  return panel == DecorPanelType::TeamPartner ? !found->second->Role : !found->second->Decor;
}

DecorLocation DecorManager::DecorUseStatusDuringCommonBFEditing(const std::string& did) const {
  const DecorLocation found = Find(common.saved, did);
  return At(common.saved, found).Decor ? found : DecorLocation::None;
}

DecorLocation DecorManager::DecorUseLocationDuringNormalEditing(const std::string& id) const {
  return Find(common.preview, id);
}

std::pair<BFTeamMemberType, DecorLocation> DecorManager::DecorUseLocationDuringBattleBFsEditing(
    const std::string& id, bool for_preview) const {
  for (const auto& [member, own] : team)
    if (const DecorLocation found = Find(for_preview ? own.preview : own.saved, id); found != DecorLocation::None)
      return {member, found};
  return {BFTeamMemberType::Unknown, DecorLocation::None};
}

// --- templates ---

Task<TemplatePtr> DecorManager::LoadPrefabAsync(DecorModel decor, std::stop_token stop) {
  if (decor.Did == OwnRolesManager::NO_ORNAMENTS) co_return nullptr;
  if (const auto known = loaded_.CheckCacheIfHas(decor.Did)) co_return *known;
  const Bundle bundle =
      co_await AssetUtils::LoadBundleAsync(decor.AnimationAsset, AssetPathCenter::DecorDirectory, std::move(stop));
  const TemplatePtr prefab = Template::Take(bundle, "Decor");
  if (prefab) loaded_.Add(decor.Did, prefab);
  co_return prefab;
}

Task<VSRoomDecorAssetsModel> DecorManager::LoadRoomPrefabsAsync(std::vector<DecorModel> decors, std::stop_token stop) {
  std::vector<Task<TemplatePtr>> loads;
  for (const DecorModel& decor : decors) loads.push_back(LoadPrefabAsync(decor, stop));
  const std::vector<TemplatePtr> loaded = co_await All(std::move(loads));
  VSRoomDecorAssetsModel room;
  for (size_t i = 0; i < decors.size(); ++i) {
    if (decors[i].Depth == DecorDepth::Background) room.backgroundObj = loaded[i];
    if (decors[i].Depth == DecorDepth::Foreground) room.foregroundObj = loaded[i];
    if (decors[i].Depth == DecorDepth::ForegroundEffect) room.foregroundEffectObj = loaded[i];
  }
  co_return room;
}

void DecorManager::CleanAssetIfNeed(int free_megabytes, int wanted_megabytes) {
  if (free_megabytes >= wanted_megabytes) return;
  std::vector<std::pair<int64_t, std::string>> files;
  for (const std::string& path : ListFiles(AssetPathCenter::DecorDirectory, false))
    files.emplace_back(LastAccess(path), path);
  std::ranges::sort(files);
  for (size_t i = 0; i + kKeptFiles < files.size(); ++i) DeleteFile(files[i].second);
}

// --- private rooms ---

Task<std::vector<Goods<DecorModel>>> DecorManager::GetRoomConfigAsync(std::string room_id, std::stop_token stop) {
  struct Reply {
    std::vector<Goods<DecorModel>> decors;
    void Json(JsonFields& f) { f("decors", decors); }
  };
  if (room_id.empty()) throw UnexpectedException("roomID error");
  const auto reply = co_await NetworkHelper::SimpleGetRequestAsync<Reply>(kRoomConfig,
                                                                          {{"room_id", room_id}}, std::move(stop));
  reply.ThrowIfRefused();
  co_return reply.Data ? reply.Data->decors : std::vector<Goods<DecorModel>>();
}

Task<> DecorManager::PostRoomConfigAsync(std::string room_id, std::vector<DecorModel> decors, std::stop_token stop) {
  Json dids = Json::Array{};
  for (const DecorModel& decor : decors) dids.Add(decor.Did);
  const Json body =
      Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {"type", 0}, {"dids", dids}, {"room_id", room_id}};
  co_await NetworkHelper::SimplePostGetResultRequestAsync(kRoomConfig, {}, body, std::move(stop));
}

}  // namespace game
