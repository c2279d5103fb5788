#pragma once

#include "models/files.h"

namespace game {

struct EmoticonInfoModel {
  enum class EmoticonState { Default, Pinned, Hidden };  // its place in the player's list
  std::string EID;
  CoverModel Cover;
  EmoticonState State = EmoticonState::Default;
  PlatformRemoteLocationModel Asset;
  int64_t UsedTs = 0;
  void Json(platform::JsonFields& f);
};

}  // namespace game
