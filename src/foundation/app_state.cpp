#include "foundation/app_state.h"

#include "models/season.h"

namespace game {

int AppState::SeasonID() { return Season ? Season->SeasonID : 0; }

}  // namespace game
