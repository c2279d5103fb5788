#include "stage/prefabs_list.h"

#include "platform/life.h"
#include "songs/play_room_center.h"

namespace game {
using namespace platform;

TemplatePtr StageTemplate(const std::string& name) {
  const auto bundle = PlayRoomCenter::Instance().Asset<Bundle>();
  TemplatePtr found;
  if (bundle) Guarded([&] { found = Template::Take(*bundle, name); });  // a faulty one counts as missing
  return found;
}

void PrefabsList::SavePrefab(const std::string& name, RoleType type) {
  struct Kind {
    std::vector<TemplatePtr>& list;
    const char* fallback;
  };
  const Kind kinds[] = {{BfPrefabsList, "BF_selfmade"},
                        {GfPrefabsList, "GF_selfmade"},
                        {BossPrefabsList, "BOSS_selfmade"},
                        {BgPrefabsList, ""}};
  const auto& [list, fallback] = kinds[size_t(type)];
  TemplatePtr found;
  if (name != "NoAnimation") {
    found = StageTemplate(name);
    if (!found && type == RoleType::Lead) found = GetOwnFigures().bf_preview;
    if (!found && type == RoleType::Partner) found = GetOwnFigures().gf_preview;
    if (!found) found = Template::Find(name);
    if (!found) found = Template::Find(fallback);
  }
  list.push_back(found);
}

void PrefabsList::SaveOthers(const std::vector<std::string>& names, const std::vector<int>& groups) {
  size_t next = 0;
  for (const int count : groups) {
    auto& group = OtherPrefabsList.emplace_back();
    for (int i = 0; i < count && next < names.size(); ++i)
      if (const TemplatePtr found = StageTemplate(names[next++])) group.push_back(found);
  }
}

}  // namespace game
