#pragma once
// The heads of characters, small: "BOSS_mira_iconO", or dim, "BOSS_mira_iconG". Stages may have icons of their own.

#include <map>

#include "foundation/singleton.h"
#include "models/stage.h"
#include "platform/draw/draw.h"

namespace game {
using platform::TexturePtr;

class HeadIconManager : public Singleton<HeadIconManager> {
 public:
  TexturePtr GetTextureByName(const std::string& name);  // one that was set, or one that comes with the game, or none
  TexturePtr OfStage(const StageMetaModel& stage, const char* kind);  // "_iconO": its own, or its first rival's
  void SetTextureBySid(const std::string& name, TexturePtr texture) { icons_.emplace(name, std::move(texture)); }
  bool IfHasKey(const std::string& name) const { return icons_.contains(name); }

 private:
  std::map<std::string, TexturePtr> icons_;  // the first one of a name stays
};

}  // namespace game
