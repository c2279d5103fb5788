// The singers of a battle: everybody's hits move his own.

#include "battle/battle_room.h"
#include "foundation/i18n.h"

namespace game {
namespace {

constexpr float kUnit = 1 / 190.f;  // of the screen, on the stage
constexpr float kHighest = 3.7f;    // below the scores, on every screen
constexpr double kNamed = 7;        // s until the name is gone

const char* const kLines[] = {nullptr, TextKey("vs_line_slow"), TextKey("vs_player_away"),
                              TextKey("vs_line_left")};  // by Presence

// A player's name above the head of his singer, as long as the board hasn't been read; later what is wrong with his line.
// It shows with all that lies over the stage.
class NameTag : public View {
 public:
  void Follow(std::shared_ptr<const Match> match, const Fighter& fighter, Object screen) {
    match_ = std::move(match);
    fighter_ = &fighter;
    screen_ = screen;
    const bool is_me = &fighter == &match_->fighters[match_->self];
    name = is_me ? I18N::Text("vs_you") : fighter.name;
    me.SetActive(is_me);
    object.SetScale(kUnit);
  }

 private:
  void Late() override {
    if (!fighter_->actor) return;
    seen_ += screen_.Alpha() >= 1 ? FrameTime() : 0;
    if (std::exchange(line_, fighter_->presence) != fighter_->presence && line_ != Presence::Here) {
      name = I18N::Text(kLines[size_t(line_)]);
      name.SetColor(StyleColor("warn"));
    }
    const bool troubled = line_ != Presence::Here;
    object.SetAlpha(screen_.Alpha() * (troubled ? 1 : float(std::clamp(kNamed - seen_, 0., 1.))));
    const Vec2 head = fighter_->actor->LabelPlace();
    object.SetPosition({head.x, std::min(head.y, kHighest)});
  }
  Text name = ui("name");
  Object me = ui("me");
  std::shared_ptr<const Match> match_;
  const Fighter* fighter_ = nullptr;
  Object screen_;
  Presence line_{};
  double seen_ = 0;  // s
};

// A hold moves its singer at every second check point.
struct Singing : Mechanic {
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (!by.actor) return;
    by.actor->ShowRole(by.role);
    if (hit.check % 2 == 0) by.actor->Sing(hit.lane, hit.kind == Hit::Touch || IsValidScore(hit.result));
  }
};

}  // namespace

// Up to three beside each other; whoever is alone stands in the middle.
static Spot SpotAmong(const Match& match, const Fighter& fighter) {
  constexpr Spot kThree[] = {{{-0.65f, -0.6f}, 0.62f, 4}, {{0.85f, -0.75f}, 0.62f, 5}, {{0.1f, 0.45f}, 0.62f, 3}};
  size_t before = 0, all = 0;
  for (const Fighter& other : match.fighters) {
    if (other.side != fighter.side) continue;
    ++all;
    before += other.place < fighter.place;
  }
  return all > 1 ? kThree[std::min<size_t>(before, 2)] : Spot{};
}

void PlaceFigures(BattleRoom& room) {
  const Match& match = *room.match;
  for (Fighter& fighter : room.match->fighters) {
    Actor* actor = Object::Make("fighter").Add<Actor>();
    const Spot spot = fighter.spot.value_or(SpotAmong(match, fighter));
    actor->Bring(fighter.team, fighter.side == PlayType::Boss);
    actor->Stand(spot.by, spot.scale, spot.order);
    actor->SetBeat(match.assets->chart.Bpm);
    fighter.actor = actor;
    Open<NameTag>(Object::Make("tag"))->Follow(room.match, fighter, room.object);
  }
}

std::unique_ptr<Mechanic> MakeSinging() { return std::make_unique<Singing>(); }

}  // namespace game
