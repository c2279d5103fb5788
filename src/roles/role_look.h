#pragma once
// How characters and decorations are drawn as things to own, see shell/purse.h.

#include "shell/purse.h"

namespace game {

ItemLook LookOf(const RoleModel& role);  // as it is, with a mark when the player can still raise it
ItemLook LookOf(const DecorModel& decor);
ItemLook LookOf(const EntryEffectModel& effect);

}  // namespace game
