#include "versus/results/result_likes.h"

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

Task<> ShowLikesOf(std::shared_ptr<Match> match) {
  std::vector<Task<>> likes;
  for (const Json& like : match->result["likes"].Items()) likes.push_back(ShowLater(match, FromJson<DummyLike>(like)));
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
