// The link that stays open as long as the game runs, whatever screen the player is on.

#include <algorithm>
#include <mutex>
#include <random>

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/singleton.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "net/app_run_helper.h"
#include "platform/net/socket.h"
#include "platform/tree/scene.h"
#include "realtime/client_status.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/iris.h"
#include "shell/places.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr ConfigKey<int> kRetryInterval{"app_ws_retry_interval", 10, 10, 1, 600};  // s

std::mutex status_lock;
Json::Object status;  // what does not depend on the question

// Many players lose their server at the same moment; they should not all return at once.
double Pause(int attempt) {
  static std::mt19937 dice{std::random_device{}()};
  const double some = std::uniform_real_distribution<double>(0, 3)(dice);
  return NetworkReachable() ? std::min(15.0, some + 5 * attempt) : std::max(0.5, some);
}

LinkRules Rules(const AppWebSocketConfig& config) {
  return {.first = LinkRules::Until::Open,
          .again = LinkRules::Until::Open,
          .keep_alive = config.GeneralInterval,
          .resend = kRetryInterval() * 1000,
          .give_up = config.GeneralToleranceTime,
          .attempts = 0,
          .pause = Pause};
}

std::string Address(const AppWebSocketConfig& config) {
  return config.GeneralWSURL.empty() ? AppWebSocketConfig().GeneralWSURL : config.GeneralWSURL;
}

class HomeLink : public Singleton<HomeLink> {
 public:
  HomeLink() {
    link.State.Subscribe(this, [](LinkState state) {
      if (state == LinkState::Available) UpdateClientStatus();
    });
    link.Broken.Subscribe(this, [](int code, const std::string& reason) {
      Tracker::Send("app_ws", "close", {{"code", code}, {"reason", reason}});
    });
    link.Received.Subscribe(this, [](const Message& message) {
      if (message.type == WSMessageType::CloseAPPWithAlert) CloseGame(message.payload["message"].String());
    });
    CoverWhileAway(config_.GeneralToleranceTime / 1000.0);
  }

 private:
  const AppWebSocketConfig config_ = AppConfigManager::GetWebSocketConfig();

 public:
  Link link{Address(config_), {}, Rules(config_)};

 private:
  // All games are left first.
  static void CloseGame(const std::string& why) {
    DialogManager::DismissAllDialog();
    AppEvents::Quit();
    if (static_cast<int>(AppState::App.Get()) > 0) {
      AppManager::ChangeLocation(AppLocation::TabMain, GameLocation::Prepare);
      GoThroughIris("MainRoom");
    }
    DialogTool::CreateAlertDialog({.message = why, .doneAction = [] { QuitApp(); }})->Show();
  }

  // After a long time without the server, the menus wait for it. A song goes on.
  Task<> CoverWhileAway(double patience) {
    double seen = UnscaledRunningTime();
    const auto away = [&] {
      if (link.State != LinkState::Reopening) seen = UnscaledRunningTime();
      return UnscaledRunningTime() - seen > patience && !Sings();
    };
    for (;;) {
      co_await Until(away);
      const Scope mask = Prompt::LoadingMask();
      co_await Until([&] { return !away(); });
    }
  }

  const Scope on_move_ = AppManager::LocationChanged.On(20, UpdateClientStatus);
  const Scope on_pause_ = AppEvents::Pause.On(20, UpdateClientStatus);
  const Scope on_resume_ = AppEvents::Resume.On(20, [this] {
    link.Hurry();
    UpdateClientStatus();
  });
};

const Scope kAccountSwitch = AppEvents::AccountSwitch.On(0, HomeLink::DestroyImmediate);
const BootStep kConnect(BootPhase::Player, [] {
  Home();
  return Task<>();
});

int64_t Counter(const Json* question) {
  if (!question) return -1;
  for (const auto& [name, value] : question->Members())
    if (name == "server_id") return value.Int() + 1;
  return 0;
}

}  // namespace

Link& Home() { return HomeLink::Instance().link; }

Json ClientStatus(const Json* question) {
  const std::lock_guard hold(status_lock);
  Json answer = status;
  answer.Set("server_id", Counter(question));
  return answer;
}

void UpdateClientStatus() {
  Json::Object now{{"background", AppRunHelper::IsInBackground},
                   {"server_id", -1},
                   {"app_location", WriteJson(AppState::App.Get())},
                   {"game_location", WriteJson(AppState::Game.Get())},
                   {"is_ad_showing", ADHelper::IsADShowing()}};
  if (!GameRoom::Now.token.empty()) now.emplace_back("token", GameRoom::Now.token);
  {
    const std::lock_guard hold(status_lock);
    status = std::move(now);
  }
  if (!HomeLink::Exists()) return;
  Home().Send(WSMessageType::GetClientStatus, ClientStatus());
  if (&CurrentLink() != &Home()) CurrentLink().Send(WSMessageType::GetClientStatus, ClientStatus());
}

}  // namespace game
