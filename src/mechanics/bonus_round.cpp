#include "mechanics/bonus_round.h"

#include <algorithm>

#include "battle/load.h"
#include "content/remote_resource.h"
#include "mechanics/gods.h"
#include "models/season.h"
#include "platform/data/files.h"
#include "platform/tree/tween.h"
#include "songs/song_files.h"

namespace game {
namespace {

constexpr int kLead = 1500;                           // ms by which all notes of a round come later than in its file
constexpr double kCoinsEnd = 3000, kBlowsEnd = 1000;  // ms from the end of its chart on

// The older form has a single round.
Json RoundsOf(const Json& race) {
  if (race["fevers"].IsObject()) return race["fevers"];
  const Json& only = race["fever"];
  return only.IsObject() ? Json(Json::Object{{only["id"].String(), only}}) : Json(Json::Object{});
}

Task<BeatmapModel> LoadRound(StageMetaModel stage, Json round) {
  stage.Beatmap = FromJson<RemoteLocationModel>(round["beatmap"]);
  BeatmapModel chart = co_await FetchBPMAsync(stage);
  for (BeatmapActionModel& note : chart.Actions) note.ts += kLead;
  if (chart.TotalTime <= 0) chart.TotalTime = std::max(int(round["duration"].Int()), 1000);
  co_return chart;
}

Task<> Load(std::shared_ptr<Match> match) {
  const Json race = match->stage.GameConfig ? match->stage.GameConfig->RaceCoinModel : Json();
  auto& charts = match->loaded.Of<BonusCharts>();
  const bool wanted = !FestivalOf(*match).empty() || match->mode == PlayMode::WorldBoss || AgainstGod(*match);
  const Json told = RoundsOf(race);
  if (charts || !wanted || (!race["note_config"].IsArray() && told.Members().empty())) co_return;
  charts = std::make_shared<BonusCharts>();
  for (const Json& note : race["note_config"].Items())
    charts->coins.emplace(int(note["ts"].Int()), BeatmapActionModel{.keyValue = int(note["key"].Int())}.GetKey());
  if (!told.Members().empty()) charts->first = told.Members().front().first;
  std::vector<std::pair<std::string, Task<std::optional<BeatmapModel>>>> rounds;
  for (const auto& [id, round] : told.Members())
    if (round["beatmap"].IsObject()) rounds.emplace_back(id, DropError(LoadRound(match->stage, round)));
  for (const auto& [id, load] : rounds) {
    const auto round = co_await load;
    if (round && !round->Actions.empty()) charts->rounds.emplace(id, *round);
  }
  if (charts->rounds.empty()) co_return;
  const bool blows = match->mode == PlayMode::WorldBoss;
  for (const char* tune : {blows ? "damage_round" : "coin_round", blows ? "damage_round_higher" : nullptr})
    if (tune) charts->tunes.push_back(co_await LoadAudio(ContentDirectory() + "/music/" + tune + ".mp3"));
}
const MatchLoad kLoad(Load);

// What somebody did in it, at the times at which its notes come.
std::shared_ptr<const HitRecord> RecordOf(const Fighter& fighter, const std::string& round) {
  if (!fighter.record) return nullptr;
  const auto sung = fighter.record->bonus.find(round);
  if (sung == fighter.record->bonus.end()) return nullptr;
  auto record = std::make_shared<HitRecord>(*sung->second);
  for (HitRecord::Action& action : record->actions)
    for (int HitRecord::Action::* time :
         {&HitRecord::Action::ts, &HitRecord::Action::ts_hit_offset, &HitRecord::Action::ts_hit_end})
      if (action.*time > 0) action.*time += kLead;
  return record;
}

// Meanwhile a match has only those singers, and shows one of them.
Scope Cast(std::shared_ptr<Match> match, const BonusRound& round) {
  std::vector<std::shared_ptr<const HitRecord>> before;
  for (size_t i = 0; i < match->fighters.size(); ++i) {
    Fighter& fighter = match->fighters[i];
    const bool sings = std::ranges::find(round.singers, i) != round.singers.end();
    before.push_back(std::exchange(fighter.record, sings ? RecordOf(fighter, round.chart) : nullptr));
  }
  const size_t shown = round.shown == match->self ? match->shown : round.shown;
  return Scope([match, before, was = std::exchange(match->shown, shown)] {
    match->shown = was;
    for (size_t i = 0; i < before.size(); ++i) match->fighters[i].record = before[i];
  });
}

class RoundTitle : public View {
 public:
  void Show(const std::string& text) {
    title = text;
    title.SetScale(1.4f);
    ScaleTo(title, 1, 0.15, Ease::OutCubic).Hold(1.2).Next(FadeTo(title, 0, 0.25));
  }

 private:
  Text title = ui("title");
};

}  // namespace

std::string FestivalOf(const Match& match) {
  const bool has_part = match.season && match.mode != PlayMode::Trial;
  return has_part ? match.season->Told["activity"]["activity_id"].String() : "";
}

Task<> Sing(BattleRoom& room, BonusRound round, std::unique_ptr<Mechanic> listener) {
  const std::shared_ptr<Match> match = room.match;
  const auto charts = match->loaded.Of<BonusCharts>();
  if (charts && round.chart.empty()) round.chart = charts->first;
  if (!charts || !charts->rounds.contains(round.chart)) co_return;
  BeatmapModel chart = charts->rounds[round.chart];
  const bool joins = std::ranges::find(round.singers, match->self) != round.singers.end();
  for (BeatmapActionModel& note : chart.Actions)  // his own, or those that he watches
    note.hitType = joins ? int(HitType::ALL) : int(NotesOf(Opposite(match->Self().side)));
  const double end = match->mode == PlayMode::WorldBoss ? kBlowsEnd : kCoinsEnd;
  const double length = chart.TotalTime + end - kAfterSong;

  const Scope cast = Cast(match, round);
  Battle battle(*match, std::move(chart), length, *room.field, Battle::Bonus);
  const AudioClip& tune = charts->tunes[std::min(size_t(match->rounds++), charts->tunes.size() - 1)];
  for (Note& note : battle.timeline.notes) note.coin = round.coins;
  battle.mechanics.push_back(std::move(listener));
  auto* title = Open<RoundTitle>(room.object.FindBelow("hud"));
  title->Show(round.title);
  const Scope gone([title = title->object] { title.Destroy(); });
  co_await room.Play(battle, tune, round.start);
}

}  // namespace game
