#pragma once
// The lanes on the screen in every play room: keys, notes, fingers, the latest judgement, the camera, the stage's
// events. It takes its widgets from the room's layout, which says "use PlayField".

#include "playroom/camera.h"
#include "playroom/core/lane_play.h"
#include "playroom/lane_keys.h"
#include "playroom/lane_touches.h"
#include "playroom/note_field.h"
#include "playroom/play_stage.h"
#include "playroom/play_widgets.h"

namespace game {

struct PlayAssets;

std::string_view SignOf(EffectNodeType effect);  // of a special note, in assets/layouts/NoteMarks.txt; "": none

class PlayField : public platform::View, public PlayView {
 public:
  explicit PlayField(PlayAssets& assets);  // for the skin of the lanes

  std::function<void(const LaneTouches::Lanes& down, double now)> Touched;
  const LaneTouches::Lanes& Touches() const { return lanes_; }       // as they were told last
  std::unique_ptr<PlayStage> stage = std::make_unique<PlayStage>();  // a bare one, until the room sets its own

  double Now();                                                       // ms of music time; only goes on
  double Time() const { return clock_(); }                            // the same, in the middle of a frame
  void Restart(std::function<double()> clock, const Timeline& song);  // whose notes are played, by which clock
  const Timeline* Song() const { return song_; }                      // null: none, or it has ended
  void Leave() { song_ = nullptr; }
  void Show(const std::vector<Note*>& notes, float speed);  // each frame; the notes must outlive the next one
  // Notes that mean more have a sign on their heads, a layout:  field->Mark("NewSinger", [](const Note& note) { ... });
  void Mark(const char* sign, std::function<bool(const Note&)> which) {
    Mark(platform::MakeLayout(sign, notes_->object), std::move(which));
  }
  void Mark(platform::Object sign, std::function<bool(const Note&)> which) { notes_->Mark(sign, std::move(which)); }
  void PlayEvents();                                                             // each frame, after all else
  void ShowJudgement(InnerHitResult result, int combo, GameDetailKeyType lane);  // a combo of 0 shows as a miss
  void HideJudgement(bool hide);
  void ShowRival(GameDetailKeyType lane) { keys->PlayRivalEffect(lane); }  // he has hit
  bool hide_rival = false;                                                 // his notes that appear from now on
  void KeyEffect(GameDetailKeyType lane) override { keys->PlayKeyEffect(lane); }
  void NoteShown(Note& note) override { note.hidden = hide_rival && note.IsCPUCell(); }
  void NoteJudged(const Note& note, NoteStep step) override;
  void ShowCount(int beat);  // 0 to 3, with its sound
  void HideCount();

 private:
  void Frame() override;
  void Destroyed() override;
  void TakeTouches(const LaneTouches::Lanes& down, double age);

  platform::Object stars = ui("stars");
  platform::Text countDown = ui("countDown");
  LaneKeys* keys = platform::Object(ui("keys")).Add<LaneKeys>();
  NoteField* notes_ = platform::Object(ui("notes")).Add<NoteField>();
  PlayRoomResultNodes* judgement = platform::Object(ui("resultNodes")).Add<PlayRoomResultNodes>();
  StageCamera* camera = platform::Object::Make("MainCamera").Add<StageCamera>();

  std::function<double()> clock_ = [] { return 0; };
  const Timeline* song_ = nullptr;
  double now_ = 0, shown_at_ = 0;
  size_t next_event_ = 0;
  LaneTouches::Lanes lanes_{};
};

}  // namespace game
