#include "mechanics/strike.h"

#include <algorithm>

#include "models/season.h"
#include "net/app_config_manager.h"
#include "platform/data/files.h"

namespace game {

static std::vector<const Fighter*> OnStage(const Match& match, PlayType side) {
  std::vector<const Fighter*> standing;
  for (const Fighter& fighter : match.fighters)
    if (fighter.side == side && fighter.actor) standing.push_back(&fighter);
  std::ranges::stable_sort(standing, {}, &Fighter::place);
  return standing;
}

static std::vector<const Fighter*> WithoutHelpers(const Match& match, PlayType side) {
  std::vector<const Fighter*> standing = OnStage(match, side);
  std::erase_if(standing, [&](const Fighter* fighter) { return Helps(match, *fighter); });
  return standing;
}
static std::vector<Ref<Actor>> Figures(const std::vector<const Fighter*>& of) {
  std::vector<Ref<Actor>> actors;
  for (const Fighter* fighter : of) actors.push_back(fighter->actor);
  return actors;
}

std::vector<Ref<Actor>> ActorsOf(const Match& match, PlayType side) { return Figures(OnStage(match, side)); }
std::vector<Ref<Actor>> VictimsOf(const Match& match, PlayType side) { return Figures(WithoutHelpers(match, side)); }

std::vector<Pair> PairsOf(const Match& match, PlayType winner) {
  const auto winners = WithoutHelpers(match, winner), losers = WithoutHelpers(match, Opposite(winner));
  const bool duel = winners.size() == 1 && losers.size() == 1;
  std::vector<Pair> pairs;
  for (const Fighter* loser : losers) {
    const auto at = std::ranges::find_if(winners, [&](const Fighter* by) { return duel || by->place == loser->place; });
    if (at != winners.end()) pairs.push_back({*at, loser});
  }
  return pairs;
}

Task<> Strike(Ref<Actor> attacker, std::vector<Ref<Actor>> victims, StageEffectPtr effect, float beaten) {
  std::vector<Task<>> parts;
  if (attacker) parts.push_back(attacker->Perform(effect));
  for (const Ref<Actor>& victim : victims)
    if (victim) parts.push_back(victim->Suffer(effect, beaten));
  co_await All(std::move(parts));
}

StageEffectPtr OwnEffect(const Match& match, const Fighter& fighter) {
  if (!fighter.actor) return nullptr;
  const int season = match.season ? match.season->SeasonID : 0;
  for (const char* name : {kStrike, "effect_config"})  // that of its win action first
    if (const auto& effects = fighter.actor->Look().effects; effects.contains(name))
      if (const StageEffectPtr own = effects.at(name); own && (own->season == 0 || own->season == season)) return own;
  return nullptr;
}

StageEffectPtr CommonStrike(const std::string& folder, const std::string& name) {
  static std::map<std::string, StageEffectPtr> known;
  StageEffectPtr& strike = known[folder + '/' + name];
  if (!strike)
    strike =
        StageEffect::Take(*Bundle::Read(PackDirectory(PackageDirectory() + "/assets/bundles/strikes/" + folder)), name);
  return strike;
}

uint32_t HashOf(std::string_view id) {
  uint32_t hash = 2166136261;
  for (const char letter : id) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619;
  return hash;
}

float FullCharge(int64_t steps) {
  enum Rule { Percent, Count };
  static constexpr ConfigKey<int> kRule{"execute_fixed_type", Percent}, kAmount{"execute_fixed_value", 20};
  const int rule = kRule();
  if (rule != Percent && rule != Count) return 1;
  return std::max(1.f, rule == Count ? float(kAmount()) : float(steps * kAmount()) / 100);
}

}  // namespace game
