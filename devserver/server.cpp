#include "devserver/server.h"

#include <algorithm>
#include <atomic>
#include <climits>
#include <deque>
#include <iterator>
#include <mutex>

#include "devserver/control.h"
#include "devserver/listener.h"
#include "devserver/strict.h"
#include "devserver/words.h"
#include "platform/data/digest.h"
#include "platform/run/registry.h"
#include "platform/run/time.h"

namespace game::devserver {
namespace {

constexpr size_t kRemembered = 1000;  // exchanges

// Filled by the features' files before main begins.
std::map<std::string, std::function<Reply(const Request&)>>& Routes() {  // by method and path
  static std::map<std::string, std::function<Reply(const Request&)>> routes;
  return routes;
}
std::map<std::pair<std::string, WSMessageType>, std::function<void(Socket&, const Json&)>>& MessageHandlers() {
  static std::map<std::pair<std::string, WSMessageType>, std::function<void(Socket&, const Json&)>> handlers;
  return handlers;
}

std::function<void(Server&, int, std::string_view)>& DatagramHandler() {
  static std::function<void(Server&, int, std::string_view)> handler = [](auto&&...) {};
  return handler;
}

// "/content/*" means all paths that begin so.
bool Means(const std::string& pattern, const std::string& path) {
  return pattern.ends_with('*') ? path.starts_with(pattern.substr(0, pattern.size() - 1)) : path == pattern;
}

template <class Entries>
auto Find(Entries& entries, const std::string& path) {
  const auto exact = entries.find(path);
  return exact != entries.end() ? exact : std::find_if(entries.begin(), entries.end(), [&](const auto& entry) {
    return Means(entry.first, path);
  });
}

Reply Answer(const Request& request) {
  const auto route = Find(Routes(), request.method + " " + request.path);
  if (route == Routes().end()) return NotFound();
  if (request.account.empty() && request.path.starts_with("/korvandel/"))
    return Refuse(41, "The request names no account.");
  Reply reply = InLanguageOf(request, route->second(request));
  const bool is_record = request.path.starts_with("/korvandel/") || request.path.starts_with("/common/");
  // Configurations have defaults of their own.
  if (is_record && IsStrict(*request.server) && !reply.body.empty())
    reply.body = Lean(*request.server, request.path, Json::Parse(reply.body)).Text();
  const auto tag = reply.headers.find("ETag");
  if (tag != reply.headers.end() && tag->second == request.Header("if-none-match")) {
    reply.status = 304;
    reply.body = "";
  }
  return reply;
}

}  // namespace

Reply Ok(Json data) { return {.body = Json(Json::Object{{"status", 1}, {"data", std::move(data)}}).Text()}; }

Reply Refuse(int code, std::string message) {
  return {.body = Json(Json::Object{{"status", 0}, {"err_code", code}, {"message", std::move(message)}}).Text(),
          .refused = true};
}

Reply Lasting(Reply reply) {
  reply.headers["ETag"] = platform::Md5(reply.body);
  return reply;
}
Reply NotFound() { return {.status = 404, .headers = {}, .refused = true}; }

Route::Route(const std::string& method, const std::string& path, std::function<Reply(const Request&)> handler) {
  if (!Routes().emplace(method + " " + path, std::move(handler)).second)
    platform::EndForSecondEntry("Route", method + " " + path);
}

Messages::Messages(std::string path, WSMessageType type, std::function<void(Socket&, const Json&)> handler) {
  if (!MessageHandlers().emplace(std::pair(path, type), std::move(handler)).second)
    platform::EndForSecondEntry("Messages", path + " " + std::to_string(static_cast<int>(type)));
}

Datagrams::Datagrams(std::function<void(Server&, int, std::string_view)> handler) {
  DatagramHandler() = std::move(handler);
}

void Socket::Answer(const Json& message, WSMessageType type, Json payload) {
  Send(Json::Object{{"client_id", message["client_id"]},
                    {"auid", message["auid"]},
                    {"type", static_cast<int>(type)},
                    {"payload", std::move(payload)}});
}

// Rooms have it beside themselves, the home socket has nothing else.
void Socket::Refuse(const Json& message, int code, const std::string& words, int action) {
  const Json error =
      Json::Object{{"err_code", code}, {"request_type", message["type"]}, {"action", action}, {"msg", words}};
  Answer(message, CommonError, opened.path == "/ws/home" ? error : Json::Object{{"event_detail", error}});
}

void Fault::Json(JsonFields& f) {
  f("times", times);
  f("delay", delay);
  f("drop", drop);
  f("status", status);
  f("code", code);
  f("message", message);
  f("action", action);
  f("spoil", spoil);
  f("cut", cut);
}

struct Server::State final : Service {
  State(Server* owner, const std::string& file) : server(owner), store(file) {}

  bool Opens(Request& request) override {
    request.server = server;
    const auto first = MessageHandlers().lower_bound({request.path, WSMessageType(INT_MIN)});
    return first != MessageHandlers().end() && first->first.first == request.path;
  }

  void Receive(Socket& socket, const Json& message) override {
    const auto type = WSMessageType(message["type"].Int());
    const bool event = type == Messages::kOpened || type == Messages::kClosed;
    const Fault fault = event ? Fault() : TakeSocketFault(socket.opened.path + " " + message["type"].Text());
    if (fault.drop) return;
    if (fault.code || !fault.message.empty())
      return Do([&] { socket.Refuse(message, fault.code, fault.message, fault.action); });
    auto handler = MessageHandlers().find({socket.opened.path, type});
    if (handler == MessageHandlers().end() && !event)
      handler = MessageHandlers().find({socket.opened.path, Messages::kAny});
    if (handler == MessageHandlers().end()) return;
    bool kept = false;
    Do([&] {
      handler->second(socket, message);
      AtItsEnd([&](bool all) { kept = all; });
    });
    if (!kept && !event) socket.Refuse(message, 0, "This couldn't be saved. Your device may be full.");
  }

  void Datagram(int from, std::string_view datagram) override {
    Do([&] { DatagramHandler()(*server, from, datagram); });
  }

  void Do(const std::function<void()>& action) override {  // nobody is there to hear of a full disk
    platform::Guarded([&] { Whole([&] { return action(), true; }); });
  }
  void AtItsEnd(std::function<void(bool kept)> then) override {
    const std::lock_guard lock(mutex);
    if (busy) at_its_end.push_back(std::move(then));
    else then(true);
  }

  Outcome Serve(Request request) override {
    const std::lock_guard lock(mutex);
    request.server = server;
    const Fault fault = TakeFault(request.path);
    Outcome outcome{.delay = fault.delay, .drop = fault.drop, .cut = fault.cut};
    if (fault.status) outcome.reply = {.status = fault.status, .refused = true};
    else if (fault.code) outcome.reply = Refuse(fault.code, fault.message);
    else outcome.reply = AnswerWhole(request);
    std::string& body = outcome.reply.body;
    if (fault.spoil && !body.empty()) body[body.size() / 2] ^= 1;

    served.push_back({std::move(request), outcome.reply.status, !outcome.reply.refused});
    if (served.size() > kRemembered) served.pop_front();
    return outcome;
  }

  Reply AnswerWhole(const Request& request) {
    Reply reply;
    try {
      Whole([&] { return !(reply = Answer(request)).refused; });
    } catch (const std::exception& error) {  // also a full disk
      reply = {.status = 500, .body = error.what(), .headers = {{"Content-Type", "text/plain"}}, .refused = true};
    }
    return reply;
  }

  // What an action changes is kept as a whole; nothing of it when it gives false or throws.
  void Whole(const std::function<bool()>& action) {
    const std::lock_guard lock(mutex);
    if (busy) return void(action());  // a part of the one that runs
    busy = true;
    try {
      Settle(action());
    } catch (...) {
      busy = false;
      Settle(false);
      for (const auto& then : std::exchange(at_its_end, {})) then(false);
      throw;
    }
    busy = false;
    for (const auto& then : std::exchange(at_its_end, {})) then(true);
  }

  Fault TakeSocketFault(const std::string& message) {
    const std::lock_guard lock(mutex);
    return faults.contains(message) ? TakeFault(message) : Fault();  // "*" means requests
  }
  Fault TakeFault(const std::string& path) {
    const auto found = Find(faults, path);
    if (found == faults.end() || path.starts_with("/control/")) return {};
    const Fault fault = found->second;
    if (fault.times > 0 && --found->second.times == 0) faults.erase(found);
    return fault;
  }

  void Settle(bool accepted) {
    std::vector<Kept> changes;
    if (accepted)
      for (auto& [auid, memory] : accounts) std::ranges::move(memory.Changes(), std::back_inserter(changes));
    store.Write(changes);
    for (auto& [auid, memory] : accounts) memory.Settle(accepted);
  }

  Server* const server;
  std::recursive_mutex mutex;  // a route may ask its server
  bool busy = false;
  std::vector<std::function<void(bool kept)>> at_its_end;
  Store store;
  std::map<std::string, Memory> accounts;
  std::atomic<int64_t> ahead = 0;  // ms, of the machine's clock
  std::map<std::string, Fault> faults;
  std::deque<Exchange> served;
  std::unique_ptr<Listener> listener;  // ends first
};

Server::Server(int port, const std::string& file) : state_(std::make_unique<State>(this, file)) {
  if (state_->store.opened != Store::Opened::Sound) TellOfDamage(state_->store.opened);
  state_->listener = std::make_unique<Listener>(port, *state_);
}

void Server::TellOfDamage(Store::Opened opened) {
  const char* message = "Your progress was damaged, and there was no copy. The game begins anew.";
  if (opened == Store::Opened::Copied)
    message = "Your progress was damaged. You continue from the last time you started the game.";
  if (opened == Store::Opened::Forgets)
    message = "Your progress can't be opened. What you do now is forgotten when you leave.";
  Do([&] {
    Common().Of<Settings>().values.Set(
        "prompt", Json::Object{{"id", "damage" + std::to_string(Now())}, {"title", "Sorry"}, {"message", message}});
  });
}
Server::~Server() = default;

int Server::Port() const { return state_->listener->Port(); }
std::string Server::Origin() const { return "http://127.0.0.1:" + std::to_string(Port()); }
std::string Server::SocketOrigin() const { return "ws://127.0.0.1:" + std::to_string(Port()); }

void Server::Fail(const std::string& path, Fault fault) {
  Do([&] { state_->faults[path] = std::move(fault); });
}

void Server::Recover() {
  Do([&] { state_->faults.clear(); });
}

std::vector<Exchange> Server::Served(const std::string& path) {
  std::vector<Exchange> found;
  Do([&] {
    for (const Exchange& exchange : state_->served)
      if (Means(path, exchange.request.path)) found.push_back(exchange);
  });
  return found;
}

int64_t Server::Now() const { return platform::UnixTimeMs() + state_->ahead; }
void Server::Later(int64_t ms) { state_->ahead += ms; }

Memory& Server::Account(const std::string& auid) {
  return state_->accounts.try_emplace(auid, state_->store, auid).first->second;
}

void Server::Do(const std::function<void()>& action) { state_->Do(action); }
void Server::AtItsEnd(std::function<void(bool kept)> then) { state_->AtItsEnd(std::move(then)); }
Listener& Server::Live() { return *state_->listener; }

}  // namespace game::devserver
