#include "devserver/listener.h"

#include <array>
#include <deque>
#include <optional>
#include <random>
#include <sstream>
#include <thread>

#include <boost/asio/dispatch.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include "devserver/strict.h"
#include "devserver/words.h"
#include "platform/data/letters.h"
#include "platform/run/time.h"

namespace game::devserver {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using asio::ip::udp;
using boost::system::error_code;
using namespace std::chrono_literals;

constexpr size_t kLongestRequest = 16 << 20;

Request ToRequest(const http::request<http::string_body>& message) {
  std::map<std::string, std::string> headers;
  for (const auto& field : message) {
    headers.emplace(platform::LowerCase(std::string(field.name_string())), std::string(field.value()));
  }
  const auto method = message.method_string(), target = message.target();
  return ReadRequest(std::string(method), {target.data(), target.size()}, std::move(headers), message.body());
}

// Pages in a browser on this machine can send requests here, too. They say where they come from, or know this server by
// a name of their own.
bool FromPage(const http::request<http::string_body>& message) {
  const auto name = message[http::field::host], site = message["Sec-Fetch-Site"];  // "none": the player typed it
  const std::string host(name.substr(0, name.find(':')));
  return message.count(http::field::origin) > 0 || (!site.empty() && site != "none") ||
         (!host.empty() && host != "127.0.0.1" && host != "localhost");
}

struct Weather {
  Line line;
  std::mt19937 dice;
  double Chance() { return std::uniform_real_distribution<double>()(dice); }
  std::chrono::microseconds Delay() {
    return std::chrono::microseconds(int64_t(1000 * (line.shortest + (line.longest - line.shortest) * Chance())));
  }
};

// Whoever falls silent for long has lost his line, though nobody has closed it.
class WebSocket final : public Socket {
 public:
  WebSocket(tcp::socket&& socket, Request request, Service& service, Weather& weather)
      : Socket(std::move(request)), stream_(std::move(socket)), service_(service), weather_(weather) {}

  void Open(const http::request<http::string_body>& upgrade) {
    stream_.set_option(beast::websocket::stream_base::timeout{30s, 20s, true});
    stream_.async_accept(upgrade, [self = Self()](error_code error) {
      if (error) return;
      self->open_ = true;
      self->Tell(Messages::kOpened);
      self->Read();
    });
  }
  void Send(Json message) override {
    message = MessageInLanguageOf(opened, message);
    message = Lean(*opened.server, opened.path + " " + message["type"].Text(), message);
    message.Set("ts", platform::UnixTimeMs());
    OnceKept([self = Self(), text = message.Text(true)] { self->SendLater(text); });
  }
  void Close() override {
    OnceKept(
        [self = Self()] { self->stream_.async_close(beast::websocket::close_code::normal, [self](error_code) {}); });
  }
  void Cut() {
    error_code error;
    stream_.next_layer().close(error);
  }

 private:
  std::shared_ptr<WebSocket> Self() { return std::static_pointer_cast<WebSocket>(shared_from_this()); }
  void OnceKept(std::function<void()> action) {
    service_.AtItsEnd([self = Self(), action = std::move(action)](bool kept) {
      if (kept) asio::dispatch(self->stream_.get_executor(), action);
    });
  }
  void Tell(WSMessageType event) { service_.Receive(*this, Json::Object{{"type", static_cast<int>(event)}}); }

  // Messages are delayed, but keep their order.
  void SendLater(std::string text) {
    const auto now = std::chrono::steady_clock::now(), due = now + weather_.Delay();
    if (due <= now && sent_ <= now) return SendNow(std::move(text));
    sent_ = std::max(sent_ + std::chrono::microseconds(1), due);
    const auto timer = std::make_shared<asio::steady_timer>(stream_.get_executor(), sent_);
    timer->async_wait(
        [self = Self(), timer, text = std::move(text)](error_code) mutable { self->SendNow(std::move(text)); });
  }
  void SendNow(std::string text) {
    if (!open_) return;
    waiting_.push_back(std::move(text));
    if (waiting_.size() == 1) Write();
  }

  void Read() {
    stream_.async_read(buffer_, [self = Self()](error_code error, size_t) {
      if (error) {
        self->open_ = false;
        return self->Tell(Messages::kClosed);
      }
      const std::string text = beast::buffers_to_string(self->buffer_.data());
      self->buffer_.clear();
      try {
        self->service_.Receive(*self, Json::Parse(text));
      } catch (const platform::JsonError&) {
        self->stream_.async_close(beast::websocket::close_code::bad_payload, [self](error_code) {});
      }
      self->Read();
    });
  }
  void Write() {
    stream_.async_write(asio::buffer(waiting_.front()), [self = Self()](error_code error, size_t) {
      if (error) return;
      self->waiting_.pop_front();
      if (!self->waiting_.empty()) self->Write();
    });
  }

  beast::websocket::stream<tcp::socket> stream_;
  beast::flat_buffer buffer_;
  std::deque<std::string> waiting_;  // the first one is being written
  bool open_ = false;
  std::chrono::steady_clock::time_point sent_;  // when the latest message leaves
  Service& service_;
  Weather& weather_;
};

using WebSockets = std::vector<std::weak_ptr<WebSocket>>;

class Connection : public std::enable_shared_from_this<Connection> {
 public:
  Connection(tcp::socket&& socket, Service& service, WebSockets& opened, Weather& weather)
      : socket_(std::move(socket)),
        pause_(socket_.get_executor()),
        service_(service),
        opened_(opened),
        weather_(weather) {}

  void Read() {
    parser_.emplace();
    parser_->body_limit(kLongestRequest);
    http::async_read(socket_, buffer_, *parser_, [self = shared_from_this()](error_code error, size_t) {
      if (!error) self->Serve();
    });
  }

 private:
  void Serve() {
    const auto& message = parser_->get();
    keep_alive_ = message.keep_alive();
    if (FromPage(message)) return Write({.reply = {.status = 403}});
    const bool upgrade = beast::websocket::is_upgrade(message);
    Request request = ToRequest(message);
    if (upgrade && service_.Opens(request)) {
      const auto socket = std::make_shared<WebSocket>(std::move(socket_), std::move(request), service_, weather_);
      std::erase_if(opened_, [](const auto& old) { return old.expired(); });
      opened_.push_back(socket);
      return socket->Open(message);
    }
    Outcome outcome = service_.Serve(std::move(request));
    if (outcome.delay <= 0) return Write(std::move(outcome));
    pause_.expires_after(std::chrono::microseconds(int64_t(outcome.delay * 1e6)));
    pause_.async_wait([self = shared_from_this(), outcome = std::move(outcome)](error_code error) mutable {
      if (!error) self->Write(std::move(outcome));
    });
  }

  void Write(Outcome outcome) {
    // A broken reply begins all the same: clients silently repeat a request whose connection closed without a byte.
    const bool broken = outcome.drop || outcome.cut;
    const size_t size = outcome.reply.body.size();
    http::response<http::empty_body> head(http::status(outcome.reply.status), 11);
    for (const auto& [name, value] : outcome.reply.headers) head.set(name, value);
    if (outcome.reply.status != 304) head.content_length(broken ? std::max<size_t>(size, 1) : size);
    keep_alive_ = keep_alive_ && !broken;
    head.keep_alive(keep_alive_);
    std::ostringstream text;
    text << head;
    head_ = text.str();
    body_ = std::move(outcome.reply.body);
    if (broken) body_.resize(outcome.drop ? 0 : size / 2);
    const std::array parts{asio::buffer(head_), asio::buffer(body_)};
    asio::async_write(socket_, parts, [self = shared_from_this()](error_code error, size_t) {
      if (!error && self->keep_alive_) self->Read();
    });
  }

  tcp::socket socket_;
  asio::steady_timer pause_;
  beast::flat_buffer buffer_;
  std::optional<http::request_parser<http::string_body>> parser_;
  std::string head_, body_;
  bool keep_alive_ = true;
  Service& service_;
  WebSockets& opened_;
  Weather& weather_;
};

}  // namespace

struct Listener::State {
  explicit State(Service& served) : service(served) {}
  void Accept() {
    acceptor.async_accept([this](error_code error, tcp::socket socket) {
      if (error == asio::error::operation_aborted) return;
      if (!error) {
        socket.set_option(tcp::no_delay(true), error);
        std::make_shared<Connection>(std::move(socket), service, opened, weather)->Read();
      }
      Accept();
    });
  }
  void Receive() {
    datagrams.async_receive_from(asio::buffer(datagram), from, [this](error_code error, size_t size) {
      if (error == asio::error::operation_aborted) return;
      if (!error) service.Datagram(from.port(), {datagram.data(), size});
      Receive();
    });
  }
  void After(double seconds, std::function<void()> action) {
    auto timer = std::make_shared<asio::steady_timer>(context, std::chrono::microseconds(int64_t(seconds * 1e6)));
    timer->async_wait([timer, action = std::move(action)](error_code error) {
      if (!error) action();
    });
  }
  void Send(int to, const std::string& text) {
    error_code lost;
    datagrams.send_to(asio::buffer(text), {asio::ip::address_v4::loopback(), static_cast<uint16_t>(to)}, 0, lost);
  }

  Service& service;
  asio::io_context context{1};
  tcp::acceptor acceptor{context};
  udp::socket datagrams{context, udp::v4()};
  std::string datagram = std::string(64 << 10, 0);
  udp::endpoint from;
  WebSockets opened;
  Weather weather;
  std::thread thread;
};

Listener::Listener(int port, Service& service) : state_(std::make_unique<State>(service)) {
  const tcp::endpoint address(asio::ip::address_v4::loopback(), static_cast<uint16_t>(port));
  state_->acceptor.open(address.protocol());
  state_->acceptor.set_option(tcp::acceptor::reuse_address(true));
  error_code error;
  state_->acceptor.bind(address, error);
  if (!error) state_->acceptor.listen(asio::socket_base::max_listen_connections, error);
  if (error) throw std::system_error(error, "port " + std::to_string(port));
  state_->datagrams.bind({address.address(), 0});
  state_->Accept();
  state_->Receive();
  state_->thread = std::thread([this] { state_->context.run(); });
}

Listener::~Listener() {
  state_->context.stop();
  state_->thread.join();
}

int Listener::Port() const { return state_->acceptor.local_endpoint().port(); }
int Listener::DatagramPort() const { return state_->datagrams.local_endpoint().port(); }

void Listener::After(double seconds, std::function<void()> action) {
  asio::post(state_->context, [this, seconds, action = std::move(action)] {
    state_->After(seconds, [this, action] { state_->service.Do(action); });
  });
}

void Listener::SendDatagram(int to, std::string datagram) {
  asio::dispatch(state_->context, [state = state_.get(), to, datagram = std::move(datagram)] {
    Weather& weather = state->weather;
    if (weather.Chance() < weather.line.lost) return;
    for (int copies = weather.Chance() < weather.line.doubled ? 2 : 1; copies > 0; --copies) {
      const double delay = std::chrono::duration<double>(weather.Delay()).count();
      if (delay <= 0) state->Send(to, datagram);
      else state->After(delay, [=] { state->Send(to, datagram); });
    }
  });
}

void Listener::SetLine(const Line& line) {
  asio::post(state_->context, [this, line] { state_->weather.line = line; });
}

void Listener::CutSockets() {
  asio::post(state_->context, [this] {
    for (const auto& opened : state_->opened)
      if (const auto socket = opened.lock()) socket->Cut();
  });
}

}  // namespace game::devserver
