#pragma once
// The templates of decorations, and what private rooms are decorated with.

#include "content/memory_cacher.h"
#include "foundation/singleton.h"
#include "models/shop.h"
#include "platform/tree/template.h"

namespace game {

struct VSRoomDecorAssetsModel {  // what a private room is decorated with
  TemplatePtr backgroundObj, foregroundObj, foregroundEffectObj;
};

class DecorManager : public Singleton<DecorManager> {
 public:
  Task<TemplatePtr> LoadPrefabAsync(DecorModel decor, std::stop_token stop = {});  // none for no ornament; throws
  // The last one of each depth; throws when one of them can't be had.
  Task<VSRoomDecorAssetsModel> LoadRoomPrefabsAsync(std::vector<DecorModel> decors, std::stop_token stop = {});
  void CleanLoadedPrefabCache() { loaded_.Clear(); }
  static void CleanAssetIfNeed(int free_megabytes, int wanted_megabytes);  // on any thread

  // Of a private room. They throw; a refusal too.
  static Task<std::vector<Goods<DecorModel>>> GetRoomConfigAsync(std::string room_id, std::stop_token stop = {});
  static Task<> PostRoomConfigAsync(std::string room_id, std::vector<DecorModel> decors, std::stop_token stop = {});

 private:
  MemoryCacher<std::string, TemplatePtr> loaded_{16};  // by id
};

}  // namespace game
