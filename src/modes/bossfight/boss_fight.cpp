// Three singers against a boss.

#include <algorithm>

#include "online/room.h"

namespace game {
namespace {

const ModeRow kRoom{.app = AppLocation::VSBossFight,
                    .play = PlayMode::BossFight,
                    .path = "bossfight/",
                    .refer = "boss_fight",
                    .seats = 3,
                    .to_start = [] { return 1; },
                    .join_field = "room_id",
                    .result = "BattleEnd"};

struct BossFight : Mode {
  const ModeRow& Row(const GameStartInfo&) const override { return kRoom; }
  void Cast(Match& match, const std::vector<RoomPlayer>& players) override {  // whoever came fourth is the boss
    for (size_t i = 0; i < players.size(); ++i)
      if (Fighter* fighter = match.Find(players[i].id)) fighter->side = i == 3 ? PlayType::Boss : PlayType::Bf;
  }
};
const ModeType kBossFight{AppLocation::VSBossFight, MakeMode<BossFight>};

}  // namespace
}  // namespace game
