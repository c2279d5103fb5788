#pragma once
// The latest ranked match, as this device remembers it through a restart. One that was entered must be settled before
// the next: by its report, or by the versus tab.

#include "foundation/preferences.h"
#include "platform/run/task.h"

namespace game {

struct LastMatch {
  enum Kind { None, Recorded, Live };
  enum class Action { Cancel = 1, Enter, GiveUp };

  static void Forget();
  static void Found(Kind kind, const std::string& id);
  static void Enter();  // from now on it counts
  static void Settled();
  static platform::Task<> Tell(Action action);  // the server. Throws when it can't be reached; its answer isn't read

  static inline bool not_loaded = false;  // it was entered, but never began

  static inline const PlayerPrefNormalBool Entered{"Pref.ZodezaRadori.IsInVersusGame", false};
  static inline const PlayerPrefNormalInt Type{"Pref.ZodezaRadori.last.match.type", None};
  static inline const PlayerPrefNormalString ID{"Pref.ZodezaRadori.last.match.id.saved", ""},
      Room{"Pref.ZodezaRadori.last.match.room.id", ""},
      Token{"Pref.ZodezaRadori.Stoken", ""};  // goes with the next search
};

}  // namespace game
