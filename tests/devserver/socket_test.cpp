#include <gtest/gtest.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>

#include "devserver/server.h"

namespace game::devserver {
namespace {

namespace beast = boost::beast;
using boost::asio::ip::tcp;

TEST(LocalServer, AnswersOnItsSocket) {
  const Server server;
  boost::asio::io_context context;
  beast::websocket::stream<tcp::socket> socket(context);
  socket.next_layer().connect({boost::asio::ip::address_v4::loopback(), static_cast<uint16_t>(server.Port())});
  socket.handshake("localhost", "/ws/home?auid=a");
  const auto send = [&](std::string message) { socket.write(boost::asio::buffer(message)); };

  send(R"({"client_id":"quiet","type":7})");
  send(R"({"client_id":"asking","type":7,"need_ack":true,"payload":{"x":1}})");
  beast::flat_buffer received;
  socket.read(received);
  const Json answer = Json::Parse(beast::buffers_to_string(received.data()));
  EXPECT_EQ(answer["client_id"], Json("asking"));
  EXPECT_EQ(answer["payload"]["x"], Json(1));

  send("no message");
  boost::system::error_code error;
  socket.read(received, error);
  EXPECT_EQ(socket.reason().code, beast::websocket::close_code::bad_payload);
}

}  // namespace
}  // namespace game::devserver
