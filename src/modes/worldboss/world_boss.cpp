// Nine singers against one who has heard everything: matched, or of one guild.

#include <algorithm>

#include "battle/match.h"
#include "foundation/i18n.h"
#include "modes/worldboss/fight.h"
#include "modes/worldboss/periods.h"
#include "net/app_config_manager.h"

namespace game {
namespace {

constexpr int64_t kShowsClasses = 3000;  // ms before the count
constexpr ConfigKey<bool> kTouches{"idle_click_enable", true};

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
                     .of_guild = true,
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
    for (Fighter& fighter : match.fighters) {
      if (fighter.id.empty()) continue;
      fighter.side = PlayType::Bf;
      if (fighter.card.User)
        fighter.card.User->EntryEffects = {EntryEffectModel{.EFID = EntryEffectModel::WORLDBOSS_EFID}};
    }
    match.page = "world_boss_game_room";
    match.free_touches = kTouches();
    match.plan.classes = asks["play_mode"].Int() == 1 ? kShowsClasses : 0;
    const auto me = std::ranges::find(players, match.Self().id, &RoomPlayer::id);
    SetPoints(match, me == players.end() ? 0 : me->player_class);
    if (SingersOf(match, PlayType::Boss) > 0) return;  // another singer has joined
    const Json& told = match.detail["world_boss"];
    Fighter boss{.name = I18N::Text("vs_computer"), .side = PlayType::Boss};
    if (told["boss"].IsObject()) {
      const auto figure = FromJson<RoleModel>(told["boss"]);
      boss.name = figure.Title;
      boss.card.User = UserModel{.ScreenName = figure.Title, .BF = figure};
    }
    match.fighters.push_back(std::move(boss));
  }
  // With each who goes the server may ask for less.
  void Heard(Room& room, const Message& message) override {
    const bool leaves = message.type == WSMessageType::PlayerExit || message.type == WSMessageType::PlayerExit_Timeout;
    const Json& goals = message.payload["event_detail"]["win_conditions"];
    if (!room.match || !leaves || !goals.IsArray()) return;
    room.match->detail.Set("world_boss", Json(room.match->detail["world_boss"]).Set("win_conditions", goals));
    if (room.match->plan.classes == 0) SetPoints(*room.match, 0);
  }
};

// A guild sings on until the next one comes, however often its members have sung alone.
std::optional<GameStartInfo> Today() {
  const auto periods = WorldBossPeriods();
  const int64_t now = AppState::ServerTime();
  const WorldBossPeriod* latest = LatestOnBoards(periods, now);
  const auto guild = AppState::Guild.Get();
  if (!latest || !guild || (latest->Runs(now) && latest->season != AppState::SeasonID())) return {};
  return WorldBossRoom(*latest, guild->GuildID);
}
const ModeType kWorldBoss{AppLocation::VSWorldBoss, MakeMode<WorldBoss>, "world_boss", Today};

}  // namespace
}  // namespace game
