#include "online/duel.h"

#include "battle/player_card.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "online/interruptions.h"
#include "online/room.h"
#include "platform/run/within.h"
#include "shell/boot.h"
#include "shell/user_profile_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr ConfigKey<float> kAutoCancel{"duel_auto_cancel_seconds", 60, 60, 1, 600};  // s
constexpr double kLate = 4000;                                                       // ms; an answer may still come

enum class DuelReply { Accept = 1, Reject, Block };

// What the home link says of a duel: who asks or answers, and where it takes place.
struct DuelMessage {
  struct Player : PlayerInfoModel {
    int divinity = 0;
    void Json(JsonFields& f) {
      PlayerInfoModel::Json(f);
      f("divinity", divinity);
    }
  } source;
  std::string url;
  DuelReply type = DuelReply::Reject;
  void Json(JsonFields& f) { f("source", source)("ws_url", url)("type", type); }
};

void Track(const char* label) { Tracker::Send("v2_battle_mode_god_duel_window", label); }

Task<> Answer(std::string player, DuelReply reply) {
  co_await Home().Ask(
      WSMessageType::PlayerSendDuelApply,
      Json::Object{{"target_id", player}, {"type", static_cast<int>(reply)}, {"season_id", AppState::SeasonID()}});
}

std::string WhyNot(std::exception_ptr failure, bool alone = false) {  // in the server's words, if it has some
  try {
    std::rethrow_exception(failure);
  } catch (const WSCommonErrorException&) {
    return DialogTool::ErrorText(failure);
  } catch (...) {
    return I18N::Text(alone ? "vs_return_by_player_exit" : "vs_create_room_fail");
  }
}

// Whoever accepts says so once his own line to the room is open. Then both wait there for the battle.
Task<bool> Join(std::string url, std::string accepts) {
  const GameStartInfo info{.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Duel};
  const Scope mask = Prompt::LoadingMask();
  std::exception_ptr failure;
  bool alone = false;  // in the room, until the challenger comes
  try {
    auto link = std::make_unique<Link>(url, Params(), ModeType::Find(info.mode)->make()->Row(info).link);
    const Task<Message> begins = link->Open();
    if (!accepts.empty()) {
      co_await Until([&] { return link->State != LinkState::Opening; });
      alone = link->State == LinkState::Confirming;
      const Task<> told = Answer(accepts, DuelReply::Accept);
      co_await Until([&] { return told.Ended() || begins.Ended(); });  // a battle that begins is an answer, too
      if (told.Ended()) co_await told;
    }
    const Message start = co_await begins;
    Rooms::Instance().Adopt(info, std::move(link), start);
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  if (failure) {
    ReportError(failure);
    Prompt::Alert(WhyNot(failure, alone));
  }
  co_return !failure;
}

void ShowPlayer(Object place, const PlayerInfoModel& player, int divinity, const std::string& about) {
  ShowVisitor(place, player, about);
  if (divinity > 0) Text(MakeLayout("DuelDivinity", place).FindBelow("count")) = std::to_string(divinity);
}

int Seconds() { return static_cast<int>(std::nearbyint(kAutoCancel())); }

Task<> Withdraw(std::string challenger) {
  Track("block_confirm");
  const Scope mask = Prompt::LoadingMask();
  co_await Within(Room::kAnswers, Answer(challenger, DuelReply::Block));
}

// To the one who is asked. It refuses by itself in the end.
class DuelRequestDialog : public BaseDialog {
 public:
  void Fill(DuelMessage request) {
    asked = std::move(request);
    ShowPlayer(who, asked.source, asked.source.divinity, I18N::Text("vs_duel_asks"));
  }

 private:
  Task<> Start() override {
    Track("show");
    accept.OnClick([this] { Accept(); });
    reject.OnClick([this] {
      Track("close");
      Refuse();
    });
    block.OnClick([this] {
      Track("block");
      Refuse();
      DialogTool::CreateAlertDialog({.message = I18N::Text("vs_duel_block_ask"),
                                     .doneText = I18N::Text("vs_duel_block"),
                                     .doneAction = [who = asked.source.PlayerID()] { Withdraw(who); },
                                     .showCancel = true})
          ->Show();
    });
    AppState::Divinity.Subscribe(this, [this](int own) { block.SetActive(own > 0); });
    for (int left = Seconds(); left >= 0 && !answered; --left) {
      countdown = I18N::TextWithArgs("auto_close_countdown", {std::to_string(left)});
      co_await Delay(1000);
    }
    if (!answered) Refuse();
  }

  Task<> Accept() {
    if (std::exchange(answered, true)) co_return;
    Track("accept");
    co_await Join(asked.url, asked.source.PlayerID());
    Dismiss();
  }
  void Refuse() {
    if (std::exchange(answered, true)) return;
    Answer(asked.source.PlayerID(), DuelReply::Reject);
    DismissWithCancelSE();
  }

  DuelMessage asked;
  bool answered = false;
  Object who = ui("who");
  Text countdown = ui("countdown");
  Button accept = ui("accept"), reject = ui("reject"), block = ui("block");
};

// To the one who asks. Closing it withdraws nothing.
class DuelWaitDialog : public BaseDialog {
 public:
  void Fill(const PlayerInfoModel& whom, int divinity) {
    whom_ = whom;
    divinity_ = divinity;
    ShowPlayer(who, whom_, divinity_, I18N::Text("vs_duel_waits"));
  }
  void ShowRefused() {
    ShowPlayer(who, whom_, divinity_, I18N::Text("vs_duel_refused"));
    countdown.SetActive(false);
  }

 private:
  Task<> Start() override {
    closeButton.SetClick([this] { DismissWithOKSE(); });
    for (int left = Seconds(); left >= 0; --left) {
      countdown = std::to_string(left);
      co_await Delay(1000);
    }
    co_await Delay(kLate);
    if (countdown.Active()) ShowRefused();
  }

  Object who = ui("who");
  Text countdown = ui("countdown");
  PlayerInfoModel whom_;
  int divinity_ = 0;
};

// A challenge ends with its countdown, or with the next game.
class Duels : public Singleton<Duels> {
 public:
  Duels() {
    Home().On<DuelMessage>(WSMessageType::PlayerReceiveDuelRequest, this, [this](const DuelMessage& request) {
      if (request.source.PlayerID().empty()) return;  // nobody whom an answer would reach
      if (Waiting() && request.source.PlayerID() == asked_) return Agree(request);
      if (!AtATab() || !MayInterrupt() || DialogManager::IsDialogShowing<DuelRequestDialog>()) return;
      auto* dialog = DialogManager::GetDialog<DuelRequestDialog>();
      dialog->Fill(request);
      dialog->Show();
    });
    Home().On<DuelMessage>(WSMessageType::PlayerReceiveDuelApply, this, [this](const DuelMessage& answer) {
      if (answer.type != DuelReply::Accept) return Refused(answer.source.PlayerID());
      if (!Waiting()) return;
      until_ = 0;
      DialogManager::GetDialog<DuelWaitDialog>()->Dismiss();
      Join(answer.url, "");
    });
    Home().On<Json>(WSMessageType::PlayerReceiveDuelCancel, this, [this](const Json&) { Refused(asked_); });
    Rooms::Instance().Entered.Subscribe(this, [this](const GameStartInfo&) { until_ = 0; });
  }

  Task<> Ask(PlayerInfoModel whom, int divinity) {
    until_ = MachineTime() + Seconds() + 1;
    asked_ = whom.PlayerID();
    std::exception_ptr failure;
    try {
      const Scope mask = Prompt::LoadingMask();
      const Json payload = Json::Object{{"target_id", whom.PlayerID()}, {"season_id", AppState::SeasonID()}};
      co_await Within(Room::kAnswers, Home().Ask(WSMessageType::PlayerSendDuelRequest, payload));
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (failure) {
      until_ = 0;
      co_return Prompt::Alert(WhyNot(failure));
    }
    if (asked_.empty()) co_return;  // both had asked, and are on their way
    auto* dialog = DialogManager::GetDialog<DuelWaitDialog>();
    dialog->Fill(whom, divinity);
    dialog->Show();
    if (!Waiting()) dialog->ShowRefused();  // already
  }

 private:
  bool Waiting() const { return MachineTime() < until_ && !Sings(); }  // nobody is torn out of a song
  // Both have asked. One of them accepts, which the other one waits for.
  void Agree(const DuelMessage& request) {
    if (asked_ < UserProfileManager::Instance().GetCurrentPlayerID().value_or("")) return;
    until_ = 0;
    asked_.clear();
    if (AwaitsDuel()) DialogManager::GetDialog<DuelWaitDialog>()->Dismiss();
    Join(request.url, request.source.PlayerID());
  }
  void Refused(const std::string& by) {  // however late
    if (by != asked_) return;
    until_ = 0;
    if (AwaitsDuel()) DialogManager::GetDialog<DuelWaitDialog>()->ShowRefused();
  }

  double until_ = 0;   // when the latest challenge ends, by the machine's clock
  std::string asked_;  // whom it was for
};

const BeginsWithPlayer<Duels> kListen;

int kept_out = 0;

}  // namespace

bool MayInterrupt() { return kept_out == 0 && !Rooms::Instance().Entering() && !AwaitsDuel(); }
bool AwaitsDuel() { return DialogManager::IsDialogShowing<DuelWaitDialog>(); }
Scope KeepOthersOut() {
  ++kept_out;
  return Scope([] { --kept_out; });
}

Task<> Challenge(PlayerInfoModel whom, int divinity) { return Duels::Instance().Ask(std::move(whom), divinity); }

}  // namespace game
