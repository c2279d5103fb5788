#pragma once
// A player with his character, as he stands in the rooms before a battle.

#include "models/player.h"
#include "models/room.h"
#include "platform/tree/view.h"
#include "stage/role_decor_container.h"

namespace game {

class PlayerSpot : public View {
 public:
  PlayerSpot();
  void Show(const RoomPlayer* player, bool is_me);  // none: the place is free
  void SetNote(std::string_view text, const char* color);
  void Say(const EmoticonInfoModel& emoticon);  // above his head
  void LookLeft() { stand_.SetScale({-1, 1}); }

 private:
  void Frame() override;
  void Place(Object singer);

  Text name_ = ui("name"), note_ = ui("note");
  Object stand_ = ui("stand"), spinner_ = ui("spinner");
  Object beside_ = ui_if("beside"), you_ = ui_if("you"), free_ = ui_if("free");  // not in dialogs
  RoleDecorContainer* const figure_ = Object::Make("figure", stand_).Add<RoleDecorContainer>();
  std::string shown_;  // player and character
  int beat_ = 0;
};

// Whoever asks the player for something, in the dialog that says so.
void ShowVisitor(Object place, const PlayerInfoModel& player, std::string_view about);

}  // namespace game
