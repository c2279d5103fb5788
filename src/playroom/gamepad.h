#pragma once
// Skins of the lanes. Each half is a layout: the keys with the parts of the notes, and what flashes on the keys. The
// built-in ones, keyboard_note_default and keyboard_effect_default, show what a skin may bring. Others come in bundles,
// whose parts keyboard_note.txt and keyboard_effect.txt are such layouts.

#include <memory>
#include <optional>
#include <stop_token>

#include "models/gamepad.h"
#include "platform/tree/layout.h"

namespace game {

struct GamePadAppearanceConfig {
  std::shared_ptr<const platform::Layout> EffectConfig, NoteConfig;
  std::optional<game::ArrowModel> ArrowModel;  // none when the player has chosen none
  std::optional<game::ClickEffectModel> ClickEffectModel;

  static GamePadAppearanceConfig Default();
};

struct GamePadResourceManager {
  // Throws when a half can't be loaded. The last one of each stays in memory.
  static platform::Task<GamePadAppearanceConfig> LoadConfig(std::optional<ArrowModel> arrow,
                                                            std::optional<ClickEffectModel> click_effect,
                                                            std::stop_token stop = {});
};

}  // namespace game
