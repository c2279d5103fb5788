// The singers of a battle: everybody's hits move his own.

#include "battle/battle_room.h"
#include "foundation/i18n.h"

namespace game {
namespace {

constexpr float kUnit = 1 / 190.f;  // of the screen, on the stage
constexpr float kHighest = 3.7f;    // below the scores, on every screen

// A player's name above the head of his singer. It shows with all that lies over the stage.
class NameTag : public View {
 public:
  void Follow(const Fighter& fighter, bool is_me, Object screen) {
    actor_ = fighter.actor;
    screen_ = screen;
    name = is_me ? I18N::Text("vs_you") : fighter.name;
    me.SetActive(is_me);
    object.SetScale(kUnit);
  }

 private:
  void Late() override {
    if (!actor_) return;
    seen_ += screen_.Alpha() >= 1 ? FrameTime() : 0;
    object.SetAlpha(screen_.Alpha() * float(std::clamp(7 - seen_, 0., 1.)));  // the board has the names from then on
    const Vec2 head = actor_->LabelPlace();
    object.SetPosition({head.x, std::min(head.y, kHighest)});
  }
  Text name = ui("name");
  Object me = ui("me");
  Ref<Actor> actor_;
  Object screen_;
  double seen_ = 0;  // s
};

class Figures : public Mechanic {
 public:
  explicit Figures(BattleRoom& room) {
    for (Fighter& fighter : room.match->fighters) {
      Actor* actor = Object::Make("fighter").Add<Actor>();
      actor->Bring(fighter.team, fighter.side == PlayType::Boss);
      actor->SetBeat(room.match->assets->chart.Bpm);
      fighter.actor = actor;
      Open<NameTag>(Object::Make("tag"))->Follow(fighter, &fighter == &room.match->Self(), room.object);
    }
  }

  // A hold moves its singer at every second check point.
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (!by.actor) return;
    by.actor->ShowRole(by.role);
    if (hit.check % 2 == 0) by.actor->Sing(hit.lane, hit.kind == Hit::Touch || IsValidScore(hit.result));
  }
};
const MechanicKind kFigures{"figures", [](const Match&) { return true; },
                            [](BattleRoom& room) { return std::make_unique<Figures>(room); }};

}  // namespace
}  // namespace game
