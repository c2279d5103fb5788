// What the server says of friends while the game runs: somebody asks, somebody has agreed, requests wait.

#include "battle/player_card.h"
#include "foundation/app_state.h"
#include "foundation/hint_tags.h"
#include "foundation/player_message_dialog.h"
#include "foundation/red_dot.h"
#include "online/interruptions.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/widgets/players.h"
#include "social/friends/asking.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

struct FriendApply {  // message 943
  Acquaintance request;
  void Json(JsonFields& f) { f("friend_request", request); }
};

// The word in traces for where somebody asks.
const char* PlaceIn(FriendRefer refer) {
  if (refer == FriendRefer::PrivateRoom) return "private_room";
  return refer == FriendRefer::BossFight ? "boss_fight_home" : "";
}

class FriendRequestDialog : public BasePlayerMessageDialog {
 public:
  void Fill(const Acquaintance& request) {
    player_ = request.player;
    place_ = PlaceIn(request.refer);
    ShowVisitor(who, player_, ReferText(request.refer));
    Tracker::Send("v2_battle_mode_" + place_, "friend_request_window_show");
  }

 private:
  void OnCancel() override { Friends::Instance().Refuse(player_.PlayerID()); }
  Task<> OnApply() override {
    Tracker::Send("v2_battle_mode_" + place_, "friend_request_window_accept");
    if (co_await Friends::Instance().Answer({player_.PlayerID()}, FriendReply::Accept, false))
      Friends::Instance().Became(player_);
    DismissWithOKSE();
  }

  Object who = ui("who");
  PlayerInfoModel player_;
  std::string place_;
};

// Players ask each other where they meet. Nobody is asked over a song; afterwards, when the result shows.
Task<> ShowRequest(Acquaintance request) {
  if (!request.place || request.place->app != AppState::App || AwaitsDuel()) co_return;
  const GameLocation step = request.place->game;
  if (step == GameLocation::Prepare && AppState::Game != GameLocation::Prepare) co_return;
  if (Sings()) {
    co_await Until([] { return !Sings(); });
    if (AppState::Game != GameLocation::PlayRoomResult) co_return;
  }
  static std::map<std::string, Ref<FriendRequestDialog>> shown;  // by player: one at a time
  Ref<FriendRequestDialog>& dialog = shown[request.player.PlayerID()];
  if (dialog) co_return;
  dialog = DialogManager::GetIndependentDialog<FriendRequestDialog>();
  dialog->Fill(request);
  dialog->Show();
}

class FriendMessages : public Singleton<FriendMessages> {
 public:
  FriendMessages() {
    Home().On<FriendApply>(WSMessageType::FriendApply, this, [this](const FriendApply& asks) { Hear(asks.request); });
    Home().On<Json>(WSMessageType::FriendApplyPass, this, [](const Json& agreed) {
      const std::string id = agreed["player_id"].String();
      const auto& asked = Friends::Instance().asked;
      const auto known = asked.find(id);
      Friends::Instance().Became(known == asked.end() ? PlayerInfoModel{.User = UserModel{.PlayerID = id}}
                                                      : known->second);
    });
    Friends::Instance().Became.Subscribe(this, [](const PlayerInfoModel& player) {
      if (!Sings() && !NameOf(player.User).empty()) ShowPlayerToast(player, "been_added_result_page");
    });
    Home().On<Json>(WSMessageType::AppHint, this, [](const Json& hint) {
      const bool unseen = hint["pending_friend_ts"].Int() > HintTagHelper::CurrentModel.PendingFriendTs;
      RedDots::Instance().Set("versus/friends", unseen);
    });
    Home().State.Subscribe(this, [](LinkState state) {
      if (state == LinkState::Available) Home().Send(WSMessageType::RequestAppHint);
    });
  }

 private:
  Task<> Hear(Acquaintance request) { return ShowRequest(std::move(request)); }
};
const BeginsWithPlayer<FriendMessages> kListen;

}  // namespace
}  // namespace game
