#include "playroom/note_field.h"

#include <gtest/gtest.h>

#include "platform/tree/scene.h"
#include "playroom/core/solo_play.h"

namespace game {
namespace {
using namespace platform;

TEST(NoteField, ShowsAHoldForAsLongAsItIsHeld) {
  const Object board = Object::Make("board"), field = Object::Make("field");
  auto* keys = board.Add<LaneKeys>();
  keys->Dress(GamePadAppearanceConfig::Default());
  auto* notes = field.Add<NoteField>();
  notes->TakeParts(*keys);

  const struct {
    const char* what;
    PlayType side;
    bool kept;
    double now;
    bool shown;
  } cases[] = {
      {"held", PlayType::Boss, true, 1500, true},
      {"let go", PlayType::Boss, false, 1500, false},
      {"held by the rival", PlayType::Bf, true, 1500, true},
      {"over", PlayType::Bf, true, 2016, false},
  };
  for (const auto& c : cases) {
    BeatmapModel chart;
    chart.Bpm = 120;
    chart.Actions = {{.ts = 1000, .at = 2, .hitType = int(HitType::BOSS), .duration = 1000}};

    SoloRoom room;
    SoloPlay play(chart, {.side = c.side, .length = 5000}, room);
    play.states.Enter(PlayState::Playing);
    play.Frame(900);
    play.Lanes({true}, 1000);
    play.Frame(1016);
    play.Lanes({c.kept}, 1437);
    play.Frame(c.now);
    notes->Show(play.Visible(), c.now, play.speed);
    DrawList list;
    list.Start({1080, 1920});
    notes->Draw(list, {1, 0, 0, 1, 540, 960}, {}, {});
    EXPECT_EQ(!list.Vertices().empty(), c.shown) << c.what;
  }
  ClearWorld();
}

}  // namespace
}  // namespace game
