#include "app/connect.h"

#include <cstdio>
#include <system_error>

#include "net/ab_manager.h"
#include "platform/data/files.h"

namespace game {
namespace {

// Downloaded files are kept by their address, so it should stay the same from run to run.
constexpr int kPort = 47821;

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
  auto server = origin.empty() ? StartServer(port) : nullptr;
  if (server) std::printf("Others join with --server %s\n", server->Origin().c_str()), std::fflush(stdout);
  const std::string http = server ? server->Origin() : origin;
  ABManager::OwnAPIHost = http;
  ABManager::OwnWebSocketHost = server ? server->SocketOrigin() : "ws" + http.substr(http.starts_with("http") ? 4 : 0);
  return server;
}

}  // namespace game
