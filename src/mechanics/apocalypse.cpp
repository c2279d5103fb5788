// In an old season each phase is the end of the world. Singers who are ready for it dress accordingly until it is over.

#include "battle/battle_room.h"

namespace game {
namespace {

constexpr int kSeason = 15;

class Apocalypse : public Mechanic {
 public:
  explicit Apocalypse(BattleRoom& room) : match_(*room.match) {}
  void PhaseBegan(int) override { Tell(true); }
  void PhaseWon(int, PlayType) override { Tell(false); }
  void Returned() override { dressed_.clear(); }

 private:
  struct Dressed {
    Scope form;
    Task<> change;
  };
  void Tell(bool ends) {
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor && fighter.actor->Look().forms.contains(Form::Apocalypse))
        dressed_[&fighter].change = Change(fighter.actor, &dressed_[&fighter].form, ends);
  }
  static Task<> Change(Ref<Actor> singer, Scope* form, bool ends) {
    const auto dress = [=] { *form = ends ? singer->Take(Form::Apocalypse) : Scope(); };
    const Form way = ends ? Form::Entering : Form::Leaving;
    const RoleLook& look = singer->Look();
    if (!look.forms.contains(way)) co_return co_await singer->Change(dress);
    const Scope passing = singer->Take(way);
    dress();
    co_await Delay(double(ends ? look.figure.entering : look.figure.leaving));
  }

  Match& match_;
  std::map<const Fighter*, Dressed> dressed_;
};
const MechanicKind kApocalypse{
    "apocalypse",
    [](const Match& match) { return match.season && match.season->SeasonID == kSeason && !match.phases.empty(); },
    [](BattleRoom& room) { return std::make_unique<Apocalypse>(room); }};

}  // namespace
}  // namespace game
