#pragma once

#include "foundation/dialog.h"

namespace game {

void AddAsChildDialogOf(BaseDialog& child, Component& parent);  // it goes when the parent's object does

}  // namespace game
