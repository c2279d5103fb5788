#include "versus/hub/recorded_match.h"

#include "battle/player_card.h"

namespace game {

std::shared_ptr<Match> AgainstRecord(const VSMatchInfoModel& info, Json reply) {
  const auto match = std::make_shared<Match>();
  const auto fighter = [](const PlayerInfoModel& player, PlayType side) {
    return Fighter{.id = player.PlayerID(), .name = NameOf(player.User), .side = side, .card = player};
  };
  match->stage = *info.Stage;
  match->stage.PlayTypeValue = static_cast<int>(info.PlayType);
  match->detail = std::move(reply);
  PlayerInfoModel self = Self();
  if (info.Player && self.User) self.User->EntryEffects = info.Player->EntryEffects;
  match->fighters = {fighter(self, info.PlayType), fighter(*info.Rival, info.RivalPlayType())};
  match->fighters[0].faction = info.Faction.value_or(WorldFaction::None);
  match->fighters[1].faction = info.Rival->WorldFaction;
  match->fighters[1].process = info.MatchID;
  return match;
}

}  // namespace game
