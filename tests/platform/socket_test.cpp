#include "platform/net/socket.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <condition_variable>
#include <deque>
#include <mutex>

#include "devserver/listener.h"
#include "platform/run/time.h"

namespace platform {
namespace {

// What the network thread tells, for a test that waits.
class Heard {
 public:
  void Add(std::string what) {
    const std::lock_guard lock(mutex_);
    heard_.push_back(std::move(what));
    news_.notify_all();
  }
  std::string Next() {
    std::unique_lock lock(mutex_);
    if (!news_.wait_for(lock, std::chrono::seconds(30), [&] { return !heard_.empty(); })) return "nothing";
    std::string what = std::move(heard_.front());
    heard_.pop_front();
    return what;
  }
  SocketEvents Events() {
    return {.open = [this] { Add("open"); },
            .text = [this](std::string text, double) { Add(Json::Parse(text)["client_id"].String()); },
            .closed = [this](int code, std::string) { Add("closed " + std::to_string(code)); }};
  }

 private:
  std::mutex mutex_;
  std::condition_variable news_;
  std::deque<std::string> heard_;
};

TEST(Sockets, SayHowTheyOpenSpeakAndEnd) {
  Heard heard;
  auto server = std::make_unique<game::devserver::Server>();
  const std::string url = server->SocketOrigin() + "/ws/home?auid=a";
  {
    WebSocket socket(url, 2000, 3000, heard.Events());
    socket.Send("too early");
    EXPECT_EQ(heard.Next(), "open");
    double left = 0;
    socket.Send(R"({"client_id":"quiet","type":7})");
    socket.Send(R"({"client_id":"asking","type":7,"need_ack":true})", [&](double time) { left = time; });
    EXPECT_EQ(heard.Next(), "asking");
    EXPECT_NEAR(left, MachineTime(), 10);
    socket.Send("no message");
    EXPECT_EQ(heard.Next(), "closed 1000");
  }
  WebSocket cut(url, 2000, 3000, heard.Events());
  EXPECT_EQ(heard.Next(), "open");
  EXPECT_TRUE(NetworkReachable());
  server->Live().CutSockets();
  EXPECT_EQ(heard.Next(), "closed 1016");

  server.reset();
  const WebSocket refused(url, 2000, 3000, heard.Events());
  EXPECT_EQ(heard.Next(), "closed 1006");
  EXPECT_TRUE(NetworkReachable()) << "only the server is away";
  const WebSocket lost("ws://nowhere.invalid/ws", 2000, 3000, heard.Events());
  EXPECT_EQ(heard.Next(), "closed 1006");
  EXPECT_FALSE(NetworkReachable());
}

TEST(Sockets, LoseNoDatagramThatLeavesBeforeTheAddressIsKnown) {
  const int server = socket(AF_INET, SOCK_DGRAM, 0);
  sockaddr_in at{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof at;
  ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&at), size), 0);
  getsockname(server, reinterpret_cast<sockaddr*>(&at), &size);
  const timeval patience{.tv_sec = 30};
  setsockopt(server, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  UdpSocket client("localhost", ntohs(at.sin_port), [](std::string_view, double) {});
  client.Send("first");
  char heard[16] = {};
  EXPECT_EQ(recv(server, heard, sizeof heard, 0), 5);
  EXPECT_STREQ(heard, "first");
  close(server);
}

}  // namespace
}  // namespace platform
