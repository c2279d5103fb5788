#pragma once
// The templates of a stage. Its configuration names them; the chart calls them by their places in these lists.

#include <map>
#include <string>
#include <vector>

#include "platform/tree/template.h"
#include "songs/beatmap.h"
#include "stage/play_room_decor_asset.h"

namespace game {

// What a player brings into a battle: the looks of the team's roles, in its order.
struct VSRoleAsset {
  std::vector<TemplatePtr> BFPrefabs, BFGiantPrefabs, BFCorruptPrefabs, BFDefendPrefabs;
  std::vector<std::shared_ptr<PlayRoomDecorAsset>> DecorAssets;
};

// An entry of these lists may be empty: it keeps its place.
class PrefabsList {
 public:
  std::vector<TemplatePtr> BfPrefabsList, GfPrefabsList, BossPrefabsList, BgPrefabsList;
  std::vector<std::vector<TemplatePtr>> OtherPrefabsList;  // by group

  enum class RoleType { Lead, Partner, Boss, BackGround };
  void SavePrefab(const std::string& name, RoleType type);
  // The extra characters follow one another in one list; `groups` says how many belong to each group.
  void SaveOthers(const std::vector<std::string>& names, const std::vector<int>& groups);

  // In a battle each side has other forms of its roles, too.
  enum SpecialType { None = 0, Corrupt = 1, Giant = 2, Defend = 4 };  // the first one wanted that is there counts
  VSRoleAsset BfSide, BossSide;
  TemplatePtr GetGameObjectByType(PlayType side, size_t index, int wanted = None) const;
  bool HasSpecialRole(bool is_bf, size_t index, SpecialType type) const;

  void CleanAllGameObject() { *this = {}; }
};

// Several players against a boss: each brings its roles and shows one of them.
class FightPrefabsList {
 public:
  using Players = std::map<std::string, VSRoleAsset>;
  explicit FightPrefabsList(const Players& players);  // by id; the map outlives the list and may still grow

  std::vector<TemplatePtr> BossPrefabsList, BgPrefabsList, GfPrefabsList;
  enum class RoleType { Boss, BackGround, GF };
  void SavePrefab(const std::string& name, RoleType type);
  TemplatePtr GetBossObject(int index) const;
  void CleanAllGameObject() { BossPrefabsList.clear(), BgPrefabsList.clear(), GfPrefabsList.clear(); }

  int GetIndex(const std::string& player) const;  // of the role that it shows; -1: not there from the beginning
  void SetBfIndex(const std::string& player, int index);
  void TryNext(const std::string& player);
  TemplatePtr GetBfObjectByType(const std::string& player, int index) const;

 private:
  const Players* players_;
  std::map<std::string, int> bfIndex_;
};

}  // namespace game
