#include "devserver/listener.h"

#include <array>
#include <deque>
#include <optional>
#include <sstream>
#include <thread>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include "platform/run/time.h"

namespace game::devserver {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::ip::tcp;
using boost::system::error_code;

constexpr size_t kLongestRequest = 16 << 20;

Request ToRequest(const http::request<http::string_body>& message) {
  std::map<std::string, std::string> headers;
  for (const auto& field : message) {
    std::string name(field.name_string());
    for (char& letter : name) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    headers.emplace(std::move(name), std::string(field.value()));
  }
  const auto method = message.method_string(), target = message.target();
  return ReadRequest(std::string(method), {target.data(), target.size()}, std::move(headers), message.body());
}

class WebSocket final : public Socket, public std::enable_shared_from_this<WebSocket> {
 public:
  WebSocket(tcp::socket&& socket, Request request, Service& service)
      : Socket(std::move(request)), stream_(std::move(socket)), service_(service) {}

  void Open(const http::request<http::string_body>& upgrade) {
    stream_.set_option(beast::websocket::stream_base::timeout::suggested(beast::role_type::server));
    stream_.async_accept(upgrade, [self = shared_from_this()](error_code error) {
      if (!error) self->Read();
    });
  }
  void Send(Json message) override {
    message.Set("ts", platform::UnixTimeMs());
    waiting_.push_back(message.Text(true));
    if (waiting_.size() == 1) Write();
  }

 private:
  void Read() {
    stream_.async_read(buffer_, [self = shared_from_this()](error_code error, size_t) {
      if (error) return;
      const std::string text = beast::buffers_to_string(self->buffer_.data());
      self->buffer_.clear();
      try {
        self->service_.Receive(*self, Json::Parse(text));
      } catch (const platform::JsonError&) {
        return self->stream_.async_close(beast::websocket::close_code::bad_payload, [self](error_code) {});
      }
      self->Read();
    });
  }
  void Write() {
    stream_.async_write(asio::buffer(waiting_.front()), [self = shared_from_this()](error_code error, size_t) {
      if (error) return;
      self->waiting_.pop_front();
      if (!self->waiting_.empty()) self->Write();
    });
  }

  beast::websocket::stream<tcp::socket> stream_;
  beast::flat_buffer buffer_;
  std::deque<std::string> waiting_;  // the first one is being written
  Service& service_;
};

class Connection : public std::enable_shared_from_this<Connection> {
 public:
  Connection(tcp::socket&& socket, Service& service)
      : socket_(std::move(socket)), pause_(socket_.get_executor()), service_(service) {}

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
    const bool upgrade = beast::websocket::is_upgrade(message);
    Request request = ToRequest(message);
    if (upgrade && service_.Opens(request))
      return std::make_shared<WebSocket>(std::move(socket_), std::move(request), service_)->Open(message);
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
};

}  // namespace

struct Listener::State {
  explicit State(Service& served) : service(served) {}
  void Accept() {
    acceptor.async_accept([this](error_code error, tcp::socket socket) {
      if (error == asio::error::operation_aborted) return;
      if (!error) {
        socket.set_option(tcp::no_delay(true), error);
        std::make_shared<Connection>(std::move(socket), service)->Read();
      }
      Accept();
    });
  }

  Service& service;
  asio::io_context context{1};
  tcp::acceptor acceptor{context};
  std::thread thread;
};

Listener::Listener(int port, Service& service) : state_(std::make_unique<State>(service)) {
  const tcp::endpoint address(asio::ip::address_v4::loopback(), static_cast<uint16_t>(port));
  state_->acceptor.open(address.protocol());
  state_->acceptor.set_option(tcp::acceptor::reuse_address(true));
  error_code error;
  state_->acceptor.bind(address, error);
  if (!error) state_->acceptor.listen(asio::socket_base::max_listen_connections, error);
  if (error) throw std::system_error(error);
  state_->Accept();
  state_->thread = std::thread([this] { state_->context.run(); });
}

Listener::~Listener() {
  state_->context.stop();
  state_->thread.join();
}

int Listener::Port() const { return state_->acceptor.local_endpoint().port(); }

}  // namespace game::devserver
