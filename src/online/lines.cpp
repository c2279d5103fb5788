// How well both players of a live battle are connected, and a way out of it once the rival has left.

#include "battle/battle_room.h"
#include "foundation/i18n.h"
#include "online/room.h"
#include "platform/net/socket.h"

namespace game {
namespace {

class LineSigns : public View {
 public:
  void Show(PlayType side, const char* key) {
    const Object sign = side == PlayType::Boss ? left : right;
    sign.SetActive(key != nullptr);
    if (key) Text(sign.FindBelow("text")) = I18N::Text(key);
  }
  Button leave = ui("leave");

 private:
  Object left = ui("left"), right = ui("right");
};

class Lines : public Mechanic {
 public:
  explicit Lines(BattleRoom& battle) : battle_(battle), room_(Rooms::Instance().Current()) {
    signs_->leave.SetActive(false);
    signs_->leave.OnClick([this] {
      signs_->leave.SetClickable(false);
      if (room_->row.to_start) room_->GoBack();
      else battle_.End();  // it counts as it stands
    });
  }

  void Frame(double) override {
    Match& match = *battle_.match;
    if (!room_ || room_->match != battle_.match) return;
    match.slow = false;
    for (Fighter& fighter : match.fighters) {
      const auto& players = room_->Players.Get();
      const auto player = std::ranges::find(players, fighter.id, &RoomPlayer::id);
      const bool is_me = &fighter == &match.Self(),
                 left = player == players.end() || player->online == RoomPlayer::Left;
      const bool cut = is_me ? room_->link->State != LinkState::Available : player->online == RoomPlayer::Away;
      const bool gone = !is_me && left;
      fighter.presence = gone || cut ? Presence::Gone : match.live->Slow(fighter.id) ? Presence::Slow : Presence::Here;
      match.slow |= fighter.presence == Presence::Slow && room_->info.by == GameStartInfo::Way::Room;
      signs_->Show(fighter.side, gone                                 ? TextKey("vs_line_left")
                                 : cut                                ? TextKey("vs_player_away")
                                 : fighter.presence == Presence::Slow ? TextKey("vs_line_slow")
                                                                      : nullptr);
      if (gone) signs_->leave.SetActive(!battle_.battle.Over());
    }
  }

 private:
  BattleRoom& battle_;
  const Ref<Room> room_;
  LineSigns* const signs_ = Open<LineSigns>(battle_.object.FindBelow("hud"));
};
const MechanicKind kLines{"lines", [](const Match& match) { return match.live && Rooms::Instance().Current(); },
                          [](BattleRoom& room) { return std::make_unique<Lines>(room); }};

}  // namespace
}  // namespace game
