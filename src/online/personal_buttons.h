#pragma once
// What players change about themselves before a battle, on the tab Versus, after a tap on the singers, and in rooms. In a room the others see that
// he is busy with it; who has said that he is ready can't. A button's picture is a layout of its own.
//
//   const PersonalButton kTeam(1, "TeamButton", EditBattleTeam);

#include <functional>
#include <string>

#include "platform/run/task.h"

namespace game {

struct PersonalButton {
  using Edit = std::function<platform::Task<>(std::string room)>;  // until he is done; without a room it has no name
  PersonalButton(int place, const char* layout, Edit edit);
};

const char* PlaceInTraces();  // where he does it: "home", "private_room"

}  // namespace game
