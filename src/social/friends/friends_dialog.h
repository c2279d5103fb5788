#pragma once
// The dialog of the player's friends: who is online, who asks to become one, who can be found.

#include "platform/ui/list.h"
#include "shell/widgets/players.h"
#include "social/friends/friends.h"

namespace game {

void ShowFriends();
void ShowFriendsToInvite(std::string screen);  // into the room that the player is in. Its name is for traces

// The list by itself, for screens that have a place for it. It is kept current while it is seen.
class FriendRows : public View {
 public:
  FriendRows();
  void InviteFrom(std::string screen);  // the rows invite, in place of what they do otherwise

 private:
  struct Row {
    float height;
    std::function<View*()> view;
  };
  void Shown() override;
  void Hidden() override { watch_.Close(); }
  void Refresh();
  void Build();
  void Fold();
  View* Title(const std::string& text, bool folds);
  View* Recent(const Acquaintance& met);
  View* Friend(const PlayerInfoModel& player);
  PlayerRow::Action InviteAction(const PlayerInfoModel& player, ReferType how);
  Task<> Invite(PlayerInfoModel player, ReferType how);

  List rows = ui("rows");
  Object nobody = ui("nobody");
  std::vector<Row> rows_;
  FriendList now_;  // as it stands here
  ShownOrder recent_, friends_;
  std::string inviting_;  // from which screen
  float open_ = 0;        // 1: all recent players show, not only the first two
  bool folding_ = false;
  Scope watch_;
};

}  // namespace game
