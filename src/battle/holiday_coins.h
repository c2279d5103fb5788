#pragma once
// The coins of a festival: its own pictures and their sound, for the battles of a season in which it is held.

#include <optional>

#include "platform/run/task.h"
#include "platform/sound/sound.h"
#include "platform/tree/template.h"

namespace game {

struct HolidayCoins {
  platform::TemplatePtr light, dark;  // of the player, and of others
  platform::AudioClip sound;

  // From the bundle that the festival's entry in the dynamic configuration names: the parts NAME_light, NAME_dark and
  // NAME.mp3. None without a festival, or when it can't be had: then battles keep their own.
  static platform::Task<std::optional<HolidayCoins>> Load();
};

}  // namespace game
