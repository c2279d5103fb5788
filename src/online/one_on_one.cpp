// Rooms for two: a private one, which others join by its code, a duel, and a ranked match.

#include "online/room.h"

namespace game {
namespace {

using Until = LinkRules::Until;

const ModeRow kPrivate{.app = AppLocation::VSPrivateRoom, .play = PlayMode::PrivateRoom, .path = "room/",
                       .refer = "private_room", .seats = 2, .to_start = [] { return 2; }, .join_field = "room_id",
                       .duel = true, .strict = true};
const ModeRow kDuel{.app = AppLocation::VSPrivateRoom, .play = PlayMode::PrivateRoom, .path = "room/",
                    .refer = "private_room", .seats = 2, .link = {.first = Until::Start}, .join_field = "room_id",
                    .duel = true, .strict = true};
const ModeRow kRanked{.app = AppLocation::VSBattle, .play = PlayMode::MatchOnline, .path = "room/", .refer = "battle",
                      .seats = 2, .join_field = "room_id", .duel = true, .strict = true, .loading = nullptr};

class OneOnOne : public Mode {
  const ModeRow& Row(const GameStartInfo& info) const override {
    if (info.by == GameStartInfo::Way::Match) return kRanked;
    return info.by == GameStartInfo::Way::Duel ? kDuel : kPrivate;
  }
};
const ModeType kOneOnOne{AppLocation::VSPrivateRoom, MakeMode<OneOnOne>}, kRankedMatch{AppLocation::VSBattle, MakeMode<OneOnOne>};

}  // namespace
}  // namespace game
