#pragma once
// The templates of what stands around a role, loaded ahead of a play.

#include "stage/decor_manager.h"

namespace game {

struct PlayRoomDecorAsset {
  struct Decor {
    TemplatePtr prefab;  // may be none
    std::optional<RoleLocationDecorInfo> info;
  };
  std::map<DecorLocation, Decor> DecorPrefabs{
      {DecorLocation::CenterTop, {}}, {DecorLocation::LeftBottom, {}}, {DecorLocation::RightBottom, {}}};

  // One that can't be had is left out.
  static Task<std::shared_ptr<PlayRoomDecorAsset>> LoadPrefabs(std::optional<RoleModel> role,
                                                               std::stop_token stop = {});
};

}  // namespace game
