// In an old season each phase is the end of the world. Singers who are ready for it dress accordingly until it is over.

#include "battle/battle_room.h"
#include "models/season.h"

namespace game {
namespace {

constexpr int kSeason = 15;

class Costume : public Owner {
 public:
  explicit Costume(Ref<Actor> singer) : singer_(singer) {}
  ~Costume() override { EndTasks(); }
  void Wear(bool wears) {
    change_.Cancel();
    change_ = Change(wears);
  }
  void TakeOff() {
    change_.Cancel();
    form_.Close();
  }

 private:
  Task<> Change(bool wears) {
    const auto dress = [this, wears] { form_ = wears ? singer_->Take(Form::Apocalypse) : Scope(); };
    const Form way = wears ? Form::Entering : Form::Leaving;
    const RoleLook& look = singer_->Look();
    if (!look.forms.contains(Form::Apocalypse)) co_return dress();
    if (!look.forms.contains(way)) co_return co_await singer_->Change(dress);
    const Scope passing = singer_->Take(way);
    dress();
    co_await Delay(double(wears ? look.figure.entering : look.figure.leaving));
  }
  const Ref<Actor> singer_;
  Scope form_;
  Task<> change_;
};

class Apocalypse : public Mechanic {
 public:
  explicit Apocalypse(BattleRoom& room) {
    for (const Fighter& fighter : room.match->fighters)
      if (fighter.actor) costumes_.push_back(std::make_unique<Costume>(fighter.actor));
  }
  void PhaseBegan(int) override {
    for (const auto& costume : costumes_) costume->Wear(true);
  }
  void PhaseWon(int, PlayType) override {
    for (const auto& costume : costumes_) costume->Wear(false);
  }
  void Returned() override {
    for (const auto& costume : costumes_) costume->TakeOff();
  }

 private:
  std::vector<std::unique_ptr<Costume>> costumes_;
};
const MechanicKind kApocalypse{
    "apocalypse",
    [](const Match& match) { return match.season && match.season->SeasonID == kSeason && !match.phases.empty(); },
    [](BattleRoom& room) { return std::make_unique<Apocalypse>(room); }};

}  // namespace
}  // namespace game
