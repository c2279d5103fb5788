// A room's battle, from its match to its result.

#include <algorithm>

#include "battle/load.h"
#include "battle/report.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/i18n.h"
#include "models/season.h"
#include "online/room.h"
#include "online/waiting.h"
#include "shell/widgets/players.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kAsksAgain = 3;           // s between two questions for the results
constexpr double kDatagramsOpen = 10'000;  // ms until the way of the datagrams must be open

// What it doesn't tell stays as it was counted here.
Tally TallyOf(Tally tally, const Json& result) {
  tally.score = result["score"].Double(tally.score);
  for (const auto& [name, judged] :
       {std::pair("perfect", InnerHitResult::Perfect), std::pair("great", InnerHitResult::Great),
        std::pair("good", InnerHitResult::Good), std::pair("miss", InnerHitResult::Miss)})
    tally.results[size_t(judged)] = static_cast<int>(result[name].Int(tally.results[size_t(judged)]));
  return tally;
}

Json DecorsByDepth(const Json& room) {
  Json decors = Json::Object{};
  for (const Json& decor : room["decors"].Items()) decors.Set(decor["depth"].String(), decor["did"]);
  return decors;
}

// The fight of two factions goes on meanwhile.
void TakeFactionRank(const Json& rank) {
  if (rank.IsNull() || !AppState::Season || !AppState::Season->Told["world_faction_rank"].IsObject()) return;
  const auto season = std::make_shared<VSSeasonModel>(*AppState::Season);
  Json standing = season->Told["world_faction_rank"];
  season->Told.Set("world_faction_rank", standing.Set("current_rank", rank));
  AppState::Season = season;
}

Task<Json> Nothing() { co_return Json(); }

}  // namespace

// Whoever was challenged or summoned arrives as a god: by himself, with an effect of his own.
PlayerInfoModel CardOf(const RoomPlayer& player, bool god) {
  PlayerInfoModel card{.User = player.user, .Relation = player.relation};
  if (player.rank.IsObject()) card.RankInfo = FromJson<VSRankModel>(player.rank);
  if (player.guild.IsObject()) card.Guild = FromJson<GuildPlayerIntroModel>(player.guild);
  if (!god) return card;
  card.User->EntryEffects = {EntryEffectModel{.EFID = EntryEffectModel::GOD_ENTRY_EFID}};
  if (card.User->BattleBFs.size() > 1) card.User->BattleBFs.resize(1);
  return card;
}

void Room::Begin(const Json& detail) {
  if (!Me()) return End(I18N::Text("vs_return_by_load_fail"));
  EndMatch();
  TakeFactionRank(detail["world_faction_rank"]);
  match = Match::Current = std::make_shared<Match>();
  match->mode = row.play;
  match->label = std::string(row.path, std::string_view(row.path).size() - 1);
  match->stage = Me()->stage;
  match->detail = Json(detail).Set("utoken", utoken_);
  const bool god = std::ranges::any_of(Players.Get(), [](const auto& player) { return !player.summoned_by.empty(); });
  match->free_touches = !row.one_on_one || god || info.by != GameStartInfo::Way::Match;
  match->room = Json::Object{{"room_id", id}, {"battle_id", battle_}, {"duty", Me()->host ? 1 : 2}};
  if (row.one_on_one) match->room.Set("decors", DecorsByDepth(Told.Get()));
  match->clock = [link = Ref(link.get())] { return link ? link->Now() : AppState::ServerTime(); };
  match->report = [room = Ref(this)](Json play) { return room ? room->Report(std::move(play)) : Nothing(); };
  match->next = [room = Ref(this)] {
    if (room && room->InBattle()) room->Place = GameLocation::PlayRoomResult;
  };
  LetLeave();
  AddFighters(detail);
  auto players = Players.Get();  // once they are back, each has to be ready anew
  for (RoomPlayer& player : players)
    if (!player.host) player.status = RoomPlayer::Preparing;
  Players = std::move(players);
  for (const PlayType side : {PlayType::Boss, PlayType::Bf})
    if (std::ranges::find(match->fighters, side, &Fighter::side) == match->fighters.end())
      match->fighters.push_back({.name = I18N::Text("vs_computer"), .side = side});
  match->shown = match->self;  // nobody yet
  match->shown = RivalToShow(*match);
}

void Room::LetLeave() {
  match->leave = [room = Ref(this)](std::exception_ptr) {
    if (room) room->GoBack();
  };
}

// One for each player who has none yet: his side as his stage says, his place as he sits.
void Room::AddFighters(const Json& detail) {
  if (detail["udp_server"].IsObject()) datagrams_ = detail["udp_server"];
  for (const RoomPlayer& player : Players.Get()) {
    if (player.id.empty() || match->Find(player.id)) continue;
    if (&player == Me()) match->self = match->fighters.size();
    const bool god = info.by == GameStartInfo::Way::Duel || !player.summoned_by.empty();
    match->fighters.push_back({.id = player.id,
                               .name = NameOf(player.user),
                               .side = player.stage.GetPlayType(),
                               .place = player.position,
                               .called = !player.summoned_by.empty(),
                               .faction = player.world_faction,
                               .card = CardOf(player, god),
                               .process = player.process,
                               .live = &player != Me() && player.live && datagrams_.IsObject()});
  }
  mode->Cast(*match, Players);
}

void Room::Loaded(const std::string& player, const Json& percent) {
  Fighter* fighter = match ? match->Find(player) : nullptr;
  if (fighter && fighter != &match->Self()) fighter->loaded = float(percent.Int()) / 100;
}

void Room::SetStart(const Json& detail) {
  const int64_t start = detail["start_ts"].Int();
  if (!match || match->start || start <= 0) return;
  loaded_.Cancel();
  match->start = start;
  match->detail.Set("is_centralized", detail["is_centralized"]);
  Tracker::Send("online_game", "game_will_start",
                {{"room_id", id},
                 {"battle_id", battle_},
                 {"start_ts", start},
                 {"sync_ts", link->Now()},
                 {"sync_state", link->Synced() ? 2 : 3},
                 {"app_location", WriteJson(row.app)},
                 {"refer", row.app == AppLocation::VSBattle ? "real_battle" : row.refer}});
}

// Told twice, after a break, it is still one result.
void Room::Settle(const Json& detail) {
  if (match && !result_) result_ = detail;
}

void Room::EndMatch() {
  load_.request_stop();
  loaded_.Cancel();
  result_.reset();
  if (match && match->live) std::exchange(match->live, nullptr)->Log();  // others may hold the match for longer
  match = nullptr;
}

void Room::TellPercent() {
  Json payload = Json::Object{{"loading_progress", percent_}};
  if (version_ > 0) payload.Set("version", version_);
  if (percent_ == 100 && match) payload.Set("client_offset", match->plan.Music());
  if (percent_ < 100 || row.one_on_one) return Send(WSMessageType::ResourceLoadUpdate, std::move(payload));
  if (loaded_.Ended()) loaded_ = Ask(WSMessageType::ResourceLoadUpdate, std::move(payload));  // else it is said again
}

Task<> Room::Load() {
  const auto loading = match;
  load_ = {};
  const std::stop_token stop = load_.get_token();
  const auto reach = [this, loading, stop](int percent) {
    if (stop.stop_requested() || percent <= percent_) return;
    percent_ = percent;
    loading->Self().loaded = float(percent) / 100;
    const double now = 1000 * UnscaledRunningTime();
    if (percent < 100 && now < percent_told_ + pause_) return;
    percent_told_ = now;
    TellPercent();
  };
  percent_ = 0;
  loaded_.Cancel();
  reach(5);
  co_await link->SyncClock();
  if (stop.stop_requested()) throw Cancelled();
  reach(15);
  const Task<> extras = mode->Load(loading, stop);
  for (size_t known = 0; known < loading->fighters.size();) {  // others may still come
    known = loading->fighters.size();
    co_await LoadMatch(loading, [reach](float share) { reach(15 + static_cast<int>(75 * share)); }, stop);
  }
  co_await extras;
  const Json& pings = loading->detail["ping_config"];
  if (pings["ip"].String().empty()) Tracker::Send("net", "latency");
  const bool others = std::ranges::any_of(loading->fighters, &Fighter::live);
  if (!loading->live && (others || (loading->plan.classes != 0 && datagrams_.IsObject())))
    loading->live =
        std::make_shared<PlayLink>(FromJson<UdpServer>(datagrams_), utoken_, loading->Self().id, row.one_on_one,
                                   pings.IsObject() ? FromJson<PingConfig>(pings) : PingConfig());
  const Task<> opened = loading->live ? loading->live->Open(stop) : Task<>();
  co_await UntilWithin(kDatagramsOpen, [&] { return opened.Ended(); }, stop);
  reach(100);
}

// Whoever has missed some hits of the others learns here what they made.
Task<Json> Room::Report(Json play) {
  const auto played = match;
  const bool ranked = row.play == PlayMode::MatchOnline;  // counts: nobody leaves it before it is settled
  const auto give_up = [this] {
    Tracker::Send("online_vs", "play_end_wait_cancel");
    if (row.one_on_one) GoBack();
    else Rooms::Instance().BackToTab();
  };
  Scope waiting =
      ShowWaiting(I18N::Text("vs_online_waiting_battle_result"), ranked ? nullptr : std::function<void()>(give_up));
  const Json record = row.play != PlayMode::PrivateRoom ? play : Json();
  play.Remove("process");
  bool told = false;
  const double began = UnscaledRunningTime();
  while (!result_ && !Over() && match == played) {
    double pause = kAsksAgain;
    try {
      co_await (told ? Ask(WSMessageType::RequestGameResult)
                     : Ask(WSMessageType::GameResultReport, Json::Object{{"result", play}}));
      const bool first = !std::exchange(told, true);
      if (first && !row.one_on_one) pause = 0;  // some tell it only to who asks
      if (first) UploadRecord(record);
    } catch (const WSCommonErrorException&) {
      if (!row.one_on_one || ranked)
        farewell_ = DialogTool::ErrorText(std::current_exception());  // there is nothing to wait for
    } catch (const std::exception&) {
      // Once more, until the link is lost.
    }
    const double again = UnscaledRunningTime() + pause;
    co_await Until([=, this] { return result_ || Over() || UnscaledRunningTime() > again; });
  }
  if (!told) UploadRecord(record);
  const auto take = [&](const std::string& who, const Json& made) {
    if (Fighter* fighter = played->Find(who); fighter && made.IsObject())
      fighter->tally = TallyOf(fighter->tally, made);
  };
  for (const RoomPlayer& player : Players.Get()) take(player.id, player.result);
  if (!result_ && !farewell_.empty()) {  // nobody knows who has won
    waiting.Close();
    played->leave = nullptr;
    Dismiss(farewell_);
  }
  if (!result_) co_return Json();
  if (row.one_on_one)
    Tracker::Send("online_vs", "play_end", {{"wait_result_time", int64_t(1000 * (UnscaledRunningTime() - began))}});
  for (const Json& made : (*result_)["scores"].Items()) take(made["player_id"].String(), made);
  if (!row.one_on_one) co_return *result_;
  Json own = Me() ? Me()->result : Json();  // there each seat has its own, but for the round after the song
  if (own.IsObject())
    for (const char* name : {"fever_start_ts", "fever_hit"}) own.Set(name, (*result_)[name]);
  co_return own;
}

}  // namespace game
