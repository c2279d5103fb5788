#include "online/god_call.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "mechanics/gods.h"
#include "shell/widgets/players.h"

namespace game {
namespace {

// The player himself, else one who helps him, else one who helps the others.
const RoomPlayer* GodOf(const Room& room) {
  const auto nearness = [&](const RoomPlayer& player) {
    const Fighter* fighter = room.match->Find(player.id);
    if (player.summoned_by.empty() || !fighter) return 0;
    if (&player == room.Me()) return 3;
    return fighter->side == room.match->Self().side ? 2 : 1;
  };
  const auto& players = room.Players.Get();
  const auto god = std::ranges::max_element(players, {}, nearness);
  return god != players.end() && nearness(*god) > 0 ? &*god : nullptr;
}

// He hasn't chosen the mode.
const char* WhatFor(const Room& room, bool is_god) {
  if (AgainstGod(*room.match))
    return is_god ? TextKey("guild_god_slaying_mode_god_side") : TextKey("guild_god_slaying_mode_guild_side");
  if (!is_god) return TextKey("god_thanks");
  if (room.row.app == AppLocation::VSBossFight) return TextKey("bossfight_mode");
  return room.row.app == AppLocation::TeamVS ? TextKey("3v3fight_mode") : TextKey("god_against_one");
}

// Another player's god may have come, or none.
bool CalledInVain(const Room& room) {
  const RoomPlayer* me = room.Me();
  return me && room.info.begins["relics"].Int() > 0 &&
         std::ranges::find(room.Players.Get(), me->id, &RoomPlayer::summoned_by) == room.Players.Get().end();
}

void Show(Object place, const std::string& who, const char* what) {
  const Object call = MakeLayout("GodCall", place);
  Text(call.FindBelow("who")) = who;
  Text(call.FindBelow("what")) = I18N::Text(what);
}

}  // namespace

void ShowGodCall(Object place, const Room& room) {
  const RoomPlayer* god = room.match ? GodOf(room) : nullptr;
  const bool in_vain = room.match && CalledInVain(room);
  if (!god && in_vain) ShowNoGod(place);
  if (!god) return;
  const bool is_god = god == room.Me();
  const Fighter* caller = room.match->Find(god->summoned_by);
  Show(place,
       is_god ? I18N::TextWithArgs("called_god_by_sb", {caller ? caller->name : ""})
              : I18N::TextWithArgs("god_comes", {NameOf(god->user)}),
       in_vain ? TextKey("god_relics_stay") : WhatFor(room, is_god));
}

void ShowNoGod(Object place) { Show(place, I18N::Text("god_stays_away"), TextKey("god_relics_stay")); }

}  // namespace game
