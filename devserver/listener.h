#pragma once
// The sockets of the local game server: HTTP and web sockets on one loopback port.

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
  virtual bool Opens(const Request& request) = 0;  // is there a web socket at this path?
  virtual void Receive(Socket& socket, const Json& message) = 0;

 protected:
  ~Service() = default;
};

class Listener {
 public:
  Listener(int port, Service& service);
  ~Listener();
  int Port() const;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace game::devserver
