#include "playroom/lane_keys.h"

#include "platform/tree/tween.h"
#include "playroom/core/note.h"

namespace game {
using namespace platform;

void LaneKeys::Dress(const GamePadAppearanceConfig& skin) {
  object.DestroyChildren();
  const auto standard = GamePadAppearanceConfig::Default();
  const auto make = [&](const auto& own, const auto& built_in) {
    const Object made = (own ? own : built_in)->Make(object);
    // A lane that the skin lacks has the built-in look.
    Object spare;
    for (int lane = 0; lane < kLaneCount; ++lane) {
      const std::string name = "lane" + std::to_string(lane);
      if (made.Find(name)) continue;
      if (!spare) spare = built_in->Make(object);
      spare.Find(name).SetParent(made);
    }
    spare.Destroy();
    return made;
  };
  const Object notes = make(skin.NoteConfig, standard.NoteConfig);
  const Object effects = make(skin.EffectConfig, standard.EffectConfig);
  for (int i = 0; i < kLaneCount; ++i) {
    Lane& lane = lanes_[size_t(i)];
    const std::string name = "lane" + std::to_string(i);
    lane.parts = notes.Find(name);
    lane.key = lane.parts.Find("key");
    lane.down = lane.key.FindBelow("down");
    lane.key.SetParent(notes);
    lane.parts.SetActive(false);
    lane.down.SetAlpha(0);
    const Object effect = effects.Find(name);
    for (const Object& placed : {lane.key, effect}) placed.SetPosition({kLaneX[i], kKeyY});
    const auto animator = [&](const char* which) {
      const Object found = effect.Find(which);
      return found ? Animator(found) : Animator();
    };
    lane.hit = animator("hit");
    lane.hold = animator("hold");
    lane.dark = animator("dark");
  }
}

void LaneKeys::Press(GameDetailKeyType which, bool down) {
  const Lane& lane = lanes_[size_t(which)];
  KillTweens(lane.down);
  KillTweens(lane.key);
  lane.down.SetAlpha(1);
  lane.key.SetScale(down ? 0.94f : 1);
  if (!down) FadeTo(lane.down, 0, 0.12).Unscaled();
}

// Animators stand still with the time scale, and would leave their first picture on the screen.
static void Play(const Animator& animator) {
  if (TimeScale() > 0) animator.Trigger("Play");
}
void LaneKeys::PlayKeyEffect(GameDetailKeyType lane) { Play(lanes_[size_t(lane)].hit); }
void LaneKeys::PlayHoldEffect(GameDetailKeyType lane) { Play(lanes_[size_t(lane)].hold); }
void LaneKeys::PlayRivalEffect(GameDetailKeyType lane) { Play(lanes_[size_t(lane)].dark); }

Object LaneKeys::NotePart(GameDetailKeyType lane, const char* part) const {
  return lanes_[size_t(lane)].parts.Find(part);
}

}  // namespace game
