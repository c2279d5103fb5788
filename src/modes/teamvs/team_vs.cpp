// Three against three, for the two sides of a season: found by a search, or with the own guild in a room.

#include "foundation/i18n.h"
#include "modes/teamvs/sides.h"
#include "net/app_dynamic_config_manager.h"
#include "online/room.h"
#include "platform/draw/draw.h"
#include "platform/tree/view.h"
#include "shell/season.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

const ModeRow kSearch{.app = AppLocation::TeamVS,
                      .play = PlayMode::TeamVS,
                      .path = "teamvs/",
                      .refer = "team_vs",
                      .seats = 6,
                      .link = {.first = LinkRules::Until::Open},
                      .result = "BattleEnd"};
const ModeRow kGuild{.app = AppLocation::TeamVS,
                     .play = PlayMode::TeamVS,
                     .path = "teamvs/",
                     .refer = "team_vs",
                     .seats = 6,
                     .to_start = [] { return 3; },
                     .link = {.says_join = true},
                     .result = "BattleEnd"};

struct TeamVS : Mode {
  const ModeRow& Row(const GameStartInfo& info) const override {
    return info.asks["guild_id"].IsNull() ? kSearch : kGuild;
  }
  void Cast(Match& match, const std::vector<RoomPlayer>& players) override {
    for (const RoomPlayer& player : players)
      if (Fighter* fighter = match.Find(player.id)) fighter->side = player.faction == 0 ? PlayType::Boss : PlayType::Bf;
    match.sides[PlayType::Boss].name = SideName(0);
    match.sides[PlayType::Bf].name = SideName(1);
    match.page = "multiplayer_battle_game_room";
  }
};

GameStartInfo RoomIn(const std::string& period) {
  return {.mode = AppLocation::TeamVS,
          .by = GameStartInfo::Way::Room,
          .asks = Json::Object{{"period_id", period}, {"faction", kAnySide}},
          .begins = Json::Object{{"team_vs", Json::Object{{"period_id", period}, {"faction", kAnySide}}}}};
}
GameStartInfo Invited(const Json& invitation) {
  GameStartInfo info = RoomIn(invitation.Path("team_vs.period_id").String());
  info.asks.Set("faction", invitation.Path("team_vs.faction").Int(kAnySide));
  info.asks.Set("guild_id", invitation.Path("guild.guild_id"));
  return info;
}
std::optional<GameStartInfo> Today() {
  const auto now = TeamVSEntry::Now();
  return now ? std::optional(RoomIn(now->period)) : std::nullopt;
}
const ModeType kTeamVS{AppLocation::TeamVS, MakeMode<TeamVS>, Invited, Today};

// A draw counts as a win.
bool NotLost(const Match& match) { return match.result["result"].Int() != 0; }
void AddOutcome(Object more, const Match& match) {
  const int own = match.fighters[match.self].side == PlayType::Boss ? 0 : 1;
  const Text line(MakeLayout("TeamVSOutcome", more));
  line = SideText(NotLost(match) ? &TeamVSTermModel::Win : &TeamVSTermModel::Lose, own);
  line.SetColor(SideColor(own));
}
const BattleEndRow kEnd{PlayMode::TeamVS, "multiplayer_battle_end",
                        AppDynamicConfigManager::TryGetTeamVSRewardDescValue, NotLost, AddOutcome};

}  // namespace

// --- the sides ---

std::optional<TeamVSEntry> TeamVSEntry::Now() {
  auto entry = Seasons::Told<TeamVSEntry>("team_vs_entry");
  const bool open = entry && !entry->period.empty() && (entry->closes == 0 || AppState::ServerTime() < entry->closes);
  return open ? entry : std::nullopt;
}

static TeamVSTermModel Terms() {
  return AppDynamicConfigManager::TryGetTeamVSTermModel(AppState::SeasonID()).value_or(TeamVSTermModel());
}

std::string SideName(int faction) {
  const auto terms = Terms();
  const auto side = terms.Faction.find(std::to_string(faction));
  if (side != terms.Faction.end() && !side->second.Name.empty()) return side->second.Name;
  if (faction == kAnySide) return "";
  return I18N::Text(faction == 0 ? "team_vs_left" : "team_vs_right");
}

Color SideColor(int faction) {
  const auto terms = Terms();
  const auto side = terms.Faction.find(std::to_string(faction));
  const Color plain = StyleColor(faction == 0 ? "lane3" : "lane2");
  return side == terms.Faction.end() ? plain : ParseColor(side->second.Color).value_or(plain);
}

std::string SideText(std::string TeamVSTermModel::* text, int faction) {
  if (faction == kAnySide) return I18N::Text("team_vs_any");
  const std::string said = Terms().*text;
  return said.empty() ? SideName(faction) : LocalizationManager::ReplacePlaceHolder(said, {SideName(faction)});
}

}  // namespace game
