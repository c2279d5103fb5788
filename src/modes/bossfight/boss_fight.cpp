// Three singers against a boss.

#include <algorithm>

#include "battle/goal.h"
#include "online/room.h"
#include "versus/results/battle_end.h"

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

// Against a player it is enough that one of the conditions is met.
bool Won(const Match& match) {
  const auto reached = Reached(match);
  const bool against_player =
      std::ranges::any_of(match.fighters, [](const Fighter& f) { return f.side == PlayType::Boss && !f.id.empty(); });
  return against_player ? std::ranges::any_of(reached, &std::pair<std::string, bool>::second)
                        : match.result["result"].Int() != 0;
}
const BattleEndRow kEnd{PlayMode::BossFight,
                        "boss_fight_end_page",
                        AppDynamicConfigManager::TryGetBossFightRewardDescValue,
                        Won,
                        nullptr,
                        "boss_assault_end_page"};

}  // namespace
}  // namespace game
