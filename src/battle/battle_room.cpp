#include "battle/battle_room.h"

#include <cmath>

#include "battle/arrivals.h"
#include "battle/live_players.h"
#include "battle/load.h"
#include "battle/report.h"
#include "foundation/sounds.h"
#include "platform/net/socket.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "playroom/frame_rates.h"
#include "shell/purse.h"
#include "shell/store_review.h"
#include "stage/backdrop.h"
#include "stage/stage_figures.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kBeats = StartPlan::kBeats;
constexpr int64_t kBreath = 800;   // ms before it
constexpr int64_t kLate = 200;     // ms
constexpr float kBelowCrowd = 56;  // where the player sings in its middle, his combo must not hide him
constexpr float kTall = 1700;      // of the canvas; else it has to be small
constexpr float kBetween = 30, kSmall = 0.7f;
constexpr float kView = 5.5f, kReach = 0.1f;  // of the camera: both singers stay on the screen, however wide

// The stage of two who face each other. Their figures are a mechanic.
class VersusStage : public PlayStage {
 public:
  VersusStage(Match& match, std::optional<Backdrop>& backdrop) : match_(match), backdrop_(backdrop) {
    StageFigures figures(match.stage, *match.assets);
    bosses_ = std::move(figures.boss);
    if (match.mode == PlayMode::BossFight) partners_ = std::move(figures.gf);
    place_.SetScale(kFarther);
    place_.SetPosition(kFloor * (1 - kFarther));
    place_.SetSorting(kBehindAll);
    beat_.Set(match.assets->chart.Bpm, IdleBeat::kLively);
    ShowPartner(0);
    if (!match.bare) backdrop_.emplace(std::move(figures.background));
    auto* camera = FindAny<StageCamera>();
    camera->reach = kReach;
    FindAny<Camera>()->size = kView;
    const auto& look = match.stage.GameConfig;
    if (!look || !look->VSAsset.Exists()) return;  // another bundle's place is meant for who sings alone
    PlaceCamera(*match.assets);
    camera->still = true;
  }
  void ChangeStage(const BeatmapAmbientModel& event) override {
    if (backdrop_) backdrop_->Show(event.BackgroundIndex);
    ShowPartner(event.GfIndex);
    const int boss = event.BossIndex;
    if (boss < 0 || size_t(boss) >= bosses_.size() || std::exchange(boss_, boss) == boss) return;
    ChangeFigure(match_, bosses_[size_t(boss)]);
  }
  void UpdateAnimation(double now) override {
    if (now > 0 && beat_.Reached(FrameTime()) && partner_) partner_->PlayIdleIfNeed();
  }
  void RefreshWith(const Note& note) override {  // she sings with the boss
    const bool rival = match_.Self().side != PlayType::Boss;
    if (partner_ && note.IsCPUCell() == rival) partner_->Answer(note);
  }

 private:
  static constexpr float kFarther = 0.7f;
  static constexpr Vec2 kFloor{-0.4f, 1.3f};  // on which the partner stands, between both sides
  static constexpr int kBehindAll = 2;
  void ShowPartner(int index) {
    if (index < 0 || size_t(index) >= partners_.size() || std::exchange(shown_partner_, index) == index) return;
    place_.DestroyChildren();
    const Object made = partners_[size_t(index)] ? partners_[size_t(index)]->Make(place_) : Object();
    partner_ = made ? MovingPart(made).Add<PartnerAnimator>() : nullptr;
  }

  Match& match_;
  std::optional<Backdrop>& backdrop_;
  std::vector<TemplatePtr> bosses_, partners_;  // the second: none but against a boss, where she stands behind all
  int boss_ = 0, shown_partner_ = -1;
  const Object place_ = Object::Make("partner");
  Ref<PartnerAnimator> partner_;
  IdleBeat beat_;
};

// What the lanes and the scores show of each hit.
struct Lights : Mechanic {
  Lights(BattleRoom& room, VersusBoard& board) : room(room), board(board) {}
  void Judged(Fighter& by, const Hit& hit, const Note* note) override {
    const bool own = &by == &room.match->Self();
    if (note) room.field->stage->RefreshWith(*note);
    if (hit.kind == Hit::Touch || (!own && room.field->hide_rival)) return;
    if (own) room.field->ShowJudgement(hit.result, hit.combo, hit.lane);
    else if (&by == &room.match->fighters[room.match->shown] && IsValidScore(hit.result))
      room.field->ShowRival(hit.lane);
    board.Answer(by, hit);
  }
  BattleRoom& room;
  VersusBoard& board;
};

Task<> Try(Task<> part) {
  try {
    co_await part;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

const SceneType<BattleRoom> kBattleRoom;

}  // namespace

BattleRoom::BattleRoom()
    : length(PlayFinishDuration(match->stage.Duration, match->assets->chart.TotalTime, match->assets->music)),
      battle(*match, match->assets->chart, length, *field) {}

Task<> BattleRoom::Start() {
  SoundManager::Instance().StopBGM();
  object.Add<FrameRates>(match->live ? "SceneOnlineVSPlayRoom" : "SceneVSPlayRoom");
  Tracker::Send("v2_battle_mode_" + match->page, "enter", {{"match_id", match->detail["match_id"]}});
  Tracker::Send("sv_game_room", "enter", match->Trace());
  field->Touched = [this](const auto& down, double now) {
    if (begun && playing) playing->Lanes(down, now);
  };
  board->Begin(*match);
  co_await LoadMatch(match, {});  // unless the loading screen did
  Guarded([this] { field->stage = std::make_unique<VersusStage>(*match, backdrop); });
  PlaceFigures(*this);
  if (Crowded(*match, match->Self().side)) {
    const bool tall = CanvasSize().y > kTall;
    judgement.SetPosition(judgement.Position() + Vec2{0, tall ? -kBelowCrowd : kBetween});
    judgement.SetScale(tall ? 1 : kSmall);
  }
  Begin(battle);
  for (const auto& [name, kind] : MechanicKind::All())
    if (kind->applies(*match)) Guarded([&] { battle.mechanics.push_back(kind->make(*this)); });
  if (!match->start) match->start = match->clock() + (match->plan.entry > 0 ? 0 : kBreath);
  if (match->plan.entry > 0) arrivals = Arrive();
}

// What every round shows: judgements, singers, live players.
void BattleRoom::Begin(Battle& round) {
  round.mechanics.push_back(std::make_unique<Lights>(*this, *board));
  round.mechanics.push_back(MakeSinging());
  if (match->live) round.mechanics.push_back(LivePlayers(round, field));
  field->Restart([this] { return double(music->PlayingTimestamp()); }, round.timeline);
  playing = &round;
}

Task<> BattleRoom::Play(Battle& round, AudioClip tune, int64_t start) {
  const Scope over([this] { Stop(); });
  field->HideJudgement(false);
  music.emplace(tune, float(round.length));
  music_at = start;
  Begin(round);
  JoinMusic();
  co_await Until([&] { return round.Over(); });
}

void BattleRoom::JoinMusic() {
  if (music_at) music->Join(double(match->clock() - *music_at));
}

// Nothing lies over the stage meanwhile.
Task<> BattleRoom::Arrive() {
  object.SetAlpha(0);
  const Scope shown([this] { FadeTo(object, 1, 0.5); });
  co_await ShowArrivals(match);
}

void BattleRoom::Frame() {
  if (!match->start || !playing || held) return;
  if (InSong()) {
    ShowCount(double(match->clock() - *match->start - match->plan.Countdown()));
    WatchNetwork();
  }
  // A sound device that had nothing to play has kept the music back, and those who sing live don't wait.
  const int64_t late = match->live && music_at ? match->clock() - *music_at - music->PlayingTimestamp() : 0;
  if (late > kLate) JoinMusic();
  playing->Frame(field->Now());
  if (!playing) return;  // the player has left it
  field->Show(playing->Visible(), playing->speed);
  if (!InSong()) return;
  board->Show(field->Now(), length);
  if (battle.Over()) End();
}

void BattleRoom::Late() {
  if (playing) field->PlayEvents();
}

// Four beats, the same for all who are in the battle, and the song enters on the fifth.
void BattleRoom::ShowCount(double since) {
  since -= double(match->plan.Music() - match->plan.Countdown() - match->plan.beats);
  if (since < 0 || begun) return;
  arrivals.Cancel();
  if (!music_at) {
    music_at = *match->start + match->plan.Music();
    JoinMusic();
  }
  const int now = int(since * kBeats / double(match->plan.beats));
  if (now < kBeats) {
    if (std::exchange(beat, now) != now) field->ShowCount(now);
    return;
  }
  begun = true;
  field->HideCount();
  mask.SetActive(false);
}

// A rival who is only a record plays on without a network. Nobody must see that.
void BattleRoom::WatchNetwork() {
  const bool was = std::exchange(reachable, NetworkReachable());
  if (was && !reachable) ++battle.breaks;
  battle.alone = board->hide_rival = field->hide_rival = !reachable;
}

// Whoever sings for a record finds the song where he has left it, once he is ready.
Task<> BattleRoom::Hold() {
  const int64_t left = std::exchange(left_at, 0);
  held = true;
  co_await match->hold(object);
  for (int i = 0; begun && i < kBeats; ++i) {
    field->ShowCount(i);
    co_await Delay(double(match->plan.beats) / kBeats);
  }
  if (begun) field->HideCount();
  held = false;
  const int64_t now = match->clock();
  *match->start += now - left;
  if (!music_at) co_return;
  music_at = begun ? now - std::llround(field->Now()) : *music_at + now - left;
  JoinMusic();
}

// The battle goes on meanwhile: who returns joins it where it is by then.
void BattleRoom::Paused(bool paused) {
  if (!playing || held) return;
  arrivals.Cancel();
  if (paused) left_at = match->clock();
  else if (match->hold && InSong() && match->start) holding = Hold();
  if (held) return;
  if (!paused) {
    JoinMusic();
    return playing->Tell([](Mechanic& m) { m.Returned(); });
  }
  playing->ReleaseAll(field->Now());
  music->Pause();
  if (!InSong()) return;
  ++battle.absences;
  match->keep(PlayOf(battle));
}

// Between two rounds nothing is on the lanes.
void BattleRoom::Stop() {
  static const std::vector<Note*> kNone;
  playing = nullptr;
  music->Stop();
  field->Leave();
  field->Show(kNone, 1);
  field->HideJudgement(true);
}

Task<> BattleRoom::End() {
  if (!InSong()) co_return;
  const Json play = PlayOf(battle);
  if (match->fighters.size() > 2)
    Tracker::Send("v2_battle_mode_" + match->page, "idle_click_count", {{"idle_click_count", battle.clicks}});
  match->keep(play);
  match->played = play;
  match->played.Remove("process");
  StoreReview::CountPlay(100 * float(std::min(battle.Share(), 1.)));
  Stop();
  waiting.SetActive(!match->live);  // a room says it in a dialog
  {
    const Scope running = Purse::Running();
    match->result = co_await match->report(play);
    Guarded([this] { Credit(match->result); });
  }
  waiting.SetActive(false);
  if (!match->leave) co_return;  // without a result
  std::vector<Task<>> ends;
  battle.Tell([&](Mechanic& m) { ends.push_back(m.Ended(match->result)); });
  for (const Task<>& end : ends) co_await Try(end);
  for (const auto& mechanic : battle.mechanics) co_await Try(mechanic->Bow(match->result));
  co_await ADHelper::Watch(ADPlacement::passive);
  if (match->leave) match->next();  // else he has left, and the next scene is coming
}

}  // namespace game
