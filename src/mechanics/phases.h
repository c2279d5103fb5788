#pragma once
// Parts of a song that are won by themselves. This mechanic follows the music, shows who is ahead, settles each phase 2 s
// after its end, and tells all others when one has begun and who has won it. What its end looks like is the season's.

#include "battle/battle_room.h"

namespace game {

// What a season makes of a phase: rows, read by one class for two singers and for six.
enum class Reveal {  // at its end, before all else:
  None,
  Named,   // the phase's own display
  Toss,    // a coin
  Always,  // its own display, or a coin
  Box,     // a box, for who has won
  Wheel,   // a wheel with all prizes
};
enum class PhaseEffect { None, Song, Outcome, ShieldsAndBlow, Blow };  // once it is settled
struct PhaseTheme {
  Reveal reveal;
  PhaseEffect effect;
  enum { Plain, Race, Giants } match = Plain;        // who is ahead runs in front; whoever never misses grows
  enum { OfAll, OfTeam, OfWinner } outcome = OfAll;  // the common one, the winners' own in teams, or always theirs
};
const PhaseTheme& PhaseThemeOf(const Match& match);
int SeasonIn(const Match& match);  // the id of whose rules hold in it; 0: none

WorldFaction FactionOf(const Match& match, PlayType side);  // for which it fights in the season
int PhasePoints(const Match& match, int phase, PlayType side);
PlayType WinnerOf(const Match& match, int phase);  // by the points counted so far; None: a draw
// What a phase has for this faction, or for all (None): {"display_type", "action_type", "npcs", "npc_level", "win_animation",
// "box_id"}; null: nothing.
const Json& OutcomeOf(const Phase& phase, WorldFaction faction);
const Json& OutcomeOf(const Match& match, int phase, PlayType winner);  // what follows when this side has won it
// The one that names who comes then: the common one, for whoever has won, if it names anybody.
const Json& InvitingOutcome(const Phase& phase, const Json& outcome);

// What a phase's bundle brings: {"SliderUIInfo": "bar", "PkConfig": {"displayAnimator": "verdict", "displayTs": 1500}}.
struct PhaseLook {
  TemplatePtr bar, verdict;
  double verdict_time = 1500;          // ms
  void Take(Match& match, int phase);  // what it doesn't bring stays as it was
};

std::unique_ptr<Mechanic> FollowPhases(Battle& battle);  // the rules alone

}  // namespace game
