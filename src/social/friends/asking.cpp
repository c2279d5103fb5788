#include "social/friends/asking.h"

#include "foundation/i18n.h"
#include "foundation/text_line.h"
#include "foundation/toast.h"
#include "shell/user_profile_manager.h"
#include "social/emoticons/drawer.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class PlayerToast : public BaseToastMessage {
 public:
  void Fill(const PlayerInfoModel& player, const std::string& text) {
    rank->Show(player.RankInfo);
    I18NUtils::AssembleSplittedTextByText(sentence, plain, {name}, text, {NameOf(player.User)});
  }

 private:
  RankImage* rank = Open<RankImage>(ui("rank"));
  Object sentence = ui("sentence");
  Text plain = ui("plain"), name = ui("name");
};

Task<> AskFromRow(Acquaintance whom, const char* event, std::function<void()> done) {
  Tracker::Send("v2_battle_mode_friend_manage", event);
  if (!co_await Friends::Instance().Apply(whom.player, whom.refer)) co_return;
  ShowPlayerToast(whom.player, "apply_friend_popup");
  done();
}

// Beside another player's name: ask him, asked, a friend.
class FriendButton : public View {
 public:
  void Show(const PlayerInfoModel& player, std::string screen) {
    player_ = player;
    screen_ = std::move(screen);
    ShowState();
  }

 private:
  void Created() override {
    button.OnClick([this] { Ask(); });
    Friends::Instance().Became.Subscribe(this, [this](const PlayerInfoModel& player) {
      if (player.PlayerID() == player_.PlayerID()) ShowState();
    });
  }
  void Ask() {
    if (player_.PlayerID().empty()) return;
    Tracker::Send("v2_battle_mode_" + screen_, "click_add_friend");
    Friends::Instance().ApplyFromHere(player_);
    ShowPlayerToast(player_, "apply_friend_popup");
    ShowState();
  }
  void ShowState() {
    const Friends& friends = Friends::Instance();
    const bool is_friend = friends.Knows(player_), is_asked = !is_friend && friends.asked.contains(player_.PlayerID());
    friendly.SetActive(is_friend);
    asked.SetActive(is_asked);
    add.SetActive(!is_friend && !is_asked);
    button.SetClickable(add.Active());
  }

  Button button = ui("button");
  Object add = ui("add"), asked = ui("asked"), friendly = ui("friendly");
  PlayerInfoModel player_;
  std::string screen_;
};

void ShowBeside(Object place, const PlayerInfoModel& player, const char* screen) {
  place.SetActive(!player.PlayerID().empty());  // nobody can be asked who is no player
  const bool self = player.PlayerID() == UserProfileManager::Instance().GetCurrentPlayerID();
  const Object shown = place.Find(self ? "drawer" : "friend");
  for (const Object& child : place.Children()) child.SetActive(child == shown);
  if (self) {
    auto* drawer = shown ? shown.Get<EmoticonDrawer>() : Open<EmoticonDrawer>(place);
    drawer->object.SetName("drawer");
    drawer->SendFrom(screen);
  } else {
    auto* button = shown ? shown.Get<FriendButton>() : Open<FriendButton>(place);
    button->object.SetName("friend");
    button->Show(player, screen);
  }
}
const Install kBeside([] { PlayerRow::Beside = ShowBeside; });

}  // namespace

PlayerRow::Action AskAction(const Acquaintance& whom, const char* event, std::function<void()> done) {
  const Friends& friends = Friends::Instance();
  if (whom.player.PlayerID() == UserProfileManager::Instance().GetCurrentPlayerID()) return {I18N::Text("vs_you")};
  if (friends.Knows(whom.player)) return {I18N::Text("already_friends")};
  const bool asked = whom.state == Acquaintance::AcceptState::Applied || friends.asked.contains(whom.player.PlayerID());
  if (asked) return {I18N::Text("have_applied_friend")};
  return {I18N::Text("apply_friend"), [=] { return AskFromRow(whom, event, done); }};
}

void ShowPlayerToast(const PlayerInfoModel& player, const std::string& key) {
  auto* toast = ToastMessageManager::Instance().Create<PlayerToast>();
  toast->Fill(player, I18N::Text(key));
  toast->ShowWithTime();
}

}  // namespace game
