#include "mechanics/strike.h"

namespace game {

std::vector<Ref<Actor>> ActorsOf(const Match& match, PlayType side) {
  std::vector<Ref<Actor>> actors;
  for (const Fighter& fighter : match.fighters)
    if (fighter.side == side && fighter.actor) actors.push_back(fighter.actor);
  return actors;
}

Task<> Strike(Ref<Actor> attacker, std::vector<Ref<Actor>> victims, StageEffectPtr effect) {
  std::vector<Task<>> parts;
  if (attacker) parts.push_back(attacker->Perform(effect));
  for (const Ref<Actor>& victim : victims)
    if (victim) parts.push_back(victim->Suffer(effect));
  co_await All(std::move(parts));
}

}  // namespace game
