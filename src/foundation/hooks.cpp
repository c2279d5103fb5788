#include "foundation/hooks.h"

#include "models/season.h"

namespace game {

int AppState::SeasonID() { return Season ? Season->SeasonID : 0; }

}  // namespace game
