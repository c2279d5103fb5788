#include "social/emoticons/private_messages.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/toast.h"
#include "online/room.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/places.h"
#include "shell/widgets/players.h"
#include "social/emoticons/bubble.h"
#include "social/emoticons/drawer.h"
#include "social/friends/ignore.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

enum class PrivateMessageType { Emoticon = 1, Like };

struct PrivateMessage {  // 955
  PlayerInfoModel from;
  PrivateMessageType type{};
  std::string reply_id;
  std::optional<EmoticonInfoModel> emoticon;
  void Json(JsonFields& f) { f("source", from)("type", type)("reply_client_id", reply_id)("emoticon", emoticon); }
};

void Track(const char* label) { Tracker::Send("v2_home_vevavodur_sticker", label); }
void Send(const EmoticonInfoModel& emoticon, const PlayerInfoModel& to, const std::string& reply_id);

// One that the player answers stays until he has done so.
class PrivateMessageToast : public BaseToastMessage {
 public:
  void Fill(const PrivateMessage& message) {
    Track("show");
    ShowPlayer(message.from, TextKey("message_received"));
    bubble->Show(*message.emoticon, {.stays = true, .bare = true});
    answer->Chosen = [message](const EmoticonInfoModel& emoticon) { Send(emoticon, message.from, message.reply_id); };
    answer->Opened.Subscribe(this, [this](bool open) {
      answers_ = open;
      if (open) Track("click_reply");
      ResetInvoke(!open);
    });
    ignore.SetTask([this, from = message.from] { return Ignore(from); });
  }
  void GiveWay() {
    if (!answers_) Dismiss();
  }
  void FillSent(const EmoticonInfoModel& emoticon, const PlayerInfoModel& to) {
    Track("show");
    ShowOnly(emoticon, to, TextKey("message_sent"));
  }
  void FillHeard(const EmoticonInfoModel& emoticon, const PlayerInfoModel& from) {
    ShowOnly(emoticon, from, TextKey("message_received"));
  }

 private:
  void ShowOnly(const EmoticonInfoModel& emoticon, const PlayerInfoModel& player, const char* about) {
    ShowPlayer(player, about);
    bubble->Show(emoticon, {.stays = true, .bare = true});
    answer->object.SetActive(false);
    ignore.SetActive(false);
  }
  Task<> Ignore(PlayerInfoModel from) {
    ResetInvoke(false);
    if (co_await AskToIgnore(std::move(from), {IgnoreType::Emotion})) Dismiss();
    else ResetInvoke(true);
  }
  void ShowPlayer(const PlayerInfoModel& player, const char* key) {
    rank->Show(player.RankInfo);
    name = NameOf(player.User);
    about = I18N::Text(key);
  }

  RankImage* rank = Open<RankImage>(ui("rank"));
  Text name = ui("name"), about = ui("about");
  EmoticonBubble* bubble = Open<EmoticonBubble>(ui("emoticon"));
  EmoticonDrawer* answer = Open<EmoticonDrawer>(ui("answer"));
  Button ignore = ui("ignore");
  bool answers_ = false;
};

void Send(const EmoticonInfoModel& emoticon, const PlayerInfoModel& to, const std::string& reply_id) {
  Track("reply_sent");  // also where it is the first word
  const std::string id = to.PlayerID();
  if (id.empty()) return;
  if (Home().State != LinkState::Available) return ToastManager::Show(I18N::Text("vs_network_error"));
  auto* toast = ToastMessageManager::Instance().Create<PrivateMessageToast>();
  toast->FillSent(emoticon, to);
  toast->ShowPrivateMessageWithTime();
  Emoticons::Instance().Used(emoticon.EID);
  Json payload = Json::Object{{"target_id", id}, {"emoticon", platform::WriteJson(emoticon)}, {"type", 1}};
  if (!reply_id.empty()) payload.Set("reply_client_id", reply_id);
  Home().Send(WSMessageType::PrivateMessage, std::move(payload));
}

class PrivateMessages : public Singleton<PrivateMessages> {
 public:
  PrivateMessages() {
    Home().On<PrivateMessage>(WSMessageType::PrivateMessageResponse, this, [this](const PrivateMessage& message) {
      const bool shows =
          message.type == PrivateMessageType::Emoticon && message.emoticon && !message.from.PlayerID().empty();
      if (shows) Show(message);
    });
    NotificationCenter::ShowEmojiMulti.Subscribe(this, [](const EmoticonInfoModel& emoticon, const std::string& by) {
      const Room* room = Rooms::Instance().Current();
      if (room && room->Place == GameLocation::Prepare) ShowInRoom(*room, emoticon, by);
    });
  }

 private:
  // Whoever edits his looks doesn't see the others in the room.
  static void ShowInRoom(const Room& room, const EmoticonInfoModel& emoticon, const std::string& by) {
    const RoomPlayer* me = room.Me();
    const auto& players = room.Players.Get();
    const auto from = std::ranges::find(players, by, &RoomPlayer::id);
    if (!me || me->status != RoomPlayer::Editing || from == players.end() || &*from == me) return;
    auto* toast = ToastMessageManager::Instance().Create<PrivateMessageToast>();
    toast->FillHeard(emoticon, CardOf(*from));
    toast->ShowPrivateMessageWithTime();
  }
  Task<> Show(PrivateMessage message) {
    co_await Until([] { return !Sings(); });  // it waits for the song's end
    if (IsIgnored(IgnoreType::Emotion, message.from.PlayerID())) co_return;
    auto* toast = ToastMessageManager::Instance().Create<PrivateMessageToast>();
    toast->Fill(message);
    toast->ShowPrivateMessageWithTime();
    if (const auto before = std::exchange(latest_[message.from.PlayerID()], toast)) before->GiveWay();
  }

  std::map<std::string, Ref<PrivateMessageToast>> latest_;  // by player: who says much doesn't fill the screen
};
const BeginsWithPlayer<PrivateMessages> kListen;

}  // namespace

Task<> SendPrivateEmoticon(PlayerInfoModel to) {
  const auto emoticon = co_await ChooseEmoticon(I18N::TextWithArgs("message_to", {NameOf(to.User)}));
  if (emoticon) Send(*emoticon, to, "");
}

}  // namespace game
