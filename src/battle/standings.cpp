// The best of a side stands in front, and changes places with whoever overtakes him. A number at his feet says which place
// he has.

#include <algorithm>

#include "battle/battle_room.h"

namespace game {
namespace {

constexpr double kChange = 0.5, kCalm = 3000;  // s; ms between two changes of a side
constexpr int kInFront = 12;                   // of all singers

class PlaceMark : public View {
 public:
  void Show(Ref<Actor> whose, size_t place) {
    actor = whose;
    number = std::to_string(place + 1);
    number.SetColor(StyleColor(place == 0 ? "on_accent" : "ink"));
    plate.SetColor(StyleColor(place == 0 ? "accent" : "pressed"));
  }

 private:
  void Late() override {
    if (!actor) return;
    object.SetPosition(actor->Feet());
    object.SetScale(kOnStage);
  }
  Ref<Actor> actor;
  Text number = ui("number");
  Image plate = ui("plate");
};

// Equal scores by name; before the first hit all stay where they are.
bool Better(const Fighter* one, const Fighter* other) {
  const int points = one->tally.Points(), others = other->tally.Points();
  return points == others ? points > 0 && one->name < other->name : points > others;
}

class Standings : public Mechanic {
 public:
  explicit Standings(BattleRoom& room) {
    for (Fighter& fighter : room.match->fighters)
      if (SingersOf(*room.match, fighter.side) > 1) sides_[fighter.side == PlayType::Boss].order.push_back(&fighter);
    for (Side& side : sides_) Arrange(side, 0);
  }
  // Those who are close would change places at each hit.
  void Frame(double now) override {
    for (Side& side : sides_) {
      if (now < side.moved + kCalm || std::ranges::is_sorted(side.order, Better)) continue;
      side.moved = now;
      Arrange(side, kChange);
    }
  }

 private:
  struct Side {
    std::vector<Fighter*> order;
    double moved = 0;  // ms of the song
  };
  void Arrange(Side& side, double seconds) {
    std::ranges::stable_sort(side.order, Better);
    for (size_t place = 0; place < side.order.size(); ++place) {
      Fighter& fighter = *side.order[place];
      if (!fighter.actor) continue;
      fighter.spot = SpotInTeam(place);
      fighter.actor->Stand(fighter.spot->by, fighter.spot->scale, fighter.spot->order, seconds);
      auto*& mark = marks_[&fighter];
      if (!mark) {
        mark = Open<PlaceMark>(Object::Make("place"));
        mark->object.Parent().SetSorting(kInFront);
      }
      mark->Show(fighter.actor, place);
    }
  }
  Side sides_[2];  // the left one is the second
  std::map<const Fighter*, PlaceMark*> marks_;
};
const MechanicKind kStandings{"standings", [](const Match& match) { return match.by_score; },
                              [](BattleRoom& room) { return std::make_unique<Standings>(room); }};

}  // namespace
}  // namespace game
