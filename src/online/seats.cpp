#include "online/seats.h"

#include <algorithm>

#include "battle/match.h"
#include "foundation/i18n.h"
#include "platform/tree/tween.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kGap = 16, kHighest = 1.75f;   // of a card, in widths
constexpr float kInvite = 104, kLift = 64;     // the height of its button; how far that may stand above a card
constexpr float kInwards = 24;                 // of each of two
constexpr float kLow = 420, kLowOfMany = 290;  // a lower one is shown smaller

// Of the last battle, records and the other side are forgotten while all prepare.
bool IsThere(const Room& room, const RoomPlayer& player) {
  const RoomPlayer* me = room.Me();
  const bool sits = room.match || (player.live && (!me || player.faction == me->faction));
  return sits && !player.id.empty() && player.online != RoomPlayer::Left;
}
bool IsReady(const RoomPlayer& player) { return player.host || player.status == RoomPlayer::Ready; }

bool IsCrowded(const Room& room) { return room.row.seats > 6; }

using Row = std::vector<const RoomPlayer*>;  // null: a free seat

// While they prepare, the host comes first. Once it is known who sings what, the left side comes first: two face each
// other, of more each side has rows of its own.
std::vector<Row> RowsOf(const Room& room) {
  Row all;
  for (const RoomPlayer& player : room.Players.Get())
    if (IsThere(room, player)) all.push_back(&player);
  if (!room.match) all.resize(std::max(all.size(), size_t(room.row.seats)));
  const auto begins = [&](const RoomPlayer* player) {
    if (!player || !room.match) return player && player->host;
    const Fighter* fighter = room.match->Find(player->id);
    return fighter && fighter->side == PlayType::Boss;
  };
  const auto other = std::ranges::stable_partition(all, begins).begin();
  if (all.size() <= 2) return {all};
  std::vector<Row> rows;
  const auto add = [&](Row part) {
    const size_t wide = part.size() != 4 ? 3 : room.match ? 4 : 2;  // four: a god helps three
    for (size_t i = 0; i < part.size(); i += wide)
      rows.emplace_back(part.begin() + long(i), part.begin() + long(std::min(i + wide, part.size())));
  };
  if (room.match) add({all.begin(), other}), add({other, all.end()});
  else add(all);
  return rows;
}

std::string PageOf(const Room* room) {  // in traces
  if (!room) return "";
  const RoomPanel* panel = RoomPanel::Find(room->row.app);
  return panel ? panel->page : room->row.refer;
}

struct OwnHeight : Component {  // before it gave way
  const float height = object.Size().y;
};

struct Label {
  const char *text, *color;
};
Label LabelOf(const RoomPlayer& player) {
  if (player.online == RoomPlayer::Away) return {TextKey("vs_player_away"), "warn"};
  if (player.status == RoomPlayer::Editing) return {TextKey("vs_player_editing"), "quiet"};
  if (player.host) return {TextKey("bossfight_host"), "quiet"};
  return player.status == RoomPlayer::Ready ? Label{TextKey("vs_online_ready"), "good"}
                                            : Label{TextKey("vs_online_not_ready"), "quiet"};
}

}  // namespace

struct Seats::Seat : View {
  Seat() {
    invite.OnClick([] {
      const Room* room = Rooms::Instance().Current();
      const std::string page = PageOf(room);
      Tracker::Send("v2_battle_mode_" + page, page.starts_with("clan_") ? "click_invite" : "click_invite_friend");
      (room && room->row.of_guild ? Rooms::InviteGuild : Rooms::InviteFriends)();
    });
  }
  PlayerCard* card = Object(ui("card")).Add<PlayerCard>();
  Object free = ui("free"), beside = ui("beside"), track = ui("track"), god = ui_if("god"), calls = ui_if("calls");
  Button invite = ui("invite");
  Image bar = ui("bar");
  std::string player;  // who has it
};

void Seats::Show(Room& room) {
  room_ = &room;
  const auto rows = RowsOf(room);
  const bool many = IsCrowded(room);
  const Vec2 all = object.Size();
  size_t next = 0;
  bool invites = true;  // where many are free, only the first one
  for (size_t row = 0; row < rows.size(); ++row) {
    const auto columns = float(rows[row].size());
    const Vec2 cell{all.x / std::max(columns, 2.f), all.y / float(rows.size())};
    const float width = cell.x - kGap;
    for (size_t column = 0; column < rows[row].size(); ++column) {
      if (next == seats_.size()) seats_.push_back(MakeLayout(many ? "LowSeat" : "Seat", object).Add<Seat>());
      Seat& seat = *seats_[next++];
      const float height = std::min(cell.y - kGap, kHighest * width);  // on the floor of its row
      const float scale = std::min(height / (many ? kLowOfMany : kLow), 1.f);
      seat.object.SetSize({width / scale, height / scale});
      seat.object.SetScale(scale);
      seat.object.SetPosition(
          {(float(column) + 0.5f - columns / 2) * cell.x, (all.y + height) / 2 - float(row + 1) * cell.y});
      const bool faces_other = rows.size() == 1 && columns == 2 && column == 1;
      const Object team = seat.card->team->object;
      team.SetScale({faces_other ? -1.f : 1.f, 1});
      const bool two = rows.size() == 1 && columns == 2;  // what stands beside them has room on the screen
      team.SetPosition({two ? (faces_other ? -kInwards : kInwards) : 0, team.Position().y});
      Fill(seat, rows[row][column]);
      if (many && !rows[row][column]) seat.invite.SetActive(seat.invite.Active() && std::exchange(invites, false));
    }
  }
  for (size_t i = 0; i < seats_.size(); ++i) seats_[i]->object.SetActive(i < next);
}

void Seats::Fill(Seat& seat, const RoomPlayer* player) {
  const RoomPlayer* me = room_->Me();
  const std::string before = std::exchange(seat.player, player ? player->id : "");
  seat.card->object.SetActive(player);
  seat.beside.SetActive(player);
  seat.free.SetActive(!player);
  seat.god.SetActive(player && !player->summoned_by.empty());
  const auto called_by_him = [&](const RoomPlayer& other) {  // for this battle
    return player && room_->match && other.summoned_by == player->id;
  };
  seat.calls.SetActive(std::ranges::any_of(room_->Players.Get(), called_by_him));
  seat.track.SetActive(player && room_->match);
  const bool hosts = me && me->host, makes_room = player && !player->real && hosts;
  seat.invite.SetActive(room_->Place == GameLocation::Prepare && (!player || makes_room));
  seat.invite.SetClickable(hosts);
  if (!IsCrowded(*room_)) {  // above his head, or on the floor
    const float at = makes_room ? 1 : 0;
    seat.invite.SetAnchors({0, at}, {1, at});
    seat.invite.SetEdges(kGap, at * (kLift - kInvite), kGap, (at - 1) * kInvite - at * kLift);
  }
  const bool next = hosts && !player && !CanStart(*room_);  // it is what to press
  seat.invite.SetGraphicColor(StyleColor(next ? "accent" : "pressed"));
  Text(seat.invite.FindBelow("caption")).SetColor(StyleColor(next ? "on_accent" : "ink"));
  if (!player) return;
  const size_t singers = room_->row.seats > 2 ? 1 : 3;
  seat.card->Show(CardOf(*player), player == me, singers);
  if (const Fighter* fighter = room_->match ? room_->match->Find(player->id) : nullptr) {
    const std::string& part =
        fighter->side == PlayType::Boss ? room_->match->stage.BossName : room_->match->stage.BFName;
    seat.bar.SetColor(ColorOf(*room_->match, fighter->side));
    seat.card->Note(part.empty() || IsCrowded(*room_) ? "" : I18N::TextWithArgs("vs_as_sb", {part}));
  } else {
    const Label label = LabelOf(*player);
    seat.card->Note(room_->row.to_start ? I18N::Text(label.text) : "", label.color);
  }
  if (before != player->id) PlayerRow::Beside(seat.beside, CardOf(*player), PageOf(room_.Get()).c_str());
}

void Seats::Frame() {
  if (room_ && !(std::exchange(screen_, CanvasSize()) == CanvasSize())) {  // the window has got another shape
    for (const Seat* seat : seats_) KillTweens(seat->object);              // on its way to where it would have stood
    GiveRoom(object.Parent().GetAbove<View>()->object);
    Show(*room_);
  }
  if (!room_ || !room_->match) return;
  for (Seat* seat : seats_)
    if (const Fighter* fighter = room_->match->Find(seat->player)) seat->bar.SetAmount(fighter->loaded);
}

void Seats::ComeIn() {
  constexpr double kHidden = 0.3;  // s, behind the transition
  for (const Seat* seat : seats_) {
    const Vec2 place = seat->object.Position();
    seat->object.SetPosition({place.x + (place.x < 0 ? -1 : 1) * object.Size().x, place.y});
    MoveTo(seat->object, place, 0.5, Ease::OutCubic).After(kHidden);
  }
}

PlayerCard* Seats::Of(const std::string& player) const {
  const auto seat = std::ranges::find(seats_, player, &Seat::player);
  return seat == seats_.end() || player.empty() ? nullptr : (*seat)->card;
}

void GiveRoom(Object screen) {
  constexpr float kSpace = 24, kLeast = 500,
                  kShareOfMany = 0.58f;  // for the seats: what is above gives way if it must,
  constexpr float kRow = 800;            // and takes what a row of three doesn't need
  const Object players = screen.FindBelow("players"), above = screen.FindBelow("above").Child(0),
               below = screen.FindBelow("below").Child(0);
  const Room* room = Rooms::Instance().Current();
  const float taken = below ? below.Size().y + kSpace : 0;
  const float all = players.Parent().Size().y - taken - kSpace;
  const float most = all - (room && IsCrowded(*room) ? kShareOfMany * all : kLeast);
  if (above) {
    const float own = above.GetOrAdd<OwnHeight>()->height;
    const bool row = own > kLeast && room && room->row.seats == 3;
    above.SetHeight(std::min(row ? std::max(own, all - kRow) : own, most));
  }
  players.SetEdges(0, taken, 0, above ? above.Size().y + kSpace : 0);
}

bool CanStart(const Room& room) {
  const auto& players = room.Players.Get();
  const auto is_there = [&](const RoomPlayer& player) { return IsThere(room, player); };
  const auto waits = [&](const RoomPlayer& player) { return is_there(player) && !IsReady(player); };
  return room.row.to_start && std::ranges::count_if(players, is_there) >= room.row.to_start() &&
         std::ranges::none_of(players, waits);
}

std::string WaitLine(const Room& room) {
  constexpr int kNamed = 3;
  if (CanStart(room)) return "";
  std::string names;
  int named = 0;
  int there = 0;
  for (const RoomPlayer& player : room.Players.Get()) {
    if (!IsThere(room, player)) continue;
    ++there;
    if (!IsReady(player) && ++named <= kNamed) names += (names.empty() ? "" : ", ") + NameOf(player.user);
  }
  if (!names.empty()) return I18N::TextWithArgs("vs_online_waiting_ready", {names});
  if (room.row.seats == 2) return I18N::Text("vs_online_wating_another_player");
  return I18N::TextWithArgs("vs_room_require_players", {std::to_string(room.row.to_start() - there)});
}

}  // namespace game
