// A player who is a god offers to come to others, or is asked to. He waits, the server finds a battle, and it begins.

#include <algorithm>
#include <cstdio>
#include <deque>

#include "battle/player_card.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "online/interruptions.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "platform/run/within.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "roles/team_roles.h"
#include "shell/boot.h"
#include "shell/iris.h"
#include "telemetry/tracker.h"
#include "versus/summon/called.h"

namespace game {
namespace {

constexpr double kTaken = 5000;           // ms until the server must count on him, or let him go
constexpr int kPings = 200, kAnswer = 5;  // ms; s to answer a call
constexpr const char* kRoom = "BeingSummonedRoom";

enum class GodReply { Comes = 1, Declines, IsAHermit };
Task<> Answer(GodReply reply) {
  co_await Home().Ask(WSMessageType::PlayerSendSummonReply, Json::Object{{"type", static_cast<int>(reply)}});
}

GameStartInfo GameOf(const Message& start) {
  const auto mode = static_cast<AppLocation>(start.payload.Path("event_detail.mode_info.app_location").Int());
  const AppLocation known[] = {AppLocation::VSBattle, AppLocation::VSBossFight, AppLocation::TeamVS,
                               AppLocation::GuildGodSlaying};
  if (std::ranges::find(known, mode) == std::end(known)) throw UnexpectedException("called to an unknown game");
  return {.mode = mode, .by = GameStartInfo::Way::Summoned};
}

}  // namespace

Task<> GodCalls::Begin(bool asked) {
  End();
  Rooms::Instance().Leave();
  listen_ = Home().Received.Subscribe([this](const Message& message) {
    using enum WSMessageType;
    if (message.type == PlayerReceiveUDPPingRequest || message.type == PlayerReceiveSwitchToGameWS ||
        message.type == PlayerReceiveShutdownGameWS)
      heard_.push_back(message);
  });
  counted_on_ = true;
  bool taken = false;
  const Scope fails([&] {
    if (!taken) End();
  });  // also when whoever began it has gone
  if (asked) answer_ = Answer(GodReply::Comes);
  else Offer();
  const Message first = co_await Within(kTaken, Next(this));  // asks for his pings; or a battle is there already
  taken = true;
  run_ = Run(first);
}

void GodCalls::Offer() {
  Home().Send(WSMessageType::PlayerSendWaitingToSummon, Json::Object{{"season_id", AppState::SeasonID()}});
}

// Belongs to nobody, so it ends with whoever awaits it, and takes no message from his successor.
Task<Message> GodCalls::Next(Ref<GodCalls> god) {
  co_await Until([god] {
    return !god || !god->heard_.empty() || god->pings_failed_ || (god->game_ && god->game_->State == LinkState::Lost);
  });
  if (!god) throw Cancelled();
  if (god->heard_.empty() && god->pings_failed_) std::rethrow_exception(god->pings_failed_);
  if (god->heard_.empty()) throw NoResponseException("the line to the game is lost");
  const Message next = std::move(god->heard_.front());
  god->heard_.pop_front();
  co_return next;
}

// A game that falls through lets him wait again. One wait that was cancelled may have a successor already, so only one that
// fails cleans up.
Task<> GodCalls::Run(Message told) {
  using enum WSMessageType;
  std::exception_ptr failure;
  try {
    for (; told.type != RoomHostStart; told = co_await Next(this)) {
      if (told.type == PlayerReceiveUDPPingRequest)
        pings_ = TellPings(FromJson<std::vector<UdpServer>>(told.payload["udp_servers"]));
      if (told.type == PlayerReceiveSwitchToGameWS && !game_) Join(told.payload["ws_url"].String());
      if (told.type != PlayerReceiveShutdownGameWS || !game_) continue;
      Bury(std::move(game_));
      Offer();
    }
    const GameStartInfo game = GameOf(told);
    co_await Until([] { return ActiveScene() == kRoom; });
    counted_on_ = false;
    Rooms::Instance().Adopt(game, std::move(game_), told);
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  if (!failure) co_return;
  End();
  std::rethrow_exception(failure);
}

// A battle may be there before they are known, and needs them no more.
Task<> GodCalls::TellPings(std::vector<UdpServer> servers) {
  try {
    const auto pings = co_await PingServers(servers, kPings);
    co_await Home().Ask(WSMessageType::PingUpload, Json::Object{{"udp_info", WriteJson(pings)}});
  } catch (const std::exception&) {
    pings_failed_ = std::current_exception();
  }
}

void GodCalls::Join(const std::string& url) {
  using enum LinkRules::Until;
  pings_.Cancel();
  game_ = std::make_unique<Link>(
      url, Params(),
      LinkRules{.first = Open, .again = Open, .keep_alive = AppConfigManager::GetWebSocketConfig().GamingInterval});
  game_->Received.Subscribe(this, [this](const Message& message) {
    if (message.type == WSMessageType::RoomHostStart) heard_.push_back(message);
  });
}

Task<bool> GodCalls::GiveUp() {
  try {
    co_await Within(kTaken, Home().Ask(WSMessageType::PlayerSendCancelWaitingSummon));
    counted_on_ = false;
  } catch (const WSCommonErrorException&) {
    co_return false;
  } catch (const TimeoutError&) {
    // Nobody holds him. He says it once more, and goes.
  } catch (const std::exception&) {
    ReportError(std::current_exception());
    co_return false;
  }
  if (run_.Ended()) co_return false;  // the battle was faster
  End();
  co_return true;
}

void GodCalls::End() {
  if (std::exchange(counted_on_, false)) Home().Send(WSMessageType::PlayerSendCancelWaitingSummon);
  for (Task<>* task : {&run_, &answer_, &pings_}) task->Cancel();
  pings_failed_ = nullptr;
  listen_.Close();
  heard_.clear();
  if (game_) Bury(std::move(game_));
}

namespace {

// --- where he waits ---

void ShowWaitingRoom() {
  DialogManager::DismissAllDialog();
  AppManager::ChangeLocation(AppLocation::BeingSummoned, GameLocation::Prepare);
  GoThroughIris(kRoom);
}

class BeingSummonedRoom : public View {
  const int64_t since = AppState::ServerTime();
  Text time = ui("time");
  Button cancel = ui("cancel");
  Object cloud = ui("cloud");
  LineUp* singer = Open<LineUp>(ui("singer"));

  Task<> Start() override {
    SoundManager::Instance().StopBGM();
    singer->Show({OwnTeam().front()});
    const float y = cloud.Position().y;
    MoveYTo(cloud, y + 30, 1.9, Ease::InOutSine).Next(MoveYTo(cloud, y, 1.9, Ease::InOutSine)).Repeat();
    cancel.SetTask([this] { return GiveUp(); });
    std::exception_ptr why;
    try {
      co_await GodCalls::Instance().Over();
    } catch (const std::exception&) {
      why = std::current_exception();
    }
    if (!why) co_return;
    Rooms::Instance().BackToTab();
    DialogTool::ShowSimpleErrorDialog(why);
  }
  void Frame() override {
    const auto seconds = static_cast<int>((AppState::ServerTime() - since) / 1000);
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
    time = text;
  }
  Task<> GiveUp() {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    if (co_await GodCalls::Instance().GiveUp()) Rooms::Instance().BackToTab();
  }
};
const SceneType<BeingSummonedRoom> kWaits;

// --- when others call ---

void Track(const char* label) { Tracker::Send("v2_battle_mode_god_summon_window", label); }

class SummonInvitationDialog : public BaseDialog {
  Task<> Start() override {
    Track("show");
    go.SetTask([this] { return Go(); });
    refuse.OnClick([this] {
      Track("close");
      Decline();
    });
    block.OnClick([this] {
      Track("block");
      Decline();
      AskForPeace();
    });
    AppState::Divinity.Subscribe(this, [this](int own) { block.SetActive(own > 0); });
    for (int left = kAnswer; left >= 0 && !goes; --left) {
      countdown = I18N::TextWithArgs("auto_close_countdown", {std::to_string(left)});
      co_await Delay(1000);
    }
    if (!goes) Decline();
  }

  Task<> Go() {
    Track("go");
    goes = true;  // for good: should it fail, he has all the time to try again
    countdown = "";
    {
      const Scope mask = Prompt::LoadingMask();
      co_await GodCalls::Instance().Begin(true);
    }
    Dismiss();
    ShowWaitingRoom();
  }
  void Decline() {
    if (std::exchange(answered, true)) return;
    Answer(GodReply::Declines);
    DismissWithCancelSE();
  }
  static Task<> AskForPeace() {
    if (!co_await DialogTool::Ask({.message = I18N::Text("god_peace_ask"), .doneText = I18N::Text("god_peace")}))
      co_return;
    Track("block_confirm");
    const Scope mask = Prompt::LoadingMask();
    co_await Within(kTaken, Answer(GodReply::IsAHermit));
  }

  bool goes = false, answered = false;
  Text countdown = ui("countdown");
  Button go = ui("go"), refuse = ui("refuse"), block = ui("block");
};

class Calls : public Singleton<Calls> {
 public:
  Calls() {
    Home().On<Json>(WSMessageType::PlayerReceiveToSummonWaiting, this, [](const Json&) {
      if (AppState::App != AppLocation::TabBattle || !AtATab() || !MayInterrupt()) return;
      DialogManager::GetDialog<SummonInvitationDialog>()->Show();
    });
  }
};
const BeginsWithPlayer<Calls> kListen;

const Scope kQuit = AppEvents::Quit.On(9, [] {
  if (GodCalls::Exists()) GodCalls::Instance().End();
});

// As if he were a god; or somebody calls him.
const Step kWait("wait_as_god", [](const auto&) { WaitForCalls(); });
const Step kCalled("called", [](const auto&) { DialogManager::GetDialog<SummonInvitationDialog>()->Show(); });

}  // namespace

Task<> WaitForCalls() {
  {
    const Scope mask = Prompt::LoadingMask();
    co_await GodCalls::Instance().Begin(false);
  }
  ShowWaitingRoom();
}

}  // namespace game
