#include "foundation/head_icon_manager.h"

#include "platform/data/files.h"

namespace game {
using namespace platform;

TexturePtr HeadIconManager::GetTextureByName(const std::string& name) {
  if (const auto known = icons_.find(name); known != icons_.end()) return known->second;
  if (name.find_first_of("/\\") != std::string::npos) return nullptr;  // names of stages come from the server
  const std::string file = ContentDirectory() + "/characters/" + name + ".png";
  const TexturePtr icon = FileExists(file) ? Texture::Decode(ReadFile(file)) : nullptr;
  if (icon) icons_[name] = icon;
  return icon;
}

TexturePtr HeadIconManager::OfStage(const StageMetaModel& stage, const char* kind) {
  if (const TexturePtr own = GetTextureByName(stage.Sid + kind)) return own;
  const bool rival = stage.GameConfig && !stage.GameConfig->BossList.empty();
  return rival ? GetTextureByName(stage.GameConfig->BossList[0] + kind) : nullptr;
}

}  // namespace game
