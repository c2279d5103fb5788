// A number at his feet says which place each singer has on his side; a player against whom all others sing has his among
// them. In a team the best one stands in front, and changes places with whoever overtakes him, but for a god who helps them.

#include <algorithm>

#include "battle/battle_room.h"

namespace game {
namespace {

constexpr double kChange = 0.5, kCalm = 3000;  // s; ms between two changes of a side
constexpr float kSmall = 0.5f;                 // of a mark's size, for small singers

class PlaceMark : public View {
 public:
  void Show(Ref<Actor> whose, size_t place) {
    actor = whose;
    object.SetSorting(kAboveSingers);
    number = std::to_string(place + 1);
    number.SetColor(StyleColor(place == 0 ? "on_accent" : "ink"));
    plate.SetColor(StyleColor(place == 0 ? "accent" : "pressed"));
  }

 private:
  void Late() override {
    if (!actor) return;
    object.SetAlpha(actor->object.Active() ? 1 : 0);  // he may not have arrived
    object.SetPosition(actor->Feet());
    object.SetScale(kOnStage * std::clamp(2 * actor->object.Scale().y, kSmall, 1.f));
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
  explicit Standings(BattleRoom& room) : match_(*room.match) {
    for (Fighter& fighter : match_.fighters)
      if (const bool alone = Alone(fighter); !alone || !fighter.id.empty())
        sides_[(fighter.side == PlayType::Boss) != alone].order.push_back(&fighter);
    for (Side& side : sides_) {
      std::ranges::stable_sort(side.order, {}, &Fighter::place);
      Arrange(side, 0);
    }
  }
  // Those who are close would change places at each hit.
  void Frame(double now) override {
    for (Side& side : sides_) {
      if (now < side.moved + kCalm || std::ranges::is_sorted(side.order, Better)) continue;
      side.moved = now;
      Arrange(side, kChange);
    }
  }
  Task<> Ended(Json) override {
    for (const auto& [fighter, mark] : marks_)
      if (mark) mark->object.SetActive(false);
    return {};
  }

 private:
  struct Side {
    std::vector<Fighter*> order;
    double moved = 0;  // ms of the song
  };
  bool Alone(const Fighter& fighter) const { return SingersOf(match_, fighter.side) == 1; }
  void Arrange(Side& side, double seconds) {
    std::ranges::stable_sort(side.order, Better);
    size_t place = 0, in_team = 0;
    for (Fighter* fighter : side.order) {
      const bool helps = Helps(match_, *fighter);
      auto*& mark = marks_[fighter];
      if (!mark && !helps) mark = Open<PlaceMark>(Object::Make("place"));
      if (mark) mark->Show(fighter->actor, place++);
      if (!match_.by_score || Alone(*fighter)) continue;
      const size_t spot = helps ? kHelper : in_team++;
      fighter->spot = SpotInTeam(spot);
      if (fighter->actor) fighter->actor->Stand(fighter->spot->by, fighter->spot->scale, fighter->spot->order, seconds);
    }
  }
  Match& match_;
  Side sides_[2];  // the left one is the second
  std::map<const Fighter*, PlaceMark*> marks_;
};
const MechanicKind kStandings{"standings",
                              [](const Match& match) { return match.by_score || match.mode == PlayMode::WorldBoss; },
                              [](BattleRoom& room) { return std::make_unique<Standings>(room); }};

}  // namespace
}  // namespace game
