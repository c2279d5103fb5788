#include "online/seats.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "shell/widgets/players.h"

namespace game {
namespace {

constexpr Vec2 kSpot{460, 760};
constexpr size_t kInARow = 3;

bool IsReady(const RoomPlayer& player) { return player.host || player.status == RoomPlayer::Ready; }
bool IsThere(const RoomPlayer& player) { return !player.id.empty() && player.online != RoomPlayer::Left; }

}  // namespace

void Seats::Make(size_t count) {
  const size_t rows = (count + kInARow - 1) / kInARow, columns = std::min(count, kInARow);
  const Vec2 all = object.Size(), cell{all.x / float(columns), all.y / float(rows)};
  const float scale = std::min({1.f, cell.x / kSpot.x, cell.y / kSpot.y});
  for (size_t i = 0; i < count; ++i) {
    const Object place = Object::Make("seat", object);
    place.SetSize(kSpot);
    place.SetScale(scale);
    place.SetPosition(
        {(float(i % kInARow) + 0.5f) * cell.x - all.x / 2, all.y / 2 - (float(i / kInARow) + 0.5f) * cell.y});
    Seat seat{.spot = Open<PlayerSpot>(Object::Make("spot", place)), .track = Image(MakeLayout("SeatBar", place))};
    seat.spot->object.SetSize(kSpot);
    seat.bar = Image(Object(seat.track).FindBelow("bar"));
    seats_.push_back(seat);
  }
}

void Seats::Show(const Room& room) {
  if (seats_.empty()) Make(size_t(room.row.seats));
  const auto& players = room.Players.Get();
  const bool loads = room.Place == GameLocation::Loading;
  for (size_t i = 0; i < seats_.size(); ++i) {
    Seat& seat = seats_[i];
    const RoomPlayer* player = i < players.size() && IsThere(players[i]) ? &players[i] : nullptr;
    seat.player = player ? player->id : "";
    seat.spot->Show(player, player && player == room.Me());
    Object(seat.track).SetActive(loads && player);
    const Fighter* fighter = player && room.match ? room.match->Find(player->id) : nullptr;
    if (fighter) seat.bar.SetAmount(fighter->live ? fighter->loaded : 1);
  }
}

PlayerSpot* Seats::Of(const std::string& player) const {
  const auto seat = std::ranges::find(seats_, player, &Seat::player);
  return seat == seats_.end() ? nullptr : seat->spot;
}

bool CanStart(const Room& room) {
  const auto ready =
      std::ranges::count_if(room.Players.Get(), [](const RoomPlayer& p) { return IsThere(p) && IsReady(p); });
  return room.row.to_start && ready >= room.row.to_start() &&
         std::ranges::all_of(room.Players.Get(), [](const RoomPlayer& p) { return !IsThere(p) || IsReady(p); });
}

std::string WaitLine(const Room& room) {
  for (const RoomPlayer& player : room.Players.Get())
    if (IsThere(player) && !IsReady(player))
      return I18N::TextWithArgs("vs_online_waiting_ready", {NameOf(player.user)});
  return CanStart(room) ? "" : I18N::Text("vs_online_wating_another_player");
}

}  // namespace game
