// Three against three, for the two sides of a season: found by a search, or with the own guild in a room.

#include "foundation/i18n.h"
#include "models/player.h"
#include "modes/teamvs/sides.h"
#include "net/app_dynamic_config_manager.h"
#include "online/room.h"
#include "platform/tree/view.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

const ModeRow kSearch{.app = AppLocation::TeamVS,
                      .play = PlayMode::TeamVS,
                      .path = "teamvs/",
                      .refer = "team_vs",
                      .seats = 6,
                      .link = {.first = LinkRules::Until::Open},
                      .result = "BattleEnd",
                      .home = [] { ShowTeamVS(); },
                      .closed = TextKey("team_vs_closed")};
const ModeRow kCalled{.app = AppLocation::TeamVS,
                      .play = PlayMode::TeamVS,
                      .path = "teamvs/",
                      .refer = "team_vs",
                      .seats = 6,
                      .result = "BattleEnd"};
const ModeRow kGuild{.app = AppLocation::TeamVS,
                     .play = PlayMode::TeamVS,
                     .path = "teamvs/",
                     .refer = "team_vs",
                     .seats = 3,
                     .to_start = [] { return 3; },
                     .of_guild = true,
                     .link = {.says_join = true},
                     .result = "BattleEnd"};

struct TeamVS : Mode {
  const ModeRow& Row(const GameStartInfo& info) const override {
    if (info.by == GameStartInfo::Way::Summoned) return kCalled;
    return info.by == GameStartInfo::Way::Match ? kSearch : kGuild;
  }
  void Cast(Match& match, const std::vector<RoomPlayer>& players) override {
    for (const RoomPlayer& player : players)
      if (Fighter* fighter = match.Find(player.id)) fighter->side = player.faction == 0 ? PlayType::Boss : PlayType::Bf;
    for (const auto& [side, faction] : {std::pair(PlayType::Boss, 0), std::pair(PlayType::Bf, 1)})
      match.sides[side] = {.name = SideName(faction), .color = SideColor(faction), .border = SideBorder(faction)};
    match.room.Set("faction", match.Self().side == PlayType::Boss ? 0 : 1);
    match.page = "multiplayer_battle_game_room";
    match.by_score = true;
  }
};

// Only guilds open rooms.
GameStartInfo RoomFor(const std::string& guild, const std::string& period, int side) {
  return {.mode = AppLocation::TeamVS,
          .by = GameStartInfo::Way::Room,
          .asks = Json::Object{{"guild_id", guild}, {"period_id", period}, {"faction", side}},
          .begins = Json::Object{{"team_vs", Json::Object{{"period_id", period}, {"faction", side}}}}};
}
std::optional<GameStartInfo> Today() {
  const auto now = TeamVSEntry::Now();
  const auto guild = AppState::Guild.Get();
  return now && guild ? std::optional(RoomFor(guild->GuildID, now->period, kAnySide)) : std::nullopt;
}
Task<std::optional<GameStartInfo>> AskForSide(GameStartInfo room) {
  const auto side = co_await ChooseSide();
  if (!side) co_return std::nullopt;
  co_return RoomFor(room.asks["guild_id"].String(), room.asks["period_id"].String(), *side);
}
const ModeType kTeamVS{AppLocation::TeamVS, MakeMode<TeamVS>, "team_vs", Today, AskForSide, SideName};

// A draw counts as a win.
bool NotLost(const Match& match) { return match.result["result"].Int() != 0; }
void AddOutcome(Object more, const Match& match) {
  const int own = match.fighters[match.self].side == PlayType::Boss ? 0 : 1;
  const Text line(MakeLayout("TeamVSOutcome", more));
  line = SideText(NotLost(match) ? &TeamVSTermModel::Win : &TeamVSTermModel::Lose, own);
  line.SetColor(SideColor(own));
  const Object season = more.GetAbove<View>()->object.FindBelow("season");
  season.SetAlpha(0.3f);  // behind many rows
  PaintSides(TeamScreen::End, season);
}
const BattleEndRow kEnd{PlayMode::TeamVS, "multiplayer_battle_end",
                        AppDynamicConfigManager::TryGetTeamVSRewardDescValue, NotLost, AddOutcome};

}  // namespace
}  // namespace game
