#pragma once
// A player with his character, as he stands in the rooms before a battle.

#include "models/room.h"
#include "platform/tree/view.h"
#include "stage/role_decor_container.h"

namespace game {

class PlayerSpot : public View {
 public:
  void Show(const RoomPlayer* player, bool is_me);  // none: the place is free
  void SetNote(std::string_view text, const char* color);
  void Say(const EmoticonInfoModel& emoticon);  // above his head
  void LookLeft() { stand_.SetScale({-1, 1}); }

 private:
  void Created() override;
  void Frame() override;

  Text name_ = ui("name"), note_ = ui("note");
  Object beside_ = ui("beside"), stand_ = ui("stand"), spinner_ = ui("spinner"), you_ = ui("you"), free_ = ui("free");
  RoleDecorContainer* figure_ = nullptr;
  std::string shown_;  // player and character
  int beat_ = 0;
};

}  // namespace game
