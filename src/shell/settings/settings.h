#pragma once
// What players set about the game and themselves. The settings open by Prompt::Settings. Whoever has a switch for them
// says so in its own file:
//
//   const Setting kNotify{"notify", 40, "settings_notify", PushManager::GetEnable, PushManager::SetEnable};

#include "platform/run/registry.h"
#include "platform/run/task.h"
#include "shell/user_profile_manager.h"

namespace game {

struct Setting : Registered<Setting> {  // its drawing is the layout SettingIcon_NAME
  int place;                            // in this order
  const char* text;                     // a key
  bool (*on)();
  void (*change)(bool on);
  bool (*there)() = [] { return true; };
};

void ShowChangeName();    // and pay for it, but for the first time
void ShowChangeBorder();  // around it
const char* TextOf(UpdateProfileResult refused);
void ShowFeedback(int order = 0);  // a letter to the makers; 0: above the other dialogs
void MailFeedback();               // the same with the player's own mail
void ShowMoveAccount();            // to another device, or from there to this one

}  // namespace game
