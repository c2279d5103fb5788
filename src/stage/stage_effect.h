#pragma once
// How an arrival, an attack, a shield or a kill looks: a record in a bundle, NAME.json, whose fields name other parts of
// it. Any part may be missing.
//
//   {"animDurationMs": 2000, "cameraScale": 0.9, "prefab": "entry_effect", "roleAnimatorController": "role"}

#include "content/downloads.h"
#include "platform/tree/template.h"
#include "stage/role_moves.h"

namespace game {

struct StageEffect {
  enum PlayType : int { Any, ForDefence, ForAttack };
  int64_t ms = 0;                          // how long it lasts
  float camera = 1;                        // the scale that it asks for
  TemplatePtr object, object_left;         // at who arrives, or suffers
  TemplatePtr own, own_left;               // at the attacker
  AnimatorControllerPtr victim, attacker;  // how they move meanwhile
  TemplatePtr icon, option;                // while it lasts; where a winner chooses it
  TemplatePtr place;                       // where the winner stands afterwards
  TemplatePtr surprise, note;              // over the stage, of a guest who strikes; on notes that lead to it
  PlayType play = Any;
  int season = 0;                                         // the only one in which it counts; 0: in all
  bool hide_attacker = false, keep = false, god = false;  // keep: it stays with whom it has beaten
  bool bursts = false;                                    // who has suffered it is gone with a bang
  BaseEffectConfig untouched;                             // what it doesn't move

  // Without a left one, the other is mirrored.
  Object Make(Object parent, bool left, bool attacks = false, bool silent = false) const;
  static std::shared_ptr<const StageEffect> Take(const Bundle& bundle, const std::string& name);  // none: none
};
using StageEffectPtr = std::shared_ptr<const StageEffect>;
using StageEffects = std::map<std::string, StageEffectPtr>;  // by their names in a bundle

// Its animator tells what to hear: event 0.45:SE_UnderAttack
Object MakeSounding(const Template& of, Object parent = {});

// All that a bundle holds; none when it can't be had. The latest ones are kept.
Task<StageEffects> LoadEffects(std::optional<RemoteLocationModel> bundle, ContentPath directory,
                               std::stop_token stop = {});

}  // namespace game
