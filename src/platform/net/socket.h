#pragma once
// Sockets. One network thread serves them all. Callbacks run there, none after the socket's destructor has returned;
// Post() brings what they found to the main thread.

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace platform {

struct SocketEvents {
  std::function<void()> open;
  std::function<void(std::string text, double time)> text;   // time: MachineTime() of its last byte
  std::function<void(int code, std::string reason)> closed;  // 1000 by the other side, 1006 never opened, 1016 lost
};

class WebSocket {  // plain or TLS; a message above 16 MB closes it
 public:
  WebSocket(const std::string& url, int keep_alive_ms, int connect_ms, SocketEvents events);
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;
  void Send(std::string text, std::function<void(double time)> leaving = {});  // dropped unless it is open

 private:
  std::shared_ptr<struct WebSocketChannel> channel_;
};

class UdpSocket {
 public:
  UdpSocket(const std::string& host, int port, std::function<void(std::string_view datagram, double time)> received);
  ~UdpSocket();
  UdpSocket(const UdpSocket&) = delete;
  void Send(std::string datagram);  // an error is a lost datagram

 private:
  std::shared_ptr<struct UdpChannel> channel_;
};

void OnNetwork(std::function<void()> action, double seconds = 0);  // also that thread's timer
bool NetworkReachable();  // false once there was no way to a server; one that refuses was reached

}  // namespace platform
