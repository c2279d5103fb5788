#pragma once
// Parts of a song that are won by themselves. This mechanic follows the music, shows who is ahead, settles each phase 2 s
// after its end, and tells all others when one has begun and who has won it. What its end looks like is the season's.

#include "battle/battle_room.h"

namespace game {

// What a season's theme makes of a phase: rows, read by one class for two singers and for six.
enum class Reveal {
  None,
  Named,
  Toss,
  Always
};  // at its end: the phase's own display; a coin; its own or a default one
enum class PhaseEffect { Song, Outcome, ShieldsAndBlow, Blow };  // once it is settled
struct PhaseTheme {
  Reveal reveal;
  PhaseEffect effect;
  bool race = false;  // the one ahead runs in front
};
constexpr PhaseTheme kPhaseThemes[] = {
    // by VSSeasonModel::ThemeType
    {Reveal::Named, PhaseEffect::Song},         {Reveal::Named, PhaseEffect::Outcome},
    {Reveal::None, PhaseEffect::Outcome, true}, {Reveal::Named, PhaseEffect::ShieldsAndBlow},
    {Reveal::Toss, PhaseEffect::Outcome},       {Reveal::Always, PhaseEffect::Blow},
};
VSSeasonModel::ThemeType ThemeOf(const Match& match);  // a season without one has the first

WorldFaction FactionOf(const Match& match, PlayType side);  // for which it fights in the season
int PhasePoints(const Match& match, int phase, PlayType side);
PlayType WinnerOf(const Match& match, int phase);  // by the points counted so far; None: a draw
// What follows when this faction wins: {"display_type", "action_type", "npcs", "npc_level", "win_animation", "box_id"}; null:
// nothing. Most phases have the same for all.
const Json& OutcomeOf(const Phase& phase, WorldFaction winner);

// What a phase's bundle brings: {"SliderUIInfo": "bar", "PkConfig": {"displayAnimator": "verdict", "displayTs": 1500}}.
struct PhaseLook {
  TemplatePtr bar, verdict;    // none: as before
  double verdict_time = 1500;  // ms
  static PhaseLook Of(Match& match, int phase);
};

std::unique_ptr<Mechanic> FollowPhases(Battle& battle);  // the rules alone

}  // namespace game
