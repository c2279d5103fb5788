#pragma once
// What players set about the game and themselves. The settings open by Prompt::Settings.

#include "platform/run/task.h"
#include "shell/user_profile_manager.h"

namespace game {

void ShowChangeName();    // and pay for it, but for the first time
void ShowChangeBorder();  // around it
const char* TextOf(UpdateProfileResult refused);
void ShowFeedback(int order = 0);  // a letter to the makers; 0: above the other dialogs
void MailFeedback();               // the same with the player's own mail
void ShowMoveAccount();            // to another device, or from there to this one

}  // namespace game
