#pragma once
// The templates of decorations, and the choice of those in private rooms.

#include "content/memory_cacher.h"
#include "foundation/singleton.h"
#include "models/goods.h"
#include "platform/tree/template.h"

namespace game {

class DecorManager : public Singleton<DecorManager> {
 public:
  Task<TemplatePtr> LoadPrefabAsync(DecorModel decor, std::stop_token stop = {});  // none for no ornament; throws
  void CleanLoadedPrefabCache() { loaded_.Clear(); }
  static void CleanAssetIfNeed(int free_megabytes, int wanted_megabytes);  // on any thread

  // Of a private room. They throw; a refusal too.
  static Task<std::vector<Goods<DecorModel>>> GetRoomConfigAsync(std::string room_id, std::stop_token stop = {});
  static Task<> PostRoomConfigAsync(std::string room_id, std::vector<DecorModel> decors, std::stop_token stop = {});

 private:
  MemoryCacher<std::string, TemplatePtr> loaded_{16};  // by id
};

}  // namespace game
