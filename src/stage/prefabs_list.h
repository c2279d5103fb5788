#pragma once
// The templates of a stage. Its configuration names them; the chart calls them by their places in these lists.

#include <string>
#include <vector>

#include "platform/template.h"

namespace game {

using platform::TemplatePtr;

// The player's own characters. Who keeps them installs itself.
struct OwnFigures {
  TemplatePtr bf, gf;
  bool default_bf = false, default_gf = false;  // the player has chosen none
  TemplatePtr bf_preview, gf_preview;           // stand in where a stage's own are missing
};
inline std::function<OwnFigures()> GetOwnFigures = [] { return OwnFigures(); };

// One that the bundle of the playing stage brings, or none.
TemplatePtr StageTemplate(const std::string& name);

class PrefabsList {
 public:
  // An entry may be empty: it keeps its place.
  std::vector<TemplatePtr> BfPrefabsList, GfPrefabsList, BossPrefabsList, BgPrefabsList;
  std::vector<std::vector<TemplatePtr>> OtherPrefabsList;  // by group

  enum class RoleType { Lead, Partner, Boss, BackGround };
  void SavePrefab(const std::string& name, RoleType type);
  // The extra characters follow one another in one list; `groups` says how many belong to each group.
  void SaveOthers(const std::vector<std::string>& names, const std::vector<int>& groups);
  void CleanAllGameObject() { *this = {}; }
};

}  // namespace game
