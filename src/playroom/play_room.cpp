// The room of a single-player play: free songs, stories and role challenges.

#include "foundation/app_state.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "platform/tree/scene.h"
#include "playroom/core/solo_play.h"
#include "playroom/countdown.h"
#include "playroom/first_song.h"
#include "playroom/frame_rates.h"
#include "playroom/next_scene.h"
#include "playroom/play_field.h"
#include "playroom/play_tracker.h"
#include "playroom/revive.h"
#include "playroom/road.h"
#include "playroom/solo_rule.h"
#include "shell/beginner_guider_helper.h"
#include "shell/scene_helper.h"
#include "shell/store_review.h"
#include "songs/audio_player.h"
#include "telemetry/tracker.h"

namespace game {
namespace {
using namespace platform;

constexpr int kBeats = 4;          // of the count
constexpr int kReviveSeconds = 5;  // until the offer can be declined

const char* NameInLog(PlayMode mode) {
  if (mode == PlayMode::Story) return "SceneVideoRoom";
  return mode == PlayMode::Adventure ? "SceneAdventureRoom" : "ScenePlayRoom";
}

class PlayRoom : public View, SoloRoom {
  const std::shared_ptr<Play> play = Play::Latest;
  const StageMetaModel stageMeta = play->Meta();
  const Road& road = Road::Of(play->mode);

  Object hud = ui("hud"), counts = ui("counts"), mask = ui("maskSprite"), pauseNode = ui("pauseNode"),
         song = ui("song");
  Object prompt = ui("prompt");
  Object reviveContainer = ui("reviveCountdownContainer"), fallen = ui("fallen");
  Text scoreNumLabel = ui("scoreNumLabel"), reviveNumber = ui("reviveNumber");
  Button pause = ui("pause"), startButton = ui("startButton"), restart = ui("restart"), quit = ui("quit");
  Button reviveADButton = ui("reviveADButton"), reviveClose = ui("close");

  PlayField* field = object.Add<PlayField>(*play->assets);
  PlayRoomTime* playRoomTime = hud.Add<PlayRoomTime>();
  PlayRoomHealth* playRoomHealth = hud.Add<PlayRoomHealth>();
  AudioPlayer music{play->assets->music, play->Length()};

  SoloPlay rules{play->assets->chart, Setup(), *this};
  Countdown startCountdown, reviveCountdown;
  SoloRule* rule = nullptr;    // none in most modes
  FirstSong* first = nullptr;  // none for whoever has sung before
  Scope focus = AppEvents::FocusLost.On(0, [this] { PauseIfNeeded(); });
  bool isBegin = false, released = false;

  bool IsFirstSong() const { return stageMeta.Sid == BeginnerGuiderHelper::SID; }
  SoloSetup Setup() const {
    SoloSetup setup{.side = play->Side(), .hp = play->hp, .length = play->Length()};
    if (play->mode == PlayMode::RoleChallenge)
      setup.challenge = ChallengeRules{.difficulty = stageMeta.CurrentDifficulty(),
                                       .miss_reduce_hp = AppConfigManager::GetMissReduceHp()};
    return setup;
  }

  void Created() override {
    PlayTracker::Trace("stage_awake_started");
    SoundManager::Instance().StopBGM();
    scoreNumLabel.part()->style.fixed_digits = true;
    playRoomHealth->RefreshHP(rules.score.Blood(), rules.score.CurrentMaxBlood());
    if (IsFirstSong()) first = Open<FirstSong>(object, music, rules.timeline);
    counts.SetActive(!first);  // words stand in their place
    field->Restart([this] { return first ? first->Time() : double(music.PlayingTimestamp()); }, rules.timeline);
    field->Touched = [this](const auto& down, double now) {
      if (!released) rules.Lanes(down, now);
    };
    Guarded([this] { field->stage = PlayStage::Make(*play); });  // else the song is played on a bare one

    if (const SoloRuleKind* kind = SoloRuleKind::Find(play->mode)) rule = kind->open(hud, rules);

    Say(ui("title"), stageMeta.Title, 600);
    Say(ui("artist"), stageMeta.Artist, 380);
    if (first || rule) song.Destroy();  // other words stand in its place
    Text(ui("songText")) = stageMeta.Title;
    TellWhoStandsThere();
    if (first) quit.SetCaption(I18N::Text("intro_skip"));
    restart.SetActive(false);  // there is nothing yet to begin anew
    pause.SetActive(false);
    pause.OnClick([this] { PauseIfNeeded(); });
    startButton.OnClick([this] { ContinueButtonClicked(); });
    restart.OnClick([this] { End(PlayState::Restart); });
    quit.OnClick([this] { End(PlayState::Quit); });
    reviveADButton.OnClick([this] { ReviveByAd(); });
    reviveClose.OnClick([this] { GiveUp(); });
    object.Add<FrameRates>(NameInLog(play->mode));
    OpenCurtain(*play);
    PlayTracker::Entered();
    PlayTracker::Trace("stage_awake_finished");
  }

  static void Say(const Text& text, const std::string& words, float room = 1000) {  // beside others
    text = words;
    text.SetWidth(std::min(text.part()->OwnSize().x + 4, room));
  }
  // Some songs bring characters of their own, and in some the rival sings notes.
  void TellWhoStandsThere() {
    const bool sides = !IsFirstSong() && play->mode != PlayMode::RoleChallenge && play->Side() != PlayType::Normal;
    prompt.SetActive(sides);
    for (const Text text : {Text(ui("ofOwn")), Text(ui("ofRival"))}) Say(text, text.Get());
    Object(ui("cast")).SetActive(!IsFirstSong() && !AppConfigManager::Plain());
    const auto tell = [](const Object& icon, const Text& text, bool own, const char* yes, const char* no) {
      icon.SetAlpha(own ? 1 : 0.4f);
      Say(text, I18N::Text(own ? yes : no));
    };
    const int own = stageMeta.assetFlag;
    tell(ui("singer"), ui("ofSinger"), own & StageMetaModel::SupportCustomBF, TextKey("customBF_on"),
         TextKey("customBF_off"));
    tell(ui("partner"), ui("ofPartner"), own & StageMetaModel::SupportCustomGF, TextKey("customGF_on"),
         TextKey("customGF_off"));
  }

  Task<> Start() override {
    PlayTracker::Trace("stage_start_started");
    PlayTracker::Trace("stage_start_finished");
    return road.begun(play, Lifetime());
  }

  // --- the frame ---

  void Frame() override {
    if (released) return;
    const double now = field->Now();
    playRoomTime->RefreshProgress(float(rules.Percent(now) / 100));
    rules.Frame(now);
    if (first && rules.states.Current() == PlayState::Playing && !startCountdown.Counting()) first->Follow();
    if (rule) rule->Follow(now);
    field->Show(rules.Visible(), rules.speed);
  }
  void Late() override {
    if (!released) field->PlayEvents();
  }

  // --- judgements ---

  void KeyEffect(GameDetailKeyType lane) override { field->KeyEffect(lane); }
  void NoteJudged(const Note& note, NoteStep step) override { field->NoteJudged(note, step); }
  void NoteRecorded(const Note& note) override {
    if (rule) rule->Recorded(note);
    if (!(note.action->IsInvalidNode() && note.result.IsMiss())) field->stage->RefreshWith(note);
  }
  void ScoreChanged(int score, int combo, InnerHitResult result, GameDetailKeyType lane,
                    EffectNodeType effect) override {
    if (rule && IsValidScore(result)) rule->Scored(lane, effect);
    scoreNumLabel = std::to_string(score);
    field->ShowJudgement(result, combo, lane);
  }

  void BloodChanged(int hp, int maximum) override {
    playRoomHealth->RefreshHP(hp, maximum);
    if (hp > 0 || IsFirstSong()) return;
    PauseIfNeeded();
    ShowPause(false);
    if (Revive::Offered()) OfferRevival();
    else End(PlayState::Over);
  }

  // --- start and pause ---

  void ContinueButtonClicked() {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    if (!std::exchange(isBegin, true)) Tracker::SendAF("game_begin_1_round_repeat");
    PlayTracker::Trace("stage_play_started");
    rules.states.Play();
    PlayTracker::Trace("stage_play_finished");
  }

  void PauseIfNeeded() {
    if (rules.states.Current() == PlayState::Playing) rules.states.Enter(PlayState::Paused);
  }

  void Paused(bool paused) override {
    if (released) return;
    if (!paused) return reviveCountdown.GoOn();
    if (reviveCountdown.Counting()) reviveCountdown.Hold();
    rules.ReleaseAll(field->Now());
    PauseIfNeeded();
    SEPlayer::Instance().StopPlay();
  }

  void SetTimeScale(float scale) override { platform::SetTimeScale(scale); }
  void SetPlaying(bool playing) override {
    field->stage->SetPlaying(playing);
    playing ? music.Play() : music.Pause();
    if (playing) rules.Lanes(field->Touches(), field->Now());  // fingers may have left in the pause
  }

  void ShowPause(bool show) override {
    for (const Object& part : {pauseNode, song}) part.SetActive(show);
    if (!show) return;
    startButton.SetCaption(I18N::Text("play_continue"));
    restart.SetActive(play->mode == PlayMode::Stage || play->mode == PlayMode::Story);
    startButton.SetBack(isBegin);  // to the song, or away from it
    quit.SetBack(!isBegin);
    pause.SetActive(false);
    mask.SetActive(true);
    field->HideJudgement(true);  // it would stand still behind the buttons
  }

  // The song enters on the fifth beat.
  void CountIn(std::function<void()> start) override {
    pause.SetActive(true);
    if (music.PlayingTimestamp() == 0) music.Join(-kBeats * play->assets->chart.BeatMs());
    startCountdown.Start(
        play->assets->chart.BeatMs(), kBeats,
        [this](int left) {
          if (left > 0) field->ShowCount(kBeats - left);
          else HideCount();
        },
        std::move(start));
    field->ShowCount(0);
  }
  void StopCount() override {
    startCountdown.Cancel();
    HideCount();
  }
  void HideCount() {
    field->HideCount();
    mask.SetActive(false);
    field->HideJudgement(false);
  }

  // --- without HP ---

  void OfferRevival() {
    PlayTracker::ReviveOffered();
    SoundManager::Instance().Play(SoundType::Loss);
    Revive::ShowFallen(fallen);
    if (rule) rule->Fallen(true);
    reviveContainer.SetActive(true);
    KillTweens(reviveADButton);
    ScaleTo(reviveADButton, 1.06f, 0.5).Next(ScaleTo(reviveADButton, 1, 0.5)).Repeat().Unscaled();
    reviveClose.SetActive(false);
    reviveNumber.SetActive(true);
    reviveNumber = std::to_string(kReviveSeconds);
    reviveCountdown.Start(1000, kReviveSeconds, [this](int left) {
      reviveNumber = std::to_string(left);
      if (left == 0) ShowGiveUp();
    });
  }
  void ShowGiveUp() {
    reviveNumber.SetActive(false);
    reviveClose.SetActive(true);
  }

  Task<> ReviveByAd() {
    PlayTracker::ReviveClicked();
    SEPlayer::Instance().StopPlay();
    SoundManager::Instance().Play(SoundType::Next);
    reviveCountdown.Hold();
    reviveADButton.SetClickable(false);
    const bool rewarded = co_await Revive::WatchAd();
    reviveADButton.SetClickable(true);
    if (!rewarded) {
      reviveCountdown.GoOn();
      ShowGiveUp();
      co_return;
    }
    PlayTracker::Revived();
    reviveCountdown.Cancel();
    reviveContainer.SetActive(false);
    rules.score.Increase(rules.score.CurrentMaxBlood());
    if (rule) rule->Fallen(false);
    ShowPause(true);
  }

  void GiveUp() {
    PlayTracker::GaveUp();
    SEPlayer::Instance().StopPlay();
    SoundManager::Instance().Play(SoundType::Next);
    reviveCountdown.Cancel();
    reviveContainer.SetActive(false);
    End(PlayState::Over);
  }

  // --- the end ---

  void SongOver() override { End(PlayState::Over); }

  void End(PlayState how) {
    if (released) return;  // the last heart and the song can end in one frame
    ResultSummary summary = rules.Summary(field->Now());
    summary.sid = stageMeta.Sid;
    summary.aid = stageMeta.Aid;
    play->results.push_back(summary);
    StoreReview::CountPlay(summary.progress);
    road.ended(play);
    rules.states.Enter(how);
  }

  void Ended(PlayState how) override {
    Release();
    if (first && how != PlayState::Restart) BeginnerGuiderHelper::SetShowed();
    if (how == PlayState::Over) ShowWhatFollows();
    else if (how == PlayState::Quit) LeaveBy(SceneHelper::ShowMainList);
    else BeginAnew();
  }

  void Release() {
    if (std::exchange(released, true)) return;
    startCountdown.Cancel();
    reviveCountdown.Cancel();
    music.Stop();
    Guarded([this] { field->stage->SetPlaying(false); });
  }

  void ShowWhatFollows() {
    if (play->Passed() && play->after) LeaveBy([] { SceneHelper::ShowVideoRoomAsync(); });
    else road.go_on(play);
  }

  void BeginAnew() {
    Play::Begin(play->Again());
    SceneHelper::playRoomRefer = "restart";
    LoadScene(ActiveScene());
  }

  void Destroyed() override {
    Release();
    platform::SetTimeScale(1);
  }
};
const SceneType<PlayRoom> kPlayRoom;

}  // namespace
}  // namespace game
