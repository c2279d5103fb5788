#include "versus/results/result_likes.h"

#include <algorithm>

#include "foundation/sounds.h"
#include "models/report_result.h"
#include "social/emoticons/emoticons.h"
#include "social/emoticons/likes.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

Task<> ShowLater(std::shared_ptr<Match> match, DummyLike like) {
  co_await Delay(like.Delay);
  const Fighter *from = match->Find(like.From), *to = match->Find(like.To);
  if (from && to) ShowLike(from->card, to->card);
}

}  // namespace

// Of many only those for the player.
Task<> ShowLikesOf(std::shared_ptr<Match> match) {
  constexpr ptrdiff_t kFew = 3;
  const bool few = std::ranges::count_if(match->fighters, [](const Fighter& f) { return !f.id.empty(); }) <= kFew;
  std::vector<Task<>> likes;
  for (const Json& told : match->result["likes"].Items())
    if (const auto like = FromJson<DummyLike>(told); few || like.To == match->Self().id)
      likes.push_back(ShowLater(match, like));
  co_await All(std::move(likes));
}

void LetLike(Button button, std::shared_ptr<Match> match, const Fighter& whom, const char* page) {
  button.SetActive(!whom.id.empty() && &whom != &match->Self());
  button.OnClick([=, to = whom.id] {
    Tracker::Send(std::string("v2_battle_mode_") + page, "click_like");
    SEPlayer::Instance().PlayOneShot("SE_Like_Tap");
    std::vector<std::string> told;  // all who are there
    for (const Fighter& fighter : match->fighters)
      if (fighter.live || &fighter == &match->Self()) told.push_back(fighter.id);
    Emoticons::Instance().Like(to, told);
    button.SetClickable(false);
  });
}

}  // namespace game
