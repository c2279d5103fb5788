// Rooms for two: a private one, which others join by its code, and a duel.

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

class OneOnOne : public Mode {
  const ModeRow& Row(const GameStartInfo& info) const override {
    return info.by == GameStartInfo::Way::Duel ? kDuel : kPrivate;
  }
};
const ModeType kOneOnOne{AppLocation::VSPrivateRoom, MakeMode<OneOnOne>};

}  // namespace
}  // namespace game
