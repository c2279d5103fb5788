#pragma once

#include "platform/data/files.h"
#include "platform/draw/draw.h"

namespace game {

inline const std::string& SmallPng() {
  static const std::string bytes = [] {
    const std::string file = PrivateName("/tmp/game_picture") + ".png";
    SavePicture(Texture(96, 96, std::vector<uint8_t>(96 * 96 * 4, 200)), file);
    std::string png = ReadFile(file);
    DeleteFile(file);
    return png;
  }();
  return bytes;
}

}  // namespace game
