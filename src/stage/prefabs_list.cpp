#include "stage/prefabs_list.h"

#include "roles/own_roles_manager.h"
#include "songs/play_room_center.h"

namespace game {
namespace {

// One that the bundle of the playing stage brings, or none.
TemplatePtr StageTemplate(const std::string& name) {
  const auto bundle = PlayRoomCenter::Instance().Asset<Bundle>();
  TemplatePtr found;
  if (bundle) Guarded([&] { found = Template::Take(*bundle, name); });  // a faulty one counts as missing
  return found;
}

TemplatePtr At(const std::vector<TemplatePtr>& list, size_t index) {
  return index < list.size() ? list[index] : nullptr;  // a negative index is far behind the end
}

// By its name; else the first of the others that there is.
TemplatePtr Resolve(const std::string& name, const TemplatePtr& preview, const char* fallback) {
  if (name == "NoAnimation") return nullptr;
  TemplatePtr found = StageTemplate(name);
  if (!found) found = preview;
  if (!found) found = Template::Find(name);
  return found ? found : Template::Find(fallback);
}

}  // namespace

void PrefabsList::SavePrefab(const std::string& name, RoleType type) {
  const OwnRolesManager& own = OwnRolesManager::Instance();
  switch (type) {
    case RoleType::Lead:
      return BfPrefabsList.push_back(Resolve(name, own.BfPreview.Prefab, "BF_selfmade"));
    case RoleType::Partner:
      return GfPrefabsList.push_back(Resolve(name, own.GfPreview.Prefab, "GF_selfmade"));
    case RoleType::Boss:
      return BossPrefabsList.push_back(Resolve(name, nullptr, "BOSS_selfmade"));
    case RoleType::BackGround:
      return BgPrefabsList.push_back(Resolve(name, nullptr, ""));
  }
}

void PrefabsList::SaveOthers(const std::vector<std::string>& names, const std::vector<int>& groups) {
  size_t next = 0;
  for (const int count : groups) {
    auto& group = OtherPrefabsList.emplace_back();
    for (int i = 0; i < count && next < names.size(); ++i)
      if (const TemplatePtr found = StageTemplate(names[next++])) group.push_back(found);
  }
}

namespace {
const std::vector<TemplatePtr>& Forms(const VSRoleAsset& of, int type) {
  return type == PrefabsList::Corrupt ? of.BFCorruptPrefabs
         : type == PrefabsList::Giant ? of.BFGiantPrefabs
                                      : of.BFDefendPrefabs;
}
}  // namespace

TemplatePtr PrefabsList::GetGameObjectByType(PlayType side, size_t index, int wanted) const {
  if (side != PlayType::Bf && side != PlayType::Boss) return nullptr;
  const bool is_bf = side == PlayType::Bf;
  for (const int type : {Corrupt, Giant, Defend})
    if (wanted & type)
      if (const TemplatePtr found = At(Forms(is_bf ? BfSide : BossSide, type), index)) return found;
  return At(is_bf ? BfPrefabsList : BossPrefabsList, index);
}

bool PrefabsList::HasSpecialRole(bool is_bf, size_t index, SpecialType type) const {
  return type != None && At(Forms(is_bf ? BfSide : BossSide, type), index);
}

// --- several players ---

FightPrefabsList::FightPrefabsList(const Players& players) : players_(&players) {
  for (const auto& [player, roles] : players) bfIndex_[player] = 0;
}

void FightPrefabsList::SavePrefab(const std::string& name, RoleType type) {
  auto& list = type == RoleType::Boss ? BossPrefabsList : type == RoleType::GF ? GfPrefabsList : BgPrefabsList;
  list.push_back(Resolve(name, nullptr, type == RoleType::Boss ? "BOSS_selfmade" : ""));
}

TemplatePtr FightPrefabsList::GetBossObject(int index) const { return At(BossPrefabsList, size_t(index)); }

int FightPrefabsList::GetIndex(const std::string& player) const {
  const auto found = bfIndex_.find(player);
  return found == bfIndex_.end() ? -1 : found->second;
}

void FightPrefabsList::SetBfIndex(const std::string& player, int index) {
  if (const auto found = bfIndex_.find(player); found != bfIndex_.end()) found->second = index;
}

void FightPrefabsList::TryNext(const std::string& player) {
  const auto roles = players_->find(player);
  if (roles == players_->end()) return;
  const int next = GetIndex(player) + 1;
  SetBfIndex(player, next == int(roles->second.BFPrefabs.size()) ? 0 : next);
}

TemplatePtr FightPrefabsList::GetBfObjectByType(const std::string& player, int index) const {
  const auto roles = players_->find(player);
  return roles == players_->end() ? nullptr : At(roles->second.BFPrefabs, size_t(index));
}

}  // namespace game
