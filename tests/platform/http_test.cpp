/*
 * Runs HttpTransfer and Fetch against small servers on the loopback address. The test's own thread
 * plays the frame loop: FramesUntil calls Frame, which moves the clock and runs posted work and
 * waits, until a condition holds. Server answers on its own threads through a function the test
 * supplies, and the tests look at what that function stored only once the reply is in. Send takes
 * one request from its start to its result.
 */
#include "platform/net/http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

#include "platform/data/files.h"

using namespace platform;

namespace {

void Frame() {
  AdvanceTime(0.016);
  RunPosted();
  RunWaits();
  RunEndOfFrameWaits();
  FreeTheDead();
  std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

template <class Condition>
bool FramesUntil(Condition holds) {
  // Each frame sleeps a millisecond, so 5000 of them last at least five seconds, well over the
  // timeout of one second used below. A condition that never holds makes the test fail instead of
  // hang.
  for (int i = 0; i < 5000 && !holds(); ++i) Frame();
  return holds();
}

// Answers each request on a connection with what the test says, as it says it. An empty answer lets the client wait.
class Server {
 public:
  explicit Server(std::function<std::string(const std::string& request)> answer) : answer_(std::move(answer)) {
    // Port 0 lets the system pick a free one, which getsockname reads back for the url, so several
    // servers can run at once.
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(address);
    ::bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
    ::listen(listener_, 64);
    ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    accepting_ = std::jthread([this] {
      while (true) {
        const int connection = ::accept(listener_, nullptr, nullptr);
        if (connection < 0) return;
        ++connections;
        std::lock_guard hold(lock_);
        open_.push_back(connection);
        serving_.emplace_back([this, connection] { Serve(connection); });
      }
    });
  }
  // The order matters. Shutting down the listener makes accept fail and ends its thread, so after
  // the join the lists no longer grow and need no lock. Shutting down the connections wakes the
  // threads in recv, and clear joins them. Only then are the descriptors closed, so no thread can
  // touch a number that has been given out again.
  ~Server() {
    ::shutdown(listener_, SHUT_RDWR);
    accepting_.join();
    for (const int connection : open_) ::shutdown(connection, SHUT_RDWR);
    serving_.clear();
    for (const int connection : open_) ::close(connection);
    ::close(listener_);
  }
  std::string url;
  std::atomic<int> connections = 0, waiting = 0;

 private:
  void Serve(int connection) {
    std::string request;
    char block[4096];
    while (true) {
      const size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
      // Without the header, length is npos and never below head, so the body counts as empty. The
      // 16 skips "Content-Length: ".
      const size_t body = length < head ? std::stoul(request.substr(length + 16)) : 0;
      if (head != request.npos && request.size() >= head + 4 + body) {
        // Goes down again only when an answer is sent, so a request left waiting stays counted;
        // AwaitedFailuresAreThrown relies on that.
        ++waiting;
        const std::string answer = answer_(request);
        request.clear();
        if (answer.empty()) continue;
        --waiting;
        ::send(connection, answer.data(), answer.size(), MSG_NOSIGNAL);
        // Without a length the client knows the end only by the closing of the connection. The
        // search minds the case of letters, which the /cut reply below makes use of.
        if (answer.find("Content-Length") == answer.npos) ::shutdown(connection, SHUT_RDWR);
      }
      const ssize_t got = ::recv(connection, block, sizeof(block), 0);
      if (got <= 0) return;
      request.append(block, static_cast<size_t>(got));
    }
  }
  std::function<std::string(const std::string&)> answer_;
  int listener_ = ::socket(AF_INET, SOCK_STREAM, 0);
  std::mutex lock_;
  std::vector<int> open_;
  std::vector<std::jthread> serving_;
  std::jthread accepting_;
};

// The head may carry further header lines after the status, as the replies with Set-Cookie and
// Location do.
std::string Reply(const std::string& body, const std::string& head = "200 OK") {
  return "HTTP/1.1 " + head + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

HttpResult Send(HttpRequest request) {
  HttpTransfer transfer(std::move(request));
  EXPECT_TRUE(FramesUntil([&] { return transfer.Done(); }));
  // Holds for failed transfers too: whatever is done reports a progress of 1.
  EXPECT_EQ(transfer.Progress(), 1);
  return transfer.Result();
}

TEST(Http, SendsWhatIsAskedAndNothingElse) {
  std::string seen;
  Server server([&](const std::string& request) {
    seen = request;
    return Reply("yes", "200 OK\r\nSet-Cookie: a=1; Path=/\r\nX: ");
  });
  // The url is given unescaped and has to arrive as %20 and %C3%A9. The line break in the cookie
  // must not start a header of its own, and the body begins with a zero byte, so it can't be
  // handled as a C string.
  const HttpResult reply = Send({.url = server.url + "/a b?x=é",
                                 .method = "POST",
                                 .headers = {{"Content-Type", "a/b"}, {"Cookie", "a\r\nInjected: 1"}},
                                 .body = std::string("\0z", 2)});
  EXPECT_EQ(reply.body, "yes");
  EXPECT_EQ(reply.status, 200);
  // Header names are found whatever their case, and an absent one gives an empty text.
  EXPECT_EQ(reply.Header("set-cookie"), "a=1; Path=/");
  EXPECT_EQ(reply.Header("absent"), "");
  EXPECT_TRUE(seen.starts_with("POST /a%20b?x=%C3%A9 HTTP/1.1\r\n")) << seen;
  EXPECT_TRUE(seen.ends_with(std::string("\r\n\r\n\0z", 6))) << seen;
  // Only the line break is dropped; the rest of the value stays in one line.
  EXPECT_NE(seen.find("\r\nCookie: aInjected: 1\r\n"), seen.npos) << seen;
  EXPECT_NE(seen.find("\r\nContent-Type: a/b\r\n"), seen.npos) << seen;
  // A POST without a body still has to state its length of 0, but no type that nobody asked for.
  Send({.url = server.url, .method = "POST"});
  EXPECT_EQ(seen.find("Content-Type"), seen.npos) << seen;
  EXPECT_NE(seen.find("Content-Length: 0"), seen.npos) << seen;
  EXPECT_EQ(server.connections, 2);  // one for each POST: on a used one the library may send it twice
}

TEST(Http, ARedirectKeepsTheCookieFromOtherOrigins) {
  std::string seen;
  Server other([&](const std::string& request) { return seen = request, Reply("there"); });
  Server server([&](const std::string&) { return Reply("", "302 Found\r\nLocation: " + other.url); });
  // The other server differs only in its port, which is enough to make it another origin.
  const HttpResult reply = Send({.url = server.url, .headers = {{"Cookie", "secret"}, {"Authorization", "secret"}}});
  EXPECT_EQ(reply.body, "there");
  EXPECT_EQ(reply.url, other.url + "/");
  // The headers are those of the last reply alone; the Location of the 302 is gone.
  EXPECT_EQ(reply.Header("Location"), "");
  EXPECT_EQ(seen.find("secret"), seen.npos) << seen;

  // A file url may be asked for directly, as FilesAppearWholeOrNotAtAll does, but a redirect must
  // not lead to one.
  Server local([&](const std::string&) { return Reply("", "302 Found\r\nLocation: file:///etc/hostname"); });
  EXPECT_EQ(Send({.url = local.url}).error, HttpResult::Error::Connection);
}

TEST(Http, KindsOfFailure) {
  Server server([](const std::string& request) {
    if (request.starts_with("GET /missing")) return Reply("why", "404 Not Found");
    // A 304 never has a body, whatever length it states, so the client must not wait for the nine
    // bytes.
    if (request.starts_with("GET /same")) return std::string("HTTP/1.1 304 Not Modified\r\nContent-Length: 9\r\n\r\n");
    // Spelt with a small l, the length escapes the search in Serve, which therefore closes the
    // connection after four of the nine bytes.
    if (request.starts_with("GET /cut")) return std::string("HTTP/1.1 200 OK\r\nContent-length: 9\r\n\r\nhalf");
    return std::string();
  });
  const std::string file = PrivateName(testing::TempDir() + "http");
  using Error = HttpResult::Error;
  const struct {
    std::string url;
    int status;
    Error error;
  } cases[] = {{server.url + "/missing", 404, Error::Protocol},
               {server.url + "/same", 304, Error::None},
               {server.url + "/cut", 200, Error::Connection},
               {server.url + "/wait", 0, Error::Connection},
               {"http://127.0.0.1:1", 0, Error::Connection},
               {"file:///missing", 0, Error::Connection},
               {"", 0, Error::Connection},
               {"gopher://127.0.0.1", 0, Error::Connection}};
  for (const auto& [url, status, error] : cases) {
    // Each case asks for a file, and none may leave one, not even the 304, which is no error.
    // Status 0 means that no reply came.
    const HttpResult reply = Send({.url = url, .timeout = 1, .file = file});
    EXPECT_EQ(reply.status, status) << url;
    EXPECT_EQ(reply.error, error) << url;
    EXPECT_EQ(reply.error_text.empty(), error == Error::None) << url;
    EXPECT_FALSE(FileExists(file)) << url;
  }
  EXPECT_EQ(Send({.url = server.url + "/missing"}).body, "why");
  // The body is only three bytes, so the limit has to count the head as well: its status line
  // alone has 22.
  EXPECT_EQ(Send({.url = server.url + "/missing", .most = 20}).error_text, "the reply is too long");
  // The source can be read, but nothing can be created under /proc, so the failure lies in the
  // writing and is of another kind.
  EXPECT_EQ(Send({.url = "file:///proc/version", .file = "/proc/no/file"}).error, Error::Data);
}

TEST(Http, FilesAppearWholeOrNotAtAll) {
  const std::string directory = PrivateName(testing::TempDir() + "http"), file = directory + "/deep/song 夜";
  WriteFile(directory + "/from here", "song");
  EXPECT_EQ(Send({.url = "file://" + directory + "/from here", .file = file}).status, 200);
  EXPECT_EQ(ReadFile(file), "song");

  // Promises 99 bytes and sends four. As the length is spelt the usual way, the connection stays
  // open and the transfer hangs halfway until it is aborted.
  Server server([](const std::string&) { return "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nhalf"; });
  HttpTransfer transfer({.url = server.url, .file = file});
  ASSERT_TRUE(FramesUntil([&] { return transfer.Progress() > 0; }));
  transfer.Abort();
  // Done at once, without another frame.
  EXPECT_TRUE(transfer.Done());
  EXPECT_EQ(transfer.Result().error_text, "Request aborted");
  // The unfinished file beside the target may take some frames to go; the song from the first
  // transfer has to outlast the failed one.
  EXPECT_TRUE(FramesUntil([&] { return ListFiles(directory + "/deep") == std::vector{file}; }));
  EXPECT_EQ(ReadFile(file), "song");
  DeleteDirectory(directory);
}

struct Screen : Owner {
  std::string trace;
  // Takes its arguments by value, as the task runs on after the call has returned. A reply of 500
  // leaves the second co_await as an HttpError that still carries the body.
  Task<> Load(std::string url, std::stop_token stop) {
    try {
      trace += (co_await Fetch({.url = url + "/good"})).body;
      co_await Fetch({.url = url + "/bad"});
    } catch (const HttpError& error) {
      trace += error.what() + error.result.body;
    }
    try {
      co_await Fetch({.url = url + "/wait"}, stop);
    } catch (const Cancelled&) {
      trace += "stopped";
    }
  }
};

TEST(Http, AwaitedFailuresAreThrown) {
  Server server([](const std::string& request) {
    if (request.starts_with("GET /wait")) return std::string();
    return request.starts_with("GET /good") ? Reply("good") : Reply("bad", "500 Oh");
  });
  std::stop_source stop;
  Screen screen;
  screen.Load(server.url, stop.get_token());
  // The count also rises briefly for the first two requests, so the trace has to end in "bad" as
  // well: only then is the third one in the server's hands.
  EXPECT_TRUE(FramesUntil([&] { return server.waiting == 1 && screen.trace.ends_with("bad"); }));
  stop.request_stop();
  // One frame after the stop has to be enough to wake the task with Cancelled.
  Frame();
  EXPECT_EQ(screen.trace, "goodHTTP/1.1 500 Ohbadstopped");
}

TEST(Http, RunsSideBySide) {
  std::atomic<int> asked = 0;
  Server server([&](const std::string&) {
    // If fewer than 12 ran at once, none would ever get its answer and the wait below would fail.
    for (++asked; asked < 12;) std::this_thread::yield();  // nobody is answered before all have asked
    return Reply("x");
  });
  std::vector<HttpTransfer> transfers;
  // The vector grows without a reserve, so transfers already under way have to survive being
  // moved.
  for (int i = 0; i < 12; ++i) transfers.emplace_back(HttpRequest{.url = server.url});
  EXPECT_TRUE(FramesUntil([&] {
    // Result is asked while transfers are still running; until then the body is simply not "x".
    return std::all_of(transfers.begin(), transfers.end(), [](const auto& one) { return one.Result().body == "x"; });
  }));
}

}  // namespace
