#include "battle/match.h"

#include <algorithm>
#include <cmath>

#include "platform/draw/draw.h"
#include "stage/actor.h"

namespace game {

int Fighter::NextRole(int after) const {
  const int roles = team ? int(team->roles.size()) : 0;
  return roles > 0 ? (after + 1) % roles : 0;
}

std::function<int64_t()> SteadyClock() {
  const int64_t ahead = AppState::ServerTime() - std::llround(MachineTime() * 1000);
  return [ahead] { return std::llround(MachineTime() * 1000) + ahead; };
}

Fighter* Match::Find(const std::string& id) {
  const auto found = std::ranges::find(fighters, id, &Fighter::id);
  return found == fighters.end() ? nullptr : &*found;
}

Json::Object Match::Trace() const {
  const bool in_room = mode == PlayMode::MatchOnline || mode == PlayMode::PrivateRoom;
  return {{"aid", stage.Aid},
          {"sid", stage.Sid},
          {"role", ToDescription(stage.GetPlayType())},
          {"refer", "battle"},
          {"mode", in_room ? "room_battle" : label}};
}

void Match::Leave(std::exception_ptr why) {
  if (const auto go = std::exchange(leave, nullptr)) go(why);
}

void Match::TakeAssets(const Match& before) {
  assets = before.assets;
  for (Fighter& fighter : fighters)
    for (const Fighter& known : before.fighters)
      if (known.id == fighter.id) {
        fighter.team = known.team;
        if (known.process == fighter.process) fighter.record = known.record;
      }
}

int Match::PhaseAt(int ts) const {
  const auto phase = std::ranges::find_if(phases, [&](const Phase& p) { return p.start <= ts && ts <= p.end; });
  return phase == phases.end() ? -1 : int(phase - phases.begin());
}

int SideScore(const Match& match, PlayType side) {
  if (match.points) return match.points(match, side);
  int score = 0;
  for (const Fighter& fighter : match.fighters)
    if (fighter.side == side) score += fighter.tally.Points();
  return score;
}

int SingersOf(const Match& match, PlayType side) {
  return int(std::ranges::count(match.fighters, side, &Fighter::side));
}

bool Helps(const Match& match, const Fighter& fighter) { return fighter.called && SingersOf(match, fighter.side) > 1; }

bool Crowded(const Match& match, PlayType side) {
  constexpr int kTeam = 3;
  return std::ranges::count_if(match.fighters, [&](const Fighter& fighter) {
           return fighter.side == side && !Helps(match, fighter);
         }) > kTeam;
}

Color ColorOf(const Match& match, PlayType side) {
  const auto look = match.sides.find(side);
  const bool own = look != match.sides.end() && look->second.color;
  return own ? *look->second.color : StyleColor(side == PlayType::Boss ? "lane3" : "lane2");
}

const Fighter* InFront(const Match& match, PlayType side) {
  for (const size_t who : {match.self, match.shown})
    if (who < match.fighters.size() && match.fighters[who].side == side) return &match.fighters[who];
  const auto first = std::ranges::find(match.fighters, side, &Fighter::side);
  return first == match.fighters.end() ? nullptr : &*first;
}

static VSRankModel RankOf(const Fighter& fighter) { return fighter.card.RankInfo.value_or(VSRankModel()); }

size_t RivalToShow(const Match& match) {
  const PlayType own = match.fighters[match.self].side;
  const auto good = [&](const Fighter& f) { return f.side != own && f.presence == Presence::Here; };
  if (match.shown < match.fighters.size() && good(match.fighters[match.shown])) return match.shown;
  const Fighter* best = nullptr;
  for (const Fighter& fighter : match.fighters) {
    if (fighter.side == own) continue;
    const bool better =
        !best || (good(fighter) == good(*best) ? RankOf(fighter).IsAbove(RankOf(*best)) : good(fighter));
    if (better) best = &fighter;
  }
  return best ? size_t(best - match.fighters.data()) : match.self;
}

std::vector<const Fighter*> Standing(const Match& match) {
  std::vector<const Fighter*> standing;
  for (const Fighter& fighter : match.fighters) standing.push_back(&fighter);
  const auto order = [](const Fighter* fighter) {
    return std::pair(-fighter->tally.Points(), std::string_view(fighter->name));
  };
  std::ranges::stable_sort(standing, {}, order);
  return standing;
}

}  // namespace game
