// Steps of a scripted run that open what has no button yet.

#include "platform/run/steps.h"
#include "social/emoticons/editor.h"
#include "social/friends/friends_dialog.h"

namespace game {
namespace {

const Step kFriends("friends", [](const auto&) { ShowFriends(); });
const Step kEmoticons("emoticons", [](const auto&) { ShowEmoticonEditor(); });

}  // namespace
}  // namespace game
