// Nine singers against one who has heard everything: matched, or of one guild.

#include <algorithm>

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "modes/worldboss/fight.h"
#include "modes/worldboss/periods.h"

namespace game {
namespace {

constexpr int64_t kShowsClasses = 3000;  // ms before the count

const ModeRow kMatched{.app = AppLocation::VSWorldBoss,
                       .play = PlayMode::WorldBoss,
                       .path = "worldboss/",
                       .refer = "world_boss",
                       .seats = 9,
                       .link = {.first = LinkRules::Until::Open},
                       .result = "BattleEnd"};
const ModeRow kGuild{.app = AppLocation::VSWorldBoss,
                     .play = PlayMode::WorldBoss,
                     .path = "worldboss/",
                     .refer = "world_boss",
                     .seats = 9,
                     .to_start = [] { return AppState::SeasonID() > 15 ? 5 : 9; },
                     .link = {.says_join = true},
                     .starts = WSMessageType::RoomHostStart,
                     .strict = true,
                     .result = "BattleEnd"};

struct WorldBoss : Mode {
  const ModeRow& Row(const GameStartInfo& info) const override {
    return info.by == GameStartInfo::Way::Match ? kMatched : kGuild;
  }
  // All come up on the same wave, and the boss sings by itself.
  void Cast(Match& match, const std::vector<RoomPlayer>& players) override {
    for (Fighter& fighter : match.fighters)
      if (fighter.card.User)
        fighter.card.User->EntryEffects = {EntryEffectModel{.EFID = EntryEffectModel::WORLDBOSS_EFID}};
    const Json& told = match.detail["world_boss"];
    if (!told["health_info"].IsNull()) match.plan.classes = kShowsClasses;
    const auto me = std::ranges::find(players, match.Self().id, &RoomPlayer::id);
    if (!match.points) SetPoints(match, me == players.end() ? 0 : me->player_class);
    if (SingersOf(match, PlayType::Boss) > 0) return;  // another singer has joined
    Fighter boss{.name = I18N::Text("vs_computer"), .side = PlayType::Boss};
    if (told["boss"].IsObject()) {
      const auto figure = FromJson<RoleModel>(told["boss"]);
      boss.name = figure.Title;
      boss.card.User = UserModel{.ScreenName = figure.Title, .BF = figure};
    }
    match.fighters.push_back(std::move(boss));
  }
};

// By a member of the player's guild.
GameStartInfo Invited(const Json& invitation) {
  GameStartInfo info{.asks = invitation["world_boss"]};
  info.asks.Set("guild_id", invitation["guild"]["guild_id"]);
  info.begins =
      Json::Object{{"world_boss", Json::Object{{"id", info.asks["id"]}, {"period_id", info.asks["period_id"]}}}};
  return info;
}
std::optional<GameStartInfo> Today() {
  const auto periods = WorldBossPeriods();
  const int64_t now = AppState::ServerTime();
  const WorldBossPeriod* next = NextToPlay(periods, now);
  const auto guild = AppState::Guild.Get();
  if (!next || next->At(now) != WorldBossPeriod::During || !guild) return {};
  return WorldBossRoom(*next, guild->GuildID);
}
const ModeType kWorldBoss{AppLocation::VSWorldBoss, MakeMode<WorldBoss>, Invited, Today};

}  // namespace
}  // namespace game
