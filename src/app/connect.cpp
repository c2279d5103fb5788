#include "app/connect.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <system_error>

#include "devserver/control.h"
#include "net/ab_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "net/time_correction.h"
#include "platform/data/files.h"
#include "platform/run/steps.h"
#include "roles/own_roles_manager.h"
#include "shell/purse.h"
#include "shell/user_info_manager.h"
#include "telemetry/console_log.h"

namespace game {
namespace {

// Downloaded files are kept by their address, so it should stay the same from run to run.
constexpr int kPort = 47821;

devserver::Server* local = nullptr;

// The server's clock goes on by so many hours: tomorrow is "later 24".
const platform::Step kLater("later", [](const auto& words) {
  if (!local || words.size() != 2) throw platform::StepError("later takes hours, and the local server");
  local->Later(std::stoll(words[1]) * devserver::kHour);
  TimeCorrectionManager::Fetch();
});

// What the world is like: "set season 2".
const platform::Step kSet("set", [](const auto& words) {
  if (!local || words.size() != 3) throw platform::StepError("set takes a name and a value, and the local server");
  SetWorld(words[1], words[2]);
});

// "give diamond 500": as in devserver/prizes.h.
const platform::Step kGive("give", 2, [](auto words) -> Task<> {
  const Json body = Json::Object{{"prize", words[1] + " " + words[2]}};
  co_await NetworkHelper::TrySimplePostRequestAsync<Json>("/control/give", {}, body);
  co_await UserInfoManager::Instance().FetchAsync();
  co_await OwnRolesManager::Instance().RefreshOwnRolesFromServer();
  Purse::Doubt();
});

// Else the player would be asked for ever to try again.
void CheckData() {
  for (const std::string& directory : {platform::PersistentDirectory(), platform::TemporaryDirectory()}) {
    std::error_code error;
    std::filesystem::create_directories(directory, error);
    if (::access(directory.c_str(), W_OK) != 0)
      throw std::runtime_error("nothing can be written to " + directory + "; --data takes another folder");
  }
}

std::unique_ptr<devserver::Server> StartServer(int port) {
  const std::string file = platform::PersistentDirectory() + "/server.db";
  if (port > 0) return std::make_unique<devserver::Server>(port, file);
  try {
    return std::make_unique<devserver::Server>(kPort, file);
  } catch (const std::system_error&) {
    return std::make_unique<devserver::Server>(0, file);
  }
}

}  // namespace

std::unique_ptr<devserver::Server> Connect(const std::string& origin, int port) {
  CheckData();
  auto server = origin.empty() ? StartServer(port) : nullptr;
  if (server) {
    std::printf("Others join with --server %s\n", server->Origin().c_str());
    std::fflush(stdout);
  }
  local = server.get();
  const std::string http = server ? server->Origin() : origin;
  ABManager::OwnAPIHost = http;
  ABManager::OwnWebSocketHost = server ? server->SocketOrigin() : "ws" + http.substr(http.starts_with("http") ? 4 : 0);
  return server;
}

void KeepConsoleLog(const std::string& address) {
  const char* password = std::getenv("KORVANDEL_LOG_PASSWORD");
  ConsoleLog::Address = address == "local" ? ABManager::OwnAPIHost : address;
  ConsoleLog::Password = password ? password : "";
  ConsoleLog::Begin();
  SetErrorSink([](std::exception_ptr error) {
    ConsoleLog::Add(ExceptionHelper::ToTruncatedLogString(error));
    ExceptionHelper::Handle(error);
  });
}

void SetWorld(const std::string& name, const std::string& value) {
  if (local) local->Do([&] { local->Common().Of<devserver::Settings>().values.Set(name, value); });
}

}  // namespace game
