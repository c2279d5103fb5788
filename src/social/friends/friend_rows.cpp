// The list of recent players and friends.

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "online/room.h"
#include "platform/tree/tween.h"
#include "social/emoticons/private_messages.h"
#include "social/friends/asking.h"
#include "social/friends/friends_dialog.h"
#include "social/friends/invitations.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kRowHeight = 152, kTitleHeight = 96;
constexpr size_t kAlwaysShown = 2;  // recent players

void Track(const char* label) { Tracker::Send("v2_battle_mode_friend_manage", label); }

class FriendsTitle : public View {
 public:
  void Show(const std::string& text, bool folds, bool open, std::function<void()> fold) {
    title = text;
    more.SetActive(folds);
    more.SetCaption(I18N::Text(open ? "friends_fewer" : "friends_all"));
    more.SetClick(std::move(fold));
  }

 private:
  Text title = ui("title");
  Button more = ui("more");
};

bool RoomIsFull() {  // whom the server plays makes room
  const Room* room = Rooms::Instance().Current();
  const auto stays = [](const RoomPlayer& player) {
    return !player.id.empty() && player.real && player.online != RoomPlayer::Left;
  };
  return room && std::ranges::count_if(room->Players.Get(), stays) >= room->row.seats;
}

Task<> AskToRemove(PlayerInfoModel player) {
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogTool::CreateAlertDialog({.title = I18N::Text("friend_remove_title"),
                                                .message = I18N::Text("friend_remove_about"),
                                                .doneText = I18N::Text("friend_remove"),
                                                .doneAction = [=] { *agreed = true; },
                                                .showCancel = true});
  dialog->Content().DestroyChildren();
  Open<PlayerRow>(dialog->Content())->Show(player, StateLine(player));
  dialog->Show();
  co_await dialog->WaitForDismiss();
  if (!*agreed) co_return;
  Track("confirm_unfriend");
  co_await Friends::Instance().Remove(player.PlayerID());
}

}  // namespace

FriendRows::FriendRows() {
  rows.SetSource({[this] { return static_cast<int>(rows_.size()); }, [this](int row) { return rows_[row].height; },
                  [this](int row) { return rows_[row].view(); }});
  Friends::Instance().list.Now.Subscribe(this, [this](const FriendList& now) {
    now_ = now;
    recent_.Keep(now_.recent, [](const Acquaintance& met) { return met.player.PlayerID(); });
    friends_.Keep(now_.friends, &PlayerInfoModel::PlayerID);
    Refresh();
  });
}

void FriendRows::InviteFrom(std::string screen) {
  inviting_ = std::move(screen);
  Refresh();
}

void FriendRows::Shown() {
  watch_ = Friends::Instance().Watch();
  recent_.Forget();  // what is known from the last time is about to be renewed
  friends_.Forget();
}

void FriendRows::Refresh() {
  Build();
  rows.Reload(1 - rows.Position());
  nobody.SetActive(rows_.empty() && now_.Type != 0);  // not before they have come
}

void FriendRows::Build() {
  rows_.clear();
  if (!now_.recent.empty()) {
    const bool folds = now_.recent.size() > kAlwaysShown;
    rows_.push_back({kTitleHeight, [=, this] { return Title(I18N::Text("recently_player"), folds); }});
  }
  for (size_t i = 0; i < now_.recent.size(); ++i) {
    const float height = i < kAlwaysShown ? kRowHeight : kRowHeight * open_;
    if (height > 0) rows_.push_back({height, [this, met = now_.recent[i]] { return Recent(met); }});
  }
  if (now_.friends.empty()) {
    if (!rows_.empty()) rows_.push_back({kTitleHeight, [this] { return Title(I18N::Text("friends_nobody"), false); }});
    return;
  }
  const auto online = std::ranges::count_if(now_.friends, [](const PlayerInfoModel& player) {
    return player.GameState == GameState::Idle || player.GameState == GameState::Playing;
  });
  rows_.push_back({kTitleHeight,
                   [=, this] { return Title(I18N::TextWithArgs("online_friends", {std::to_string(online)}), false); }});
  for (const PlayerInfoModel& player : now_.friends)
    rows_.push_back({kRowHeight, [=, this] { return Friend(player); }});
}

void FriendRows::Fold() {
  if (std::exchange(folding_, true)) return;
  Track("click_recent_game_show_more");
  const auto open = [this](float share) {
    open_ = share;
    Refresh();
  };
  TweenTo(
      this, [this] { return open_; }, open, open_ > 0 ? 0.f : 1.f, 0.3, Ease::OutCubic)
      .OnEnd([this] { folding_ = false; });
}

View* FriendRows::Title(const std::string& text, bool folds) {
  auto* title = rows.Take<FriendsTitle>();
  title->Show(text, folds, open_ > 0, [this] { Fold(); });
  return title;
}

View* FriendRows::Recent(const Acquaintance& met) {
  auto* row = rows.Take<PlayerRow>();
  row->object.SetClips(true);
  if (inviting_.empty()) {
    const auto asked = [self = Ref(this)] {
      if (self) self->rows.Refresh();
    };
    row->Show(met.player, ReferText(met.refer), {AskAction(met, "click_recent_game_add_friend", asked)});
  } else if (met.player.GameState == GameState::Idle) {
    row->Show(met.player, StateLine(met.player), {InviteAction(met.player, ReferType::RecentPlayers)});
  } else {
    row->Show(met.player, StateLine(met.player));
  }
  return row;
}

View* FriendRows::Friend(const PlayerInfoModel& player) {
  auto* row = rows.Take<PlayerRow>();
  const bool free = player.GameState == GameState::Idle;
  std::vector<PlayerRow::Action> actions;
  if (free && !inviting_.empty()) actions = {InviteAction(player, ReferType::Friend)};
  if (free && inviting_.empty()) {
    actions = {{I18N::Text("friend_play"), [=] { return AskWhatToPlay(player); }},
               {"", [=] { return SendPrivateEmoticon(player); }, "DrawnSmile"}};
  }
  if (inviting_.empty()) actions.push_back({"", [=] { return AskToRemove(player); }, "DrawnDots"});
  row->Show(player, StateLine(player), std::move(actions));
  row->ShowState(player.GameState);
  return row;
}

PlayerRow::Action FriendRows::InviteAction(const PlayerInfoModel& player, ReferType how) {
  if (RoomIsFull()) return {I18N::Text("room_full")};
  if (Friends::Instance().invited.contains(player.PlayerID())) return {I18N::Text("have_invited_friend")};
  return {I18N::Text("invite_friend"), [=, this] { return Invite(player, how); }};
}

Task<> FriendRows::Invite(PlayerInfoModel player, ReferType how) {
  Tracker::Send("v2_battle_mode_" + inviting_, how == ReferType::Friend ? "invite_friend_sent" : "invite_recent_sent");
  co_await Friends::Instance().Invite(std::move(player), how);
  rows.Refresh();
}

}  // namespace game
