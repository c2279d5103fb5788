// The room of a single-player play: free songs, stories and role challenges.

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/screen_helpers.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "platform/tree/pool.h"
#include "platform/tree/scene.h"
#include "playroom/camera.h"
#include "playroom/core/solo_play.h"
#include "playroom/countdown.h"
#include "playroom/lane_touches.h"
#include "playroom/next_scene.h"
#include "playroom/note_field.h"
#include "playroom/play_report.h"
#include "playroom/play_stage.h"
#include "playroom/play_tracker.h"
#include "playroom/play_widgets.h"
#include "playroom/revive.h"
#include "shell/beginner_guider_helper.h"
#include "shell/result_reports.h"
#include "shell/scene_helper.h"
#include "songs/play_room_center.h"
#include "songs/song_files.h"
#include "songs/songs_manager.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {
using namespace platform;

constexpr int kReviveSeconds = 5;         // until the offer can be declined
constexpr double kFirstSeconds = 15'000;  // ms, see TellFirstSeconds

// Goes back to its pool some time after it was shown.
class TransientNode : public Component {
  void Shown() override {
    Invoke("back", 1.5, [this] { GiveBack(object); });
  }
};
const LayoutComponent<TransientNode> kTransientNode("TransientNode");

class PlayRoom : public View, SoloRoom {
  PlayRoomCenter& center = PlayRoomCenter::Instance();
  const StageMetaModel stageMeta = center.CurrentPlayingStageModel().value_or(StageModel()).MetaModel;
  const float finishDuration = center.PlayFinishDuration();

  Object field = ui("field"), hud = ui("hud"), transientNodeContainer = ui("transientNodeContainer");
  Object mask = ui("maskSprite"), pauseNode = ui("pauseNode");
  Object reviveContainer = ui("reviveCountdownContainer"), fallen = ui("fallen");
  Text scoreNumLabel = ui("scoreNumLabel"), countDown = ui("countDown"), reviveNumber = ui("reviveNumber");
  Button pause = ui("pause"), startButton = ui("startButton"), restart = ui("restart"), quit = ui("quit");
  Button reviveADButton = ui("reviveADButton"), reviveClose = ui("close");

  KeysContainer* keys = Object(ui("keys")).Add<KeysContainer>();
  NoteField* notes = Object(ui("notes")).Add<NoteField>();
  PlayRoomResultNodes* resultNodes = Object(ui("resultNodes")).Add<PlayRoomResultNodes>();
  PlayRoomTime* playRoomTime = hud.Add<PlayRoomTime>();
  PlayRoomHealth* playRoomHealth = hud.Add<PlayRoomHealth>();
  GameCameraPresenter* cameraPresenter = Object::Make("MainCamera").Add<GameCameraPresenter>();
  std::unique_ptr<PlayStage> stage;

  SoloPlay play{center.Resources ? center.Resources->beatmapModel : BeatmapModel(), Setup(), *this};
  CountdownSpritePresenter startCountdown, reviveCountdown;
  PlayRoomLaneTouches::Lanes lanes{};
  double now = 0;  // of the last frame or touch, ms of music time
  size_t nextAmbient = 0;
  bool isBegin = false, released = false;

  SoloSetup Setup() const {
    SoloSetup setup{.side = center.GameType, .hp = center.Hp, .length = finishDuration};
    if (center.CurrentPlayMode == PlayMode::RoleChallenge)
      setup.challenge = ChallengeRules{.difficulty = stageMeta.CurrentDifficulty(),
                                       .miss_reduce_hp = AppConfigManager::GetMissReduceHp()};
    return setup;
  }

  // The song of the story that comes after this one, if any.
  const StageModel* Next() const {
    const bool story = center.CurrentPlayMode == PlayMode::Story && center.currentStoryModel;
    return story ? center.currentStoryModel->NextStageModelForSid(stageMeta.Sid) : nullptr;
  }

  void Created() override {
    PlayTracker::Trace("stage_awake_started");
    InputHelper::OpenMultiTouch();
    SoundManager::Instance().StopBGM();
    scoreNumLabel.part()->style.fixed_digits = true;
    const auto skin = center.Asset<GamePadAppearanceConfig>();
    keys->InitKeysContainer(skin ? *skin : GamePadAppearanceConfig::Default());
    notes->TakeParts(*keys);
    center.CreatePlayer(Object::Make("BGMPlayer", object));
    playRoomHealth->RefreshHP(play.score.Blood(), play.score.CurrentMaxBlood());
    object.Add<PlayRoomLaneTouches>()->TouchStatusChangedHandler = [this](const auto& touched, double age) {
      ReceivedTouchesStatusChanged(touched, age);
    };
    Guarded([this] { stage = PlayStage::Make(); });
    if (!stage) stage = std::make_unique<PlayStage>();  // the song can be played on a bare one

    Text(ui("title")) = stageMeta.Title;
    Text(ui("artist")) = stageMeta.Artist;
    Text(ui("songText")) = stageMeta.Title;
    restart.SetActive(false);  // there is nothing yet to begin anew
    pause.SetActive(false);
    pause.OnClick([this] { PauseIfNeeded(); });
    startButton.OnClick([this] { ContinueButtonClicked(); });
    restart.OnClick([this] { End(PlayState::Restart); });
    quit.OnClick([this] { End(PlayState::Quite); });
    reviveADButton.OnClick([this] { ReviveByAd(); });
    reviveClose.OnClick([this] { GiveUp(); });
    PlayTracker::Entered();
    PlayTracker::Trace("stage_awake_finished");
  }

  // The next song comes onto the device while this one plays.
  Task<> Start() override {
    PlayTracker::Trace("stage_start_started");
    PlayTracker::Trace("stage_start_finished");
    const StageModel* next = Next();
    if (!next) co_return;
    try {
      co_await PreloadStage(next->MetaModel, Lifetime());
    } catch (const std::exception&) {}  // its own loading tells the player
  }

  // --- the frame ---

  void Frame() override {
    PlaceLanePoints();
    if (released) return;
    const double before = std::exchange(now, std::max(now, center.PlayingTime()));
    playRoomTime->RefreshProgress(float(play.Percent(now) / 100));
    play.Frame(now);
    notes->Show(play.Visible(), now, play.speed);
    if (now > kFirstSeconds) TellFirstSeconds();
    for (const Note* note : play.Visible())  // the finger on a hold that has passed is one on nothing
      if (note->IsHold() && note->head.IsValidScore() && note->end > before && note->end <= now)
        PlayRoomCenter::isTouch = false;
  }

  void Late() override {
    if (released) return;
    if (nextAmbient < play.timeline.ambient.size() && now > play.timeline.ambient[nextAmbient]->ts) {
      const BeatmapAmbientModel& event = *play.timeline.ambient[nextAmbient++];
      if (event.CurrentBGMTimeLineType != BeatmapAmbientModel::BGMTimeLineType::End) {
        cameraPresenter->ChangeCamera(event);
        stage->ChangeStage(event);
      }
    }
    stage->UpdateAnimation(now);
  }

  // The keys of a keyboard are fingers on the lane keys.
  void PlaceLanePoints() {
    for (int lane = 0; lane < kLaneCount; ++lane)
      SetLanePoint(lane, keys->KeyBoard(GameDetailKeyType(lane)).ToScreen() * Vec2());
  }

  void ReceivedTouchesStatusChanged(const PlayRoomLaneTouches::Lanes& touched, double age) {
    for (int lane = 0; lane < kLaneCount; ++lane)
      if (touched[lane] != lanes[lane]) keys->Press(GameDetailKeyType(lane), touched[lane]);
    lanes = touched;
    if (released) return;
    if (const double time = center.PlayingTime(); time > 0) now = std::max(now, time - age * 1000);
    play.Lanes(lanes, now);
  }

  // --- judgements ---

  void KeyEffect(GameDetailKeyType lane) override { keys->PlayKeyEffect(lane); }
  void NoteJudged(const Note& note, NoteStep step) override {
    if (step == NoteStep::Head && note.head.IsValidScore() && !note.IsCPUCell()) keys->PlayHoldEffect(note.lane);
  }
  void NoteRecorded(const Note& note) override {
    if (!(note.action->IsInvalidNode() && note.result.IsMiss())) stage->RefreshWith(note);
  }

  void ScoreChanged(int score, int combo, InnerHitResult result, GameDetailKeyType lane, EffectNodeType) override {
    if (IsValidScore(result)) {
      static const auto layout = Layout::Find("MusicalNode");
      TakeCopy(layout, transientNodeContainer).SetPosition({kLaneX[size_t(lane)], kKeyY + 100});
    }
    scoreNumLabel = std::to_string(score);
    resultNodes->UpdateResult(combo == 0 ? InnerHitResult::Miss : result, combo);
  }

  void BloodChanged(int hp, int maximum) override {
    playRoomHealth->RefreshHP(hp, maximum);
    if (hp > 0 || center.NeedUndead || stageMeta.Sid == BeginnerGuiderHelper::SID) return;
    ++center.deathCount;
    PauseIfNeeded();
    TryDismissPauseNode();
    if (Revive::Offered()) TryShowResurrectOptionNode();
    else GameOver();
  }

  // --- start and pause ---

  void ContinueButtonClicked() {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    if (!std::exchange(isBegin, true)) Tracker::SendAF(Tracker::AFEvent::gameBegin);
    PlayTracker::Trace("stage_play_started");
    play.states.Play();
    PlayTracker::Trace("stage_play_finished");
  }

  void PauseIfNeeded() {
    if (play.states.Current() != PlayState::Playing) return;
    play.states.Enter(PlayState::Pause);
    stage->ChangePlaying(false);
  }

  void Paused(bool paused) override {
    if (released) return;
    if (!paused) return reviveCountdown.ContinueCountdown();
    if (reviveCountdown.IsCounting()) reviveCountdown.CancelCountdownRecordCountdown();
    play.ReleaseAll(now);
    PauseIfNeeded();
    SEPlayer::Instance().StopPlay();
  }

  void SetTimeScale(float scale) override { platform::SetTimeScale(scale); }
  void SetStage(bool paused) override {
    stage->SetStage(paused);
    AudioPlayer* music = center.APlayer();
    if (music) paused ? music->Pause() : music->Play();
  }
  void ChangePlaying(bool playing) override { stage->ChangePlaying(playing); }

  void ShowPauseNode() override {
    startCountdown.CancelCountdown();
    startButton.SetCaption(I18N::Text("play_continue"));
    restart.SetActive(CanRestart());
    startButton.SetBack(isBegin);  // to the song, or away from it
    quit.SetBack(!isBegin);
    pauseNode.SetActive(true);
    pause.SetActive(false);
    mask.SetActive(true);
    resultNodes->object.SetActive(false);  // it would stand still behind the buttons
  }
  void TryDismissPauseNode() override { pauseNode.SetActive(false); }

  void ShowCountDownStartNode(std::function<void()> finish) override {
    pause.SetActive(true);
    startCountdown.SetActionAfterCountdown(
        center.CountdownPeriod, center.CountdownMax,
        [this](int left) {
          if (left > 0) ShowCount(center.CountdownMax - left);
          else TryDismissCountDownNode();
        },
        std::move(finish));
    startCountdown.PlayCountdown();
    ShowCount(0);
  }
  void ShowCount(int beat) {
    static constexpr const char* kSounds[] = {"SE_Intro3", "SE_Intro2", "SE_Intro1", "SE_IntroGo"};
    SEPlayer::Instance().PlayOneShot(kSounds[beat]);
    countDown = beat < 3 ? std::to_string(3 - beat) : I18N::Text("play_go");
    countDown.SetActive(true);
    KillTweens(countDown);
    countDown.SetAlpha(0);
    countDown.SetScale(1.25f);
    FadeTo(countDown, 1, 0.1).With(ScaleTo(countDown, 1, 0.2)).Unscaled();
  }
  void TryDismissCountDownNode() override {
    countDown.SetActive(false);
    mask.SetActive(false);
    resultNodes->object.SetActive(true);
  }

  // --- without HP ---

  void TryShowResurrectOptionNode() {
    PlayTracker::ReviveOffered();
    SoundManager::Instance().Play(SoundType::Loss);
    Revive::ShowFallen(fallen);
    reviveContainer.SetActive(true);
    KillTweens(reviveADButton);
    ScaleTo(reviveADButton, 1.06f, 0.5).Next(ScaleTo(reviveADButton, 1, 0.5)).Repeat().Unscaled();
    reviveClose.SetActive(false);
    reviveNumber.SetActive(true);
    reviveNumber = std::to_string(kReviveSeconds);
    reviveCountdown.SetActionAfterCountdown(
        1000, kReviveSeconds,
        [this](int left) {
          reviveNumber = std::to_string(left);
          if (left == 0) ShowGiveUp();
        },
        [] {});
    reviveCountdown.PlayCountdown();
  }
  void ShowGiveUp() {
    reviveNumber.SetActive(false);
    reviveClose.SetActive(true);
  }

  Task<> ReviveByAd() {
    PlayTracker::ReviveClicked();
    SEPlayer::Instance().StopPlay();
    SoundManager::Instance().Play(SoundType::Next);
    reviveCountdown.CancelCountdownRecordCountdown();
    reviveADButton.SetClickable(false);
    const bool rewarded = co_await Revive::WatchAd();
    reviveADButton.SetClickable(true);
    if (!rewarded) {
      reviveCountdown.ContinueCountdown();
      ShowGiveUp();
      co_return;
    }
    PlayTracker::Revived();
    reviveCountdown.CancelCountdown();
    reviveContainer.SetActive(false);
    play.score.Increase(play.score.CurrentMaxBlood());
    SetStage(true);
    ShowPauseNode();
  }

  void GiveUp() {
    PlayTracker::GaveUp();
    SEPlayer::Instance().StopPlay();
    SoundManager::Instance().Play(SoundType::Next);
    reviveCountdown.CancelCountdown();
    reviveContainer.SetActive(false);
    GameOver();
  }

  // --- the end ---

  void SongOver() override { GameOver(); }
  void GameOver() { End(PlayState::Over); }

  void End(PlayState how) {
    if (released) return;  // the last heart and the song can end in one frame
    ResultSummary summary = play.Summary(now);
    summary.sid = stageMeta.Sid;
    summary.aid = stageMeta.Aid;
    center.AppendResultSummary(summary);
    if (summary.blood > 0 && Next()) ReportStage(center, summary);
    play.states.Enter(how);
  }

  // Of a story's songs only the last one is reported with the result.
  static Task<> ReportStage(PlayRoomCenter& center, ResultSummary summary) {
    SongsManager::Instance().RefreshStageModel(*center.CurrentPlayingStageModel(), summary);
    Json body = PlayReport::Body(summary);
    body.Set("story", PlayReport::StoryPart(false));
    co_await ResultReports::Send(body);
  }

  void ReleaseResource() {
    if (std::exchange(released, true)) return;
    startCountdown.CancelCountdown();
    reviveCountdown.CancelCountdown();
    if (AudioPlayer* music = center.APlayer()) music->Stop();
    Guarded([this] {
      stage->SetStage(true);
      stage->ChangePlaying(false);
    });
  }
  void WillToNext() override {
    center.isSingleStageFinished = true;
    ReleaseResource();
  }
  void WillQuite() override { ReleaseResource(); }

  // A story goes on with its next song; all else leads to the result.
  void TryProcessToNext() override {
    const auto result = [mode = center.CurrentPlayMode] { SceneHelper::ShowResultRoom(mode); };
    if (center.CurrentPlayMode == PlayMode::Story && center.resultSummaries.back().progress >= 100) {
      if (!center.endVideoPath.empty()) return LeaveBy([] { SceneHelper::ShowVideoRoomAsync(); });
      if (const StageModel* next = Next())
        return LeaveAfterAd([story = *center.currentStoryModel, sid = next->MetaModel.Sid] {
          SceneHelper::TryShowPlayRoomWithLoading(story, sid, SceneHelper::playRoomRefer);
        });
      if (!AppConfigManager::IsStoryInternalADNeeded()) return LeaveBy(result);
    }
    LeaveAfterAd(result);
  }
  void LeaveAfterAd(std::function<void()> way) const {
    if (stageMeta.Sid == BeginnerGuiderHelper::SID) return LeaveBy(way);
    ADHelper::TryShow(ADPlacement::passive, [way = std::move(way)](bool) { LeaveBy(way); });
  }
  void ProcessQuit() override { LeaveBy(SceneHelper::ShowMainList); }

  bool CanRestart() const {
    return center.CurrentPlayMode == PlayMode::Stage || center.CurrentPlayMode == PlayMode::Story;
  }
  // All that the song needs is still there.
  void ProcessRestartHandler() override {
    if (center.CurrentPlayMode == PlayMode::Story) {
      center.PrepareLoadingStory(*center.currentStoryModel, center.PlayingSid, center.beginVideoPath,
                                 center.endVideoPath);
    } else {
      center.resultSummaries.clear();
      center.PrepareLoadingStage(*center.currentStageModel, center.PlayingSid);
    }
    SceneHelper::playRoomRefer = "restart";
    LoadScene(ActiveScene());
  }

  void Destroyed() override {
    ReleaseResource();
    InputHelper::CloseMultiTouch();
    platform::SetTimeScale(1);
    for (int lane = 0; lane < kLaneCount; ++lane) SetLanePoint(lane, std::nullopt);
  }

  void TellFirstSeconds() {  // once on each device
    static const PlayerPrefNormalInt sent{"hasSentPlayed15sAF", 0};
    if (sent == 1) return;
    sent = 1;
    Tracker::SendAF(Tracker::AFEvent::game15Second);
  }
};
const SceneType<PlayRoom> kPlayRoom;

}  // namespace
}  // namespace game
