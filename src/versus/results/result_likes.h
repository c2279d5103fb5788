#pragma once
// Whoever sang together may say on the result's page that he liked it.

#include "battle/match.h"
#include "platform/ui/widgets.h"

namespace game {

// `page` is its name in traces. For oneself, and for the computer, there is no button.
void LetLike(platform::Button button, std::shared_ptr<Match> match, const Fighter& whom, const char* page);
platform::Task<> ShowLikesOf(std::shared_ptr<Match> match);  // of the recorded players, as the result tells them

}  // namespace game
