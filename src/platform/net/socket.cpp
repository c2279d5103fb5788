#include "platform/net/socket.h"

#define BOOST_ASIO_HAS_CO_AWAIT 1  // the library does not recognise this compiler's coroutines

#include <algorithm>
#include <atomic>
#include <deque>
#include <semaphore>
#include <thread>
#include <utility>

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/dispatch.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "platform/run/life.h"
#include "platform/run/task.h"
#include "platform/run/time.h"

namespace platform {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace ssl = asio::ssl;
using asio::use_awaitable;
using asio::ip::tcp;
using asio::ip::udp;
using boost::system::error_code;
using boost::system::system_error;

constexpr size_t kLongestMessage = 16 << 20;
constexpr size_t kLongestDatagram = 64 << 10;

std::atomic<bool> reachable = true;

bool NoWayOut(const error_code& error) {
  const error_code kinds[] = {asio::error::host_not_found,   asio::error::host_not_found_try_again,
                              asio::error::host_unreachable, asio::error::network_unreachable,
                              asio::error::network_down,     asio::error::timed_out};
  return std::ranges::find(kinds, error) != std::end(kinds);
}

class Network {
 public:
  asio::io_context context{1};

  // Runs the action on the thread and waits for its end.
  void Now(const std::function<void()>& action) {
    if (context.stopped() || std::this_thread::get_id() == thread_.get_id()) return action();
    std::binary_semaphore done(0);
    asio::post(context, [&] {
      action();
      done.release();
    });
    done.acquire();
  }
  void End() {
    context.stop();
    thread_.join();
  }

 private:
  asio::executor_work_guard<asio::io_context::executor_type> work_{context.get_executor()};
  std::thread thread_{[this] { context.run(); }};  // last: it uses all of the above
};

Network& TheNetwork() {
  static Network& network = *new Network;  // stays, for sockets that end after it
  static const Scope end([] { network.End(); });
  return network;
}

std::chrono::milliseconds Ms(int ms) { return std::chrono::milliseconds(ms); }

struct Address {
  bool secure = false;
  std::string host, port, target;
};

Address ReadAddress(std::string_view url) {
  Address address{.secure = url.starts_with("wss:") || url.starts_with("https:")};
  const size_t scheme = url.find("://");
  if (scheme != url.npos) url.remove_prefix(scheme + 3);
  const size_t path = std::min(url.find_first_of("/?"), url.size());
  const std::string_view place = url.substr(0, path);
  const size_t colon = place.find(':', place.rfind(']') == place.npos ? 0 : place.rfind(']'));
  address.host = place.substr(0, colon);
  address.port = colon == place.npos ? (address.secure ? "443" : "80") : place.substr(colon + 1);
  address.target = url.substr(path);
  if (!address.target.starts_with('/')) address.target.insert(0, "/");
  return address;
}

ssl::context& Certificates() {
  static ssl::context& context = *[] {
    auto* made = new ssl::context(ssl::context::tls_client);
    made->set_default_verify_paths();
    made->set_verify_mode(ssl::verify_peer);
    return made;
  }();
  return context;
}

}  // namespace

// All of it belongs to the network thread.
struct WebSocketChannel : std::enable_shared_from_this<WebSocketChannel> {
  virtual ~WebSocketChannel() = default;
  virtual void Open() = 0;
  virtual void Write(std::string text, std::function<void(double)> leaving) = 0;
  virtual void Leave() = 0;  // nothing is told any more
};

namespace {

template <class Transport>
class Channel final : public WebSocketChannel {
 public:
  template <class... Security>
  Channel(Address address, int keep_alive, int limit, SocketEvents events, Security&... security)
      : address_(std::move(address)),
        limit_(limit),
        events_(std::move(events)),
        stream_(TheNetwork().context, security...) {
    stream_.read_message_max(kLongestMessage);
    // A sign of life is asked for after half of the idle time.
    stream_.set_option(beast::websocket::stream_base::timeout{Ms(limit), Ms(2 * keep_alive), true});
  }

  void Open() override {
    timer_.expires_after(Ms(limit_));
    timer_.async_wait([self = shared_from_this(), this](error_code error) {
      if (error || open_) return;
      if (!found_) reachable = false;
      End(1006, "timed out");
    });
    asio::co_spawn(stream_.get_executor(), Live(shared_from_this()), asio::detached);
  }

  void Write(std::string text, std::function<void(double)> leaving) override {
    if (!open_) return;
    waiting_.push_back({std::move(text), std::move(leaving)});
    if (waiting_.size() == 1) asio::co_spawn(stream_.get_executor(), WriteAll(shared_from_this()), asio::detached);
  }

  void Leave() override {
    left_ = true;
    if (!open_) return End(1006, "");
    open_ = false;
    stream_.async_close(beast::websocket::close_code::normal, [self = shared_from_this()](error_code) {});
  }

 private:
  struct Letter {
    std::string text;
    std::function<void(double)> leaving;
  };

  asio::awaitable<void> Live(std::shared_ptr<WebSocketChannel>) {
    try {
      co_await Connect();
      timer_.cancel();
      if (ended_) co_return;
      open_ = true;
      Tell(events_.open);
      beast::flat_buffer buffer;
      for (;;) {
        co_await stream_.async_read(buffer, use_awaitable);
        const double time = MachineTime();
        Tell(events_.text, beast::buffers_to_string(buffer.data()), time);
        buffer.clear();
      }
    } catch (const system_error& error) {
      if (!found_ && !ended_) reachable = !NoWayOut(error.code());
      if (error.code() == beast::websocket::error::closed) End(1000, stream_.reason().reason.c_str());
      else End(open_ ? 1016 : 1006, error.code().message());
    }
  }

  asio::awaitable<void> Connect() {
    auto& socket = beast::get_lowest_layer(stream_);
    const auto found = co_await resolver_.async_resolve(address_.host, address_.port, use_awaitable);
    if (ended_) throw system_error(asio::error::operation_aborted);
    co_await socket.async_connect(found, use_awaitable);
    found_ = reachable = true;
    socket.socket().set_option(tcp::no_delay(true));
    if constexpr (!std::is_same_v<Transport, beast::tcp_stream>) {
      SSL_set_tlsext_host_name(stream_.next_layer().native_handle(), address_.host.c_str());
      stream_.next_layer().set_verify_callback(ssl::host_name_verification(address_.host));
      co_await stream_.next_layer().async_handshake(ssl::stream_base::client, use_awaitable);
    }
    co_await stream_.async_handshake(address_.host + ":" + address_.port, address_.target, use_awaitable);
  }

  asio::awaitable<void> WriteAll(std::shared_ptr<WebSocketChannel>) {
    try {
      for (; !waiting_.empty() && open_; waiting_.pop_front()) {
        Tell(waiting_.front().leaving, MachineTime());
        co_await stream_.async_write(asio::buffer(waiting_.front().text), use_awaitable);
      }
    } catch (const system_error&) {
      // The reading ends as well, and says so.
    }
  }

  void End(int code, std::string reason) {
    if (std::exchange(ended_, true)) return;
    open_ = false;
    timer_.cancel();
    beast::get_lowest_layer(stream_).close();
    Tell(events_.closed, code, std::move(reason));
  }

  template <class... Args>
  void Tell(const std::function<void(Args...)>& event, auto&&... args) {
    if (event && !left_) Guarded([&] { event(std::forward<decltype(args)>(args)...); });
  }

  const Address address_;
  const int limit_;  // ms
  const SocketEvents events_;
  tcp::resolver resolver_{TheNetwork().context};
  asio::steady_timer timer_{TheNetwork().context};
  beast::websocket::stream<Transport> stream_;
  std::deque<Letter> waiting_;  // the first one is being written
  bool found_ = false, open_ = false, ended_ = false, left_ = false;
};

}  // namespace

WebSocket::WebSocket(const std::string& url, int keep_alive_ms, int connect_ms, SocketEvents events) {
  Address to = ReadAddress(url);
  if (to.secure)
    channel_ = std::make_shared<Channel<beast::ssl_stream<beast::tcp_stream>>>(std::move(to), keep_alive_ms, connect_ms,
                                                                               std::move(events), Certificates());
  else
    channel_ =
        std::make_shared<Channel<beast::tcp_stream>>(std::move(to), keep_alive_ms, connect_ms, std::move(events));
  OnNetwork([channel = channel_] { channel->Open(); });
}

WebSocket::~WebSocket() {
  TheNetwork().Now([&] { std::exchange(channel_, nullptr)->Leave(); });
}

void WebSocket::Send(std::string text, std::function<void(double)> leaving) {
  OnNetwork([channel = channel_, text = std::move(text), leaving = std::move(leaving)]() mutable {
    channel->Write(std::move(text), std::move(leaving));
  });
}

// Not connected to its server: so the way out is chosen anew for each datagram, also after a change of the network.
struct UdpChannel : std::enable_shared_from_this<UdpChannel> {
  asio::awaitable<void> Live(std::shared_ptr<UdpChannel>, std::string host, int port) {
    try {
      udp::resolver resolver(TheNetwork().context);
      server = *(co_await resolver.async_resolve(udp::v4(), host, std::to_string(port), use_awaitable)).begin();
      for (const std::string& datagram : std::exchange(early, {})) Send(datagram);
      std::string datagram(kLongestDatagram, 0);
      while (!left) {
        udp::endpoint from;
        const size_t size = co_await socket.async_receive_from(asio::buffer(datagram), from, use_awaitable);
        const double time = MachineTime();
        if (!left && from == server) Guarded([&] { received(std::string_view(datagram).substr(0, size), time); });
      }
    } catch (const system_error&) {
      // Closed, or no such host: all its datagrams are lost.
    }
  }

  void Send(const std::string& datagram) {
    error_code lost;
    if (server.port() == 0) early.push_back(datagram);
    else if (!left) socket.send_to(asio::buffer(datagram), server, 0, lost);
  }

  std::function<void(std::string_view, double)> received;
  udp::socket socket{TheNetwork().context, udp::v4()};
  udp::endpoint server;
  std::vector<std::string> early;  // until the server's address is known
  bool left = false;
};

UdpSocket::UdpSocket(const std::string& host, int port, std::function<void(std::string_view, double)> received)
    : channel_(std::make_shared<UdpChannel>()) {
  channel_->received = std::move(received);
  asio::co_spawn(TheNetwork().context, channel_->Live(channel_, host, port), asio::detached);
}

UdpSocket::~UdpSocket() {
  TheNetwork().Now([&] {
    channel_->left = true;
    channel_->socket.close();
  });
}

void UdpSocket::Send(std::string datagram) {
  OnNetwork([channel = channel_, datagram = std::move(datagram)] { channel->Send(datagram); });
}

void OnNetwork(std::function<void()> action, double seconds) {
  auto& context = TheNetwork().context;
  if (seconds <= 0) return asio::dispatch(context, [action = std::move(action)] { Guarded(action); });
  auto timer = std::make_shared<asio::steady_timer>(context, std::chrono::microseconds(int64_t(seconds * 1e6)));
  timer->async_wait([timer, action = std::move(action)](error_code) { Guarded(action); });
}

bool NetworkReachable() { return reachable; }

}  // namespace platform
