#pragma once

#include "roles/own_roles_manager.h"

namespace game {

// Offers to sing against a singer who wants that. From: the page, for the log.
void ShowChallenge(OwnRole singer, BFEditType from);

}  // namespace game
