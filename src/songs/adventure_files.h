#pragma once
// The files of the adventure. A section's lie side by side: "current" holds those of the section to be played, "next"
// those of the one after it, which arrive while the player sings. Each is kept as it came, under its digest.

#include <optional>

#include "models/adventure.h"
#include "platform/data/bundle.h"
#include "platform/run/task.h"

namespace game {

struct AdventureFiles {
  static Task<> Bring(AdventureSection section);                       // what is there already stays. Throws
  static Task<std::optional<Bundle>> OpenStage(StageMetaModel stage);  // none: the stage has no bundle

  static Task<> BringNext(AdventureSection section);  // one file after another; never fails
  static Task<> TakeNext();                           // the next section's files are now the current ones

  static std::string Path(const RemoteLocationModel& file);  // throws for what is no digest
  static void Clean();                                       // both directories
};

}  // namespace game
