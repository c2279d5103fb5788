#include "modes/bossfight/boss_fight.h"

#include <algorithm>

#include "content/remote_resource.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "net/network_helper.h"
#include "shell/season.h"
#include "social/guild/guild.h"
#include "songs/song_files.h"
#include "versus/hub/linked_dialog.h"
#include "versus/hub/season_modes.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

constexpr double kPause = 5, kLongest = 120;  // s between two looks for the next week's bosses

const ModeRow kFight{.app = AppLocation::VSBossFight,
                     .play = PlayMode::BossFight,
                     .path = "bossfight/",
                     .refer = "boss_fight",
                     .seats = 3,
                     .to_start = [] { return 1; },
                     .by_room_id = true,
                     .result = "BattleEnd"};
const ModeRow kGodSlaying{.app = AppLocation::GuildGodSlaying,
                          .play = PlayMode::BossFight,
                          .path = "godslaying/",
                          .refer = "guild_god_slaying",
                          .seats = 3,
                          .to_start = [] { return 3; },
                          .of_guild = true,
                          .by_room_id = true,
                          .result = "BattleEnd"};

// A god who was called stays for one battle.
ModeRow Once(ModeRow row) {
  row.to_start = nullptr;
  return row;
}
const ModeRow kCalled = Once(kFight), kCalledToSleep = Once(kGodSlaying);

const GameStartInfo kRoom{.mode = AppLocation::VSBossFight, .by = GameStartInfo::Way::Room};

// Once it closes, the next bosses will be news.
Period Now() {
  const Period now = PeriodOf(Seasons::Told<ClosePeriod>("boss_fight_entry"));
  if (now.state != Period::Open) HintTagHelper::CurrentModel.weeklyBossShowed = false;
  return now;
}
std::optional<GameStartInfo> Today() { return Now().state == Period::Open ? std::optional(kRoom) : std::nullopt; }
Task<> Enter() { co_await Rooms::Instance().Enter(kRoom); }
const LinkedDialog kLink{"bossfight", [](const BusEvent& jump) {
                           BusEvent link = jump;
                           BossFight::wanted =
                               RoleModel{.Rid = link.QueryParams["boss_rid"], .Title = link.QueryParams["boss_name"]};
                           if (BossFight::wanted->Rid.empty() || BossFight::wanted->Title.empty())
                             BossFight::wanted.reset();
                           Enter();
                         }};
const SeasonMode kButton{"bossfight", "DrawnBossFight", TextKey("boss_fight"), Now, Enter};

const ModeType kBossFightMode{AppLocation::VSBossFight, MakeMode<BossFight>, nullptr, Today};

// Whoever opens the room of a guild calls the god.
const Json& GodOfGuild() { return Guild::Instance().Detail.Now->modes["god_slaying"]; }
int PriceOfGod() { return static_cast<int>(GodOfGuild().Path("use_relics.0").Int()); }
std::optional<GameStartInfo> GuildRoom() {
  if (!AppState::Guild.Get() || PriceOfGod() <= 0) return std::nullopt;
  return GameStartInfo{.mode = AppLocation::GuildGodSlaying,
                       .by = GameStartInfo::Way::Room,
                       .asks = Json::Object{{"guild_id", Guild::Id()}},
                       .begins = Json::Object{{"relics", PriceOfGod()}}};
}
Task<std::optional<GameStartInfo>> PayForGod(GameStartInfo room) {
  const int own = AppState::Relics;
  if (own >= PriceOfGod()) co_return room;
  Prompt::Alert(I18N::TextWithArgs("relic_need_to_host", {std::to_string(PriceOfGod()), std::to_string(own)}));
  co_return std::nullopt;
}
const ModeType kGodSlayingMode{AppLocation::GuildGodSlaying, MakeMode<BossFight>, nullptr, GuildRoom, PayForGod};

// Against a player it is enough that one of the conditions is met.
bool Won(const Match& match) {
  const auto reached = Reached(match);
  return PlayerIsBoss(match) ? std::ranges::any_of(reached, &std::pair<std::string, bool>::second)
                             : match.result["result"].Int() != 0;
}
const BattleEndRow kEnd{PlayMode::BossFight,
                        "boss_fight_end_page",
                        AppDynamicConfigManager::TryGetBossFightRewardDescValue,
                        Won,
                        nullptr,
                        "boss_assault_end_page"};

}  // namespace

void BossAssault::Json(JsonFields& f) {
  f("round_task_reset_ts", round_task_reset_ts)("win_tasks", win_tasks)("round_tasks", round_tasks);
  f("description", description);
}
void BossRound::Json(JsonFields& f) {
  f("bosses", bosses)("description", description)("boss_assault", assault)("refresh_ts", refresh_ts);
}

bool PlayerIsBoss(const Match& match) {
  return std::ranges::any_of(
      match.fighters, [](const Fighter& fighter) { return fighter.side == PlayType::Boss && !fighter.id.empty(); });
}

bool SingTogether(const Match& match, const WinCondition& goal) {
  return PlayerIsBoss(match) ? goal.type == WinCondition::TotalScore : goal.type != WinCondition::OneScore;
}

int BossFightPoints(const Match& match, const WinCondition& goal, PlayType side) {
  const bool together = SingTogether(match, goal);
  int all = 0, best = 0;
  for (const Fighter& fighter : match.fighters) {
    if (fighter.side != side) continue;
    all += fighter.tally.Points();
    best = std::max(best, fighter.tally.Points());
  }
  if (side == PlayType::Bf) return together ? all : best;
  if (PlayerIsBoss(match)) return together ? best * 5 / 2 : best;
  return static_cast<int>(int64_t{goal.value} * best / std::max(match.FullScore(), 1));
}

BossFight* BossFight::In(const Room& room) { return dynamic_cast<BossFight*>(room.mode.get()); }

const ModeRow& BossFight::Row(const GameStartInfo& info) const {
  const bool slaying = info.mode == AppLocation::GuildGodSlaying;
  if (info.by == GameStartInfo::Way::Summoned) return slaying ? kCalledToSleep : kCalled;
  return slaying ? kGodSlaying : kFight;
}

void BossFight::Joined(const Json& reply) {
  room_ = reply["room"]["id"].String();
  const Json& told = reply["god_slaying"].IsObject() ? reply["god_slaying"] : GodOfGuild();
  if (told.IsObject()) god = FromJson<SummonEntry>(told);
  if (!reply["boss_fight"].IsObject()) return;
  round = FromJson<BossRound>(reply["boss_fight"]);
  follow_ = Follow();
}

// A week may end while players sit here. What doesn't come is asked for ever more rarely.
Task<> BossFight::Follow() {
  for (double pause = kPause;; pause = std::min(2 * pause, kLongest)) {
    const int64_t due = round->refresh_ts;
    co_await Until([due] { return due > 0 && due <= AppState::ServerTime(); });
    co_await Refresh();
    if (round->refresh_ts > due) pause = kPause / 2;
    else co_await Delay(1000 * pause);
  }
}

Task<> BossFight::Refresh() {
  Json body = Json::Object{{"season_id", AppState::SeasonID()}, {"room_id", room_}};
  const int64_t due = round->refresh_ts;
  if (due > 0 && due <= AppState::ServerTime()) body.Set("refresh_ts", due);
  try {
    const Json reply = co_await NetworkHelper::TrySimplePostRequestAsync<Json>("/korvandel/battle/bossfight/info", {},
                                                                               std::move(body));
    if (reply["boss_fight"].IsObject()) round = FromJson<BossRound>(reply["boss_fight"]);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

// A summoned god is the boss only where gods are sung to sleep, else he helps. Without one the fourth player is.
void BossFight::Cast(Match& match, const std::vector<RoomPlayer>& players) {
  const bool slaying = match.label == "godslaying";
  const auto is_god = [](const RoomPlayer& player) { return !player.summoned_by.empty(); };
  const bool god = std::ranges::any_of(players, is_god);
  for (size_t i = 0; i < players.size(); ++i)
    if (Fighter* fighter = match.Find(players[i].id))
      fighter->side = (god ? slaying && is_god(players[i]) : i == 3) ? PlayType::Boss : PlayType::Bf;
  const auto conditions = GoalOf(match).conditions;
  match.points = [goal = conditions.empty() ? WinCondition() : conditions.front()](const Match& now, PlayType side) {
    return BossFightPoints(now, goal, side);
  };
  match.by_score = true;
  match.page = slaying ? "god_slay_game_room" : PlayerIsBoss(match) ? "boss_assault_game_room" : "boss_fight_game_room";
  was_boss = match.Self().side == PlayType::Boss;
  others_ = match.stage;
  if (!PlayerIsBoss(match)) return;
  for (const RoomPlayer& player : players)
    if (const Fighter* fighter = match.Find(player.id); fighter && fighter->side != match.Self().side)
      others_ = player.stage;
}

// Nobody sings the boss: the computer does, and looks like him. Of one whom the server doesn't name the song tells.
Task<> BossFight::Load(std::shared_ptr<Match> match, std::stop_token stop) {
  auto boss = GoalOf(*match).boss;
  const StageMetaModel& stage = match->stage;
  if (boss && boss->HeadIcon.URL().empty() && stage.ProgressIcon) boss->HeadIcon = stage.ProgressIcon->Light;
  for (Fighter& fighter : match->fighters) {
    if (!fighter.id.empty() || fighter.side != PlayType::Boss) continue;
    if (boss) fighter.card.User = UserModel{.ScreenName = boss->Title, .BF = boss, .BattleBFs = {boss}};
    const std::string name = boss ? boss->Title : stage.BossName;
    if (!name.empty()) fighter.name = name;
  }
  if (others_.Beatmap.URLStr == match->stage.Beatmap.URLStr) co_return;
  if (const auto chart = co_await DropError(FetchBPMAsync(others_, nullptr, false, stop)))
    match->loaded.Of<OtherChart>() = std::make_shared<OtherChart>(*chart);
}

}  // namespace game
