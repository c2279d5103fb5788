#pragma once
// The sockets of the local game server, all on loopback: HTTP and web sockets on one port, datagrams on another.

#include <memory>

#include "devserver/server.h"

namespace game::devserver {

// A request as the features see it: fields decoded, the body unpacked.
Request ReadRequest(std::string method, std::string_view target, std::map<std::string, std::string> headers,
                    std::string content);

struct Outcome {
  Reply reply;
  double delay = 0;
  bool drop = false, cut = false;
};

// Called on the listener's thread.
struct Service {
  virtual Outcome Serve(Request request) = 0;
  virtual bool Opens(Request& request) = 0;  // is there a web socket at this path?
  virtual void Receive(Socket& socket, const Json& message) = 0;
  virtual void Datagram(int from, std::string_view datagram) = 0;
  virtual void Do(const std::function<void()>& action) = 0;  // between two requests
  // Once it is known whether what the running action has changed can be kept. At once, if none runs.
  virtual void AtItsEnd(std::function<void(bool kept)> then) = 0;

 protected:
  ~Service() = default;
};

// What happens to what the server sends over sockets and by datagrams. Only datagrams are lost, doubled and disordered.
struct Line {
  double lost = 0, doubled = 0;   // shares of all
  int shortest = 0, longest = 0;  // delay in ms
  void Json(JsonFields& f) { f("lost", lost)("doubled", doubled)("shortest", shortest)("longest", longest); }
};

// For the features: server.Live(). From any thread.
class Listener {
 public:
  Listener(int port, Service& service);
  ~Listener();
  int Port() const;
  int DatagramPort() const;

  void After(double seconds, std::function<void()> action);  // like a request's handler
  void SendDatagram(int to, std::string datagram);           // a client is known by its port
  void SetLine(const Line& line);
  void CutSockets();  // all that are open, without a word

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace game::devserver
