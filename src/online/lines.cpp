// How well the players of a room's battle are connected, and a way out of it once a rival has left or stays away. What it
// finds shows at their names.

#include "battle/battle_room.h"
#include "online/room.h"

namespace game {
namespace {

struct WayOut : View {
  Button leave = ui("leave");
};

class Lines : public Mechanic {
 public:
  explicit Lines(BattleRoom& battle) : battle_(battle), room_(Rooms::Instance().Current()) {
    out_->leave.OnClick([this] {
      out_->leave.SetClickable(false);
      if (room_ && room_->row.to_start) room_->GoBack();
      else battle_.End();  // it counts as it stands
    });
  }

  void Frame(double) override {
    Match& match = *battle_.match;
    if (!room_ || room_->match != battle_.match) return;
    for (Fighter* fighter : Watched()) {
      const Presence now = PresenceOf(*fighter);
      if (std::exchange(fighter->presence, now) == now || now != Presence::Left) continue;
      if (room_->row.play == PlayMode::MatchOnline) battle_.battle.Leave(*fighter);  // elsewhere his score stays
    }
    match.shown = RivalToShow(match);
    const Fighter& rival = match.fighters[match.shown];
    match.slow = room_->row.one_on_one && room_->info.by == GameStartInfo::Way::Room &&
                 (rival.presence == Presence::Slow || match.Self().presence == Presence::Slow);
    away_ = rival.presence == Presence::Away ? away_ + UnscaledFrameTime() : 0;
    const bool alone =
        rival.presence == Presence::Left || (away_ > kPatience && room_->row.one_on_one && room_->row.to_start);
    out_->leave.SetActive(alone && !battle_.battle.Over());
  }

  // Lines break and come back in the rounds after the song, too. Whoever leaves then has sung it to its end.
  Task<> Ended(Json) override {
    Every(this, kLook, [this] {
      if (!room_ || room_->match != battle_.match) return;
      for (Fighter* fighter : Watched())
        if (const Presence now = PresenceOf(*fighter); now != Presence::Left) fighter->presence = now;
    });
    return {};
  }

 private:
  std::vector<Fighter*> Watched() const {
    std::vector<Fighter*> watched;
    for (Fighter& fighter : battle_.match->fighters)
      if (fighter.live || &fighter == &battle_.match->Self()) watched.push_back(&fighter);
    return watched;
  }
  Presence PresenceOf(const Fighter& fighter) const {
    const auto& live = battle_.match->live;  // none among recorded singers
    const bool slow = live && live->Slow(fighter.id);
    if (&fighter == &battle_.match->Self() && room_->link->State != LinkState::Available) return Presence::Away;
    const auto& players = room_->Players.Get();
    const auto player = std::ranges::find(players, fighter.id, &RoomPlayer::id);
    if (player == players.end() || player->online == RoomPlayer::Left) return Presence::Left;
    if (player->online == RoomPlayer::Away) return Presence::Away;
    return slow ? Presence::Slow : Presence::Here;
  }

  static constexpr double kLook = 0.2;     // s, between two looks after the song
  static constexpr double kPatience = 20;  // s for a rival to come back, where nothing is lost by not waiting for him
  BattleRoom& battle_;
  const Ref<Room> room_;
  double away_ = 0;  // s
  WayOut* const out_ = Open<WayOut>(battle_.object.FindBelow("hud"));
};
const MechanicKind kLines{"lines", [](const Match&) { return Rooms::Instance().Current() != nullptr; },
                          [](BattleRoom& room) { return std::make_unique<Lines>(room); }};

}  // namespace
}  // namespace game
