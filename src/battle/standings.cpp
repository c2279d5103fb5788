// The best of a side stands in front, and changes places with whoever overtakes him. A number at his feet says which place
// he has.

#include <algorithm>

#include "battle/battle_room.h"

namespace game {
namespace {

constexpr double kChange = 0.5;  // s
constexpr int kInFront = 12;     // of all singers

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

class Standings : public Mechanic {
 public:
  explicit Standings(BattleRoom& room) : match_(*room.match) {
    for (const PlayType side : {PlayType::Boss, PlayType::Bf})
      if (SingersOf(match_, side) > 1) Arrange(side, 0);
  }
  void Judged(Fighter& by, const Hit&, const Note*) override {
    if (order_.contains(by.side) && OrderOf(by.side) != order_[by.side]) Arrange(by.side, kChange);
  }

 private:
  using Order = std::vector<const Fighter*>;
  Order OrderOf(PlayType side) const {
    Order order = Standing(match_);
    std::erase_if(order, [side](const Fighter* fighter) { return fighter->side != side; });
    return order;
  }
  void Arrange(PlayType side, double seconds) {
    order_[side] = OrderOf(side);
    for (size_t place = 0; place < order_[side].size(); ++place) {
      Fighter& fighter = *match_.Find(order_[side][place]->id);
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
  Match& match_;
  std::map<PlayType, Order> order_;
  std::map<const Fighter*, PlaceMark*> marks_;
};
const MechanicKind kStandings{"standings", [](const Match& match) { return match.by_score; },
                              [](BattleRoom& room) { return std::make_unique<Standings>(room); }};

}  // namespace
}  // namespace game
