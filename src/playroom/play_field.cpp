#include "playroom/play_field.h"

#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/screen_helpers.h"
#include "foundation/sounds.h"
#include "platform/draw/screen.h"
#include "platform/tree/pool.h"
#include "songs/play.h"
#include "telemetry/tracker.h"

namespace game {
using namespace platform;

namespace {

constexpr float kSingers = 540;           // what the dusk leaves free for them on a low screen
constexpr double kFirstSeconds = 15'000;  // ms, see TellFirstSeconds

// Goes back to its pool some time after it was shown.
class TransientNode : public Component {
  void Shown() override {
    Invoke("back", 1.5, [this] { GiveBack(object); });
  }
};
const LayoutComponent<TransientNode> kTransientNode("TransientNode");

void TellFirstSeconds() {  // once on each device
  static const PlayerPrefNormalInt sent{"hasSentPlayed15sAF", 0};
  if (sent == 1) return;
  sent = 1;
  Tracker::SendAF("game_15_second");
}

}  // namespace

std::string_view SignOf(EffectNodeType effect) {
  using enum EffectNodeType;
  switch (effect) {
    case Normal: return "";
    case Enlarge: return "growth";
    case ZuvDefense: return "guard";
    case HugeKill: return "press";
    case Cheese: return "relief";
    default: return "burst";
  }
}

PlayField::PlayField(PlayAssets& assets) {
  InputHelper::OpenMultiTouch();
  const Object dusk = ui("dusk");
  dusk.SetHeight(std::min(dusk.Size().y, CanvasSize().y - kSingers));
  const auto skin = assets.Of<GamePadAppearanceConfig>();
  keys->Dress(skin ? *skin : GamePadAppearanceConfig::Default());
  notes_->TakeParts(*keys);
  const Object marks = MakeLayout("NoteMarks", object);
  const auto mark = [&](std::string_view sign, bool (BeatmapActionModel::*flag)() const = nullptr) {
    Mark(marks.Find(std::string(sign)),
         [=](const Note& note) { return (flag && (note.action->*flag)()) || SignOf(note.effectType) == sign; });
  };
  mark("hot", &BeatmapActionModel::IsFireNode);
  mark("guard", &BeatmapActionModel::IsShieldNode);
  for (const char* sign : {"growth", "relief", "burst", "press"}) mark(sign);
  object.Add<LaneTouches>()->TouchStatusChangedHandler = [this](const auto& down, double age) {
    TakeTouches(down, age);
  };
  FingerDown.Subscribe(this, [this](auto&) { stage->touched = true; });  // once its lane was judged
  FingerUp.Subscribe(this, [this](auto&) { stage->touched = false; });
}

void PlayField::Destroyed() {
  InputHelper::CloseMultiTouch();
  for (int lane = 0; lane < kLaneCount; ++lane) SetLanePoint(lane, std::nullopt);
}

// --- time ---

double PlayField::Now() { return now_ = std::max(now_, clock_()); }

void PlayField::Restart(std::function<double()> clock, const Timeline& song) {
  clock_ = std::move(clock);
  song_ = &song;
  now_ = shown_at_ = 0;
  next_event_ = 0;
}

// The keys of a keyboard are fingers on the lane keys.
void PlayField::Frame() {
  for (int lane = 0; lane < kLaneCount; ++lane)
    SetLanePoint(lane, keys->KeyBoard(GameDetailKeyType(lane)).ToScreen() * Vec2());
}

void PlayField::TakeTouches(const LaneTouches::Lanes& down, double age) {
  const double time = clock_();  // before the keys take theirs to light up
  for (int lane = 0; lane < kLaneCount; ++lane)
    if (down[lane] != lanes_[lane]) keys->Press(GameDetailKeyType(lane), down[lane]);
  lanes_ = down;
  if (time > 0) now_ = std::max(now_, time - age * 1000);
  if (Touched) Touched(down, now_);
}

void PlayField::PlayEvents() {
  if (song_ && next_event_ < song_->ambient.size() && now_ > song_->ambient[next_event_]->ts) {
    const BeatmapAmbientModel& event = *song_->ambient[next_event_++];
    if (event.CurrentBGMTimeLineType != BeatmapAmbientModel::BGMTimeLineType::End) {
      camera->ChangeCamera(event);
      stage->ChangeStage(event);
    }
  }
  stage->UpdateAnimation(now_);
}

// --- notes ---

void PlayField::Show(const std::vector<Note*>& notes, float speed) {
  notes_->Show(notes, now_, speed);
  for (const Note* note : notes)  // the finger on a hold that has passed is one on nothing
    if (note->IsHold() && note->head.IsValidScore() && note->end > shown_at_ && note->end <= now_)
      stage->touched = false;
  shown_at_ = now_;
  if (now_ > kFirstSeconds) TellFirstSeconds();
}

void PlayField::NoteJudged(const Note& note, NoteStep step) {
  if (step == NoteStep::Head && note.head.IsValidScore() && !note.IsCPUCell()) keys->PlayHoldEffect(note.lane);
}

void PlayField::ShowJudgement(InnerHitResult result, int combo, GameDetailKeyType lane) {
  if (IsValidScore(result)) {
    static const auto layout = Layout::Find("MusicalNode");
    TakeCopy(layout, stars).SetPosition({kLaneX[size_t(lane)], kKeyY + 100});
  }
  if (IsRow(combo) && IsValidScore(result)) Animator(ui("row")).Trigger("Light");
  judgement->UpdateResult(combo == 0 ? InnerHitResult::Miss : result, combo);
}

void PlayField::HideJudgement(bool hide) { judgement->object.SetActive(!hide); }

// --- the count ---

void PlayField::ShowCount(int beat) {
  static constexpr const char* kSounds[] = {"SE_Intro3", "SE_Intro2", "SE_Intro1", "SE_IntroGo"};
  SEPlayer::Instance().PlayOneShot(kSounds[beat], "", 1, true);  // the first one comes with the tap on "Start"
  countDown = beat < 3 ? std::to_string(3 - beat) : I18N::Text("play_go");
  countDown.SetActive(true);
  KillTweens(countDown);
  countDown.SetAlpha(0);
  countDown.SetScale(1.25f);
  FadeTo(countDown, 1, 0.1).With(ScaleTo(countDown, 1, 0.2)).Unscaled();
}

void PlayField::HideCount() { countDown.SetActive(false); }

}  // namespace game
