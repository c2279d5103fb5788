// Light on the stage: on whoever sings now, brighter with each hit, out for a moment after a miss.

#include <cmath>

#include "battle/battle_room.h"

namespace game {
namespace {

constexpr double kEarly = 700, kLate = 400;  // ms before a singer's first note and after the last one

class Spotlight : public View {
 public:
  void Follow(const Actor& singer) {
    object.SetPosition(singer.Feet());
    object.SetScale(std::lerp(kLeast, 1.f, singer.object.Scale().y));
  }
  void Light(bool on) {
    if (std::exchange(on_, on) != on) FadeTo(light, on ? 1 : 0, 0.25);
  }
  void Answer(bool hit) {
    KillTweens(floor);
    KillTweens(beam);
    floor.SetScale(hit ? 1.3f : 0.6f);
    beam.SetAlpha(hit ? 1 : 0);
    ScaleTo(floor, 1, 0.3);
    FadeTo(beam, kCalm, hit ? 0.3 : 0.6);
  }

 private:
  static constexpr float kCalm = 0.6f, kLeast = 0.4f;  // brightness; size
  void Created() override {
    light.SetAlpha(0);
    beam.SetAlpha(kCalm);
  }
  Object light = ui("light"), beam = ui("beam"), floor = ui("floor");
  bool on_ = false;
};

// Whoever began last stays in the light until the other one begins. Both stand in it while both sing, and from the last
// note on until the result is known.
class Spotlights : public Mechanic {
 public:
  explicit Spotlights(BattleRoom& room) : room_(room) {}

  void Frame(double now) override {
    const auto& notes = room_.battle.timeline.notes;
    for (; next_ < notes.size() && double(notes[next_].ts) - kEarly <= now; ++next_) Begin(notes[next_]);
    const bool sung = next_ == notes.size() && now > std::max(left_.until, right_.until);
    for (const PlayType side : {PlayType::Boss, PlayType::Bf}) {
      Singer& singer = Of(side);
      const Fighter* front = InFront(*room_.match, side);
      if (front && front->actor) singer.light->Follow(*front->actor);
      const bool sings = sung || (now > 0 && (&singer == latest_ || now < singer.until));
      singer.light->Light(sings && (!crowded_ || side == room_.match->Self().side));
    }
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    const bool own = &by == &room_.match->Self();
    if (hit.kind == Hit::Judged && &by == InFront(*room_.match, by.side) && (own || !room_.field->hide_rival))
      Of(by.side).light->Answer(IsValidScore(hit.result));
  }

 private:
  struct Singer {
    Spotlight* light = Open<Spotlight>(Object::Make("spotlight"));
    double until = 0;
  };
  Singer& Of(PlayType side) { return side == PlayType::Boss ? left_ : right_; }

  void Begin(const Note& note) {
    if (note.action->IsInvalidNode()) return;
    for (const PlayType side : {PlayType::Boss, PlayType::Bf}) {
      const HitType whose = note.action->GetHitType();
      if (whose != NotesOf(side) && whose != HitType::ALL) continue;
      latest_ = &Of(side);
      latest_->until = double(note.end) + kLate;
    }
  }

  BattleRoom& room_;
  const bool crowded_ = Crowded(*room_.match, room_.match->Self().side);  // then the only light is the player's
  Singer left_, right_;
  Singer* latest_ = nullptr;
  size_t next_ = 0;  // of the song's notes
};
const MechanicKind kSpotlights{"spotlights", [](const Match&) { return true; },
                               [](BattleRoom& room) { return std::make_unique<Spotlights>(room); }};

}  // namespace
}  // namespace game
