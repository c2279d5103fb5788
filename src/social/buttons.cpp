// The buttons that lead here: to the friends from the tab Versus, to the emoticons before battles.

#include "online/personal_buttons.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "shell/places.h"
#include "social/emoticons/editor.h"
#include "social/friends/friends_dialog.h"
#include "social/guild/guild.h"

namespace game {
namespace {

const AddOn kFriends(AddOn::Versus, 5,
                     [](Object place) { Button(MakeLayout("FriendsButton", place)).OnClick(ShowFriends); });
const PersonalButton kEmoticons(40, "EmoticonsButton", [](std::string) { return ShowEmoticonEditor(); });

const Install kInvite([] { Rooms::InviteFriends = [] { ShowFriendsToInvite("private_room"); }; });

const Step kFriendsStep("friends", [](const auto&) { ShowFriends(); });
const Step kGuildStep("guild", [](const auto&) { Guild::Instance().Show(); });
const Step kEmoticonsStep("emoticons", [](const auto&) { ShowEmoticonEditor(); });

}  // namespace
}  // namespace game
