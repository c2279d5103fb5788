#pragma once
// The local game server, which the game and its tests talk to over loopback.
//
//   Server server;                                             // on a free port and its own thread, until destroyed
//   server.Origin();                                           // "http://127.0.0.1:41234"
//   server.Fail("/korvandel/result/report", {.drop = true});   // the next report is served, its reply lost
//   server.Fail("/ws/room 1130", {.message = "This battle doesn't count."});   // a message on a web socket is refused
//   server.Served("/korvandel/result/report").size();
//
// Each feature keeps its replies and its state in a file of its own:
//
//   const Route favorites("GET", "/korvandel/favorite/count", [](const Request& request) {
//     return Ok(Json::Object{{"count", request.Mine<Favorites>().since.size()}});
//   });
//
// All handlers run on the server's thread, one after another. What one changed is on the disk before its reply or its
// messages leave; a refusal, like an exception, leaves no trace.

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "devserver/memory.h"
#include "models/message_type.h"

namespace game::devserver {
using enum WSMessageType;

constexpr int64_t kHour = 60 * 60 * 1000, kDay = 24 * kHour;  // ms

class Server;

struct Request {
  std::string method, path;                    // "GET", "/korvandel/stage/list"
  std::map<std::string, std::string> query;    // decoded
  std::map<std::string, std::string> headers;  // names in lower case
  std::string content;                         // the body as sent, unpacked when it was compressed
  Json body;                                   // the fields of a JSON body or a form
  std::string account;                         // the "auid"; empty before the first log-in
  Server* server = nullptr;

  std::string Query(const std::string& name) const;
  std::string Header(const std::string& name) const;
  template <class T>
  T& Mine() const;  // what a feature remembers of this account
  template <class T>
  T& Common() const;    // what it remembers of all together
  int64_t Now() const;  // the server's time, in ms since 1970
};

struct Reply {
  int status = 200;
  std::string body;
  std::map<std::string, std::string> headers{{"Content-Type", "application/json"}};  // with an "ETag", 304 when known
  bool refused = false;
};

Reply Ok(Json data = Json::Object{});         // {"status": 1, "data": ...}
Reply Refuse(int code, std::string message);  // {"status": 0, "err_code": ..., "message": ...}
Reply Lasting(Reply reply);                   // the client keeps it, and asks only whether it is still the same
Reply NotFound();

struct Route {
  // A path that ends in "*" serves all that begin so.
  Route(const std::string& method, const std::string& path, std::function<Reply(const Request&)> handler);
};

// An open web socket. Both sides wrap their messages in {"client_id", "auid", "ts", "type", "payload", ...}.
class Socket : public std::enable_shared_from_this<Socket> {
 public:
  virtual void Send(Json message) = 0;  // adds the time; dropped once it is closed
  virtual void Close() = 0;
  void Answer(const Json& message, WSMessageType type, Json payload = {});
  // In place of an answer. The words are for the player; what he has to do then is a WSErrorAction.
  void Refuse(const Json& message, int code, const std::string& words, int action = 0);
  const Request opened;

 protected:
  explicit Socket(Request request) : opened(std::move(request)) {}
  ~Socket() = default;
};

struct Messages {
  static constexpr WSMessageType kAny{0};                     // the types that have no handler of their own
  static constexpr WSMessageType kOpened{-10}, kClosed{-11};  // of the socket itself
  Messages(std::string path, WSMessageType type, std::function<void(Socket&, const Json& message)> handler);
};

struct Datagrams {
  explicit Datagrams(std::function<void(Server& server, int from, std::string_view datagram)> handler);
};

// What goes wrong on demand.
struct Fault {
  int times = 1;        // how many requests it meets; 0: all
  double delay = 0;     // seconds before the reply
  bool drop = false;    // the request is served, but the connection ends without a reply
  int status = 0;       // this HTTP status in place of serving
  int code = 0;         // a refusal with this server code in place of serving
  std::string message;  // of the refusal
  int action = 0;       // that a refused message asks for: 1 leaves the room, 2 prepares again
  bool spoil = false;   // one byte of the body is wrong, and so is its digest
  bool cut = false;     // the connection ends after half of the body
  void Json(JsonFields& f);
};

struct Exchange {
  Request request;
  int status = 0;         // of HTTP
  bool accepted = false;  // not refused by the game's rules
};

class Server {
 public:
  // 0: a free port; throws std::system_error when it is taken. Without a file it forgets all at its end.
  explicit Server(int port = 0, const std::string& file = Store::kNoFile);
  ~Server();
  int Port() const;
  std::string Origin() const;        // of the HTTP addresses
  std::string SocketOrigin() const;  // of the web sockets

  // The path as in a route. Also over HTTP: POST /control/faults with {"path": ..., "drop": true, ...}, and
  // GET /control/served?path=...
  void Fail(const std::string& path, Fault fault);
  void Recover();                                               // no more faults
  std::vector<Exchange> Served(const std::string& path = "*");  // the latest, oldest first

  int64_t Now() const;     // ms since 1970; the game goes by this clock, too
  void Later(int64_t ms);  // moves the clock on

  // What the features remember. For handlers; others look inside Do, which runs an action between two requests.
  Memory& Common() { return Account(""); }
  Memory& Account(const std::string& auid);
  void Do(const std::function<void()>& action);
  void AtItsEnd(std::function<void(bool kept)> then);  // of what runs: see listener.h
  class Listener& Live();                              // timers, datagrams, cut sockets: see listener.h

 private:
  struct State;
  void TellOfDamage(Store::Opened opened);  // to the player, when he comes
  std::unique_ptr<State> state_;
};

template <class T>
T& Request::Mine() const {
  return server->Account(account).Of<T>();
}
template <class T>
T& Request::Common() const {
  return server->Common().Of<T>();
}

inline int64_t Request::Now() const { return server->Now(); }

}  // namespace game::devserver
