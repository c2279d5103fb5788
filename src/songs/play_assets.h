#pragma once
// What was loaded for a song, alone or in a battle.

#include <any>
#include <map>
#include <memory>
#include <typeindex>

#include "platform/sound/sound.h"
#include "songs/beatmap.h"

namespace game {

// Where other folders keep what they loaded, one of each type.
class Kept {
 public:
  template <class T>
  std::shared_ptr<T>& Of() {
    std::any& kept = others_[typeid(T)];
    if (!kept.has_value()) kept = std::shared_ptr<T>();
    return *std::any_cast<std::shared_ptr<T>>(&kept);
  }
  template <class T>
  bool Has() const {
    const auto kept = others_.find(typeid(T));
    return kept != others_.end() && *std::any_cast<std::shared_ptr<T>>(&kept->second);
  }

 private:
  std::map<std::type_index, std::any> others_;
};

// What a play of any kind needs on the screen, see LoadPlay().
struct PlayAssets : Kept {
  BeatmapModel chart;
  platform::AudioClip music;
};

}  // namespace game
