// A step of a scripted run: "ranked won" ends a ranked match, and the tab shows what it has changed.

#include "platform/run/steps.h"
#include "foundation/notifications.h"
#include "net/network_helper.h"
#include "versus/hub/last_match.h"

namespace game {
namespace {

const Step kRanked("ranked", 1, [](Step::Words words) -> Task<> {
  const auto reply = co_await NetworkHelper::TrySimplePostRequestAsync<Json>("/control/match", {},
                                                                             Json::Object{{"verdict", words[1]}});
  LastMatch::Found(LastMatch::Recorded, reply["match_id"].String());
  LastMatch::Settled();
  Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToBattle});
});

}  // namespace
}  // namespace game
