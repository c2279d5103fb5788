#include "realtime/link.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "foundation/app_state.h"
#include "foundation/exceptions.h"
#include "net/app_config_manager.h"
#include "net/udid_manager.h"
#include "platform/data/digest.h"
#include "platform/net/socket.h"
#include "realtime/client_status.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kFirstConnect = 10'000, kConnect = 3000;  // ms
constexpr double kConfirm = 10;                         // s until the server must have said that a room is usable
constexpr size_t kProbes = 5;
constexpr int kRounds = 5;         // of them
constexpr int kProbeLimit = 1000;  // ms
constexpr double kMinute = 60'000;

// A room tells it as an event, the app's own link as the payload.
const Json& ErrorIn(const Json& payload) {
  const Json& detail = payload["event_detail"];
  return detail.IsObject() ? detail : payload;
}
std::exception_ptr Refusal(const Json& payload) {
  return std::make_exception_ptr(WSCommonErrorException(FromJson<std::optional<WSCommonErrorModel>>(ErrorIn(payload))));
}

Json App() { return WriteJson(AppState::App.Get()); }

int64_t DateOf(double time) {  // ms since 1970; of the machine's time
  return UnixTimeMs() + std::llround((time - MachineTime()) * 1000);
}

// The address was assembled for the first attempt; each has its own time.
std::string CalledNow(std::string address) {
  for (const auto& [name, time] : {std::pair("&lts=", UnixTimeMs()), std::pair("&ts=", AppState::ServerTime())}) {
    const size_t begin = address.find(name);
    if (begin == std::string::npos) continue;
    const size_t value = begin + std::string_view(name).size();
    address.replace(value, std::min(address.find('&', value), address.size()) - value, std::to_string(time));
  }
  return address;
}

}  // namespace

void Message::Json(JsonFields& f) {
  const auto text = [&](const char* name, std::string& field) {  // left out when there is none
    f.As(
        name, field, [](const platform::Json& value) { return value.String(); },
        [](const std::string& value) { return value.empty() ? platform::Json() : platform::Json(value); });
  };
  text("client_id", client_id), text("token", token), text("auid", auid), text("player_id", player_id);
  f("ts", ts)("type", type)("payload", payload)("need_ack", need_ack);
}

double ClockOffset(std::vector<double> offsets) {
  std::ranges::sort(offsets);
  const ptrdiff_t extremes = offsets.size() >= 4 ? 1 : 0;
  const double sum = std::accumulate(offsets.begin() + extremes, offsets.end() - extremes, 0.0);
  return sum / static_cast<double>(std::ssize(offsets) - 2 * extremes);
}

// A link's half on the network thread.
class Line : public std::enable_shared_from_this<Line> {
 public:
  Line(Ref<Link> link, const LinkRules& rules, double interval) : link_(link), rules_(rules), interval_(interval) {}

  void SetRoom(std::string address, Message who, int battle) {
    address_ = std::move(address);
    who_ = std::move(who);
    battle_ = battle;
  }

  void Connect() {
    Enter(Step::Opening);
    socket_ = std::make_unique<WebSocket>(
        CalledNow(address_), rules_.keep_alive, lasted_ ? kConnect : kFirstConnect,
        SocketEvents{.open = [this] { Opened(); },
                     .text = [this](const std::string& text, double time) { Received(text, time); },
                     .closed = [this](int code, const std::string& reason) { Broken(code, reason); }});
  }
  void Hurry() {
    if (step_ == Step::Pause) Connect();
  }
  void Close() {
    Enter(Step::Closed);
    socket_.reset();
    asked_.clear();
  }

  void Send(Message message) {
    if (step_ == Step::Available) Write(std::move(message));
  }
  void Ask(Message message) {
    const std::string id = message.client_id;
    Send(message);
    asked_[id].message = std::move(message);
    if (step_ == Step::Closed) Fail(id);
    else AskAgainLater(id);
  }
  void Forget(const std::string& id) { asked_.erase(id); }

  void BeginProbes() { probes_.clear(); }
  void Probe(Message message) {
    message.ts = AppState::ServerTime();
    if (step_ == Step::Available)
      socket_->Send(ToJson(message, true), [this, id = message.client_id](double time) { probes_[id] = time; });
  }

 private:
  enum class Step { Opening, Confirming, Available, Pause, Closed };
  struct Asked {
    Message message;
    bool retried = false;  // at once, because the server wanted it
  };

  void Enter(Step step) {
    step_ = step;
    ++steps_;
  }
  // Unless another step has begun by then.
  void Later(double seconds, void (Line::*what)()) {
    OnNetwork(
        [weak = weak_from_this(), begun = steps_, what] {
          if (const auto line = weak.lock(); line && line->steps_ == begun) (line.get()->*what)();
        },
        seconds);
  }
  template <class Action>
  void Tell(Action action) {
    Post([link = link_, action = std::move(action)] {
      if (link) action(*link);
    });
  }

  void Write(Message message) {
    message.ts = AppState::ServerTime();
    socket_->Send(ToJson(message, true));
  }
  void Say(WSMessageType type, Json payload) {
    Message message = who_;
    message.client_id = PlainRandomId();
    message.type = type;
    message.payload = std::move(payload);
    Write(std::move(message));
  }

  LinkRules::Until Awaited() const { return lasted_ ? rules_.again : rules_.first; }
  void Opened() {
    Enter(Step::Confirming);
    if (rules_.says_join)
      Say(WSMessageType::PlayerJoin, Json::Object{{"battle_id", std::to_string(battle_)}, {"retries", openings_}});
    ++openings_;
    if (Awaited() == LinkRules::Until::Open) return Available({});
    if (!lasted_) Tell([](Link& link) { link.State = LinkState::Confirming; });
    Later(kConfirm, &Line::Unconfirmed);
  }
  void Unconfirmed() { Broken(1000, "not confirmed"); }
  bool Confirms(WSMessageType type) const {
    const bool start = Awaited() == LinkRules::Until::Start;
    return type == (start ? WSMessageType::RoomHostStart : WSMessageType::PlayerJoin) ||
           type == WSMessageType::PlayerRejoin;
  }
  void Available(const Message& because) {
    Enter(Step::Available);
    lasted_ = true;
    since_ = MachineTime();
    Tell([because](Link& link) {
      Completion<Message> opened = link.opened_;
      link.State = LinkState::Available;  // whoever hears this may close the link
      opened.Set(because);
    });
    for (const auto& [id, asked] : asked_) Write(asked.message);
  }

  void Received(const std::string& text, double time) {
    Message message = ParseJson<Message>(text);
    if (message.type == WSMessageType::SyncTime) return Answered(message, time);
    if (message.type == WSMessageType::GetClientStatus) return Say(message.type, ClientStatus(&message.payload));
    if (message.type == WSMessageType::CommonAck && rules_.echoes) return;
    if (step_ == Step::Confirming) {
      constexpr WSMessageType kRefuses[] = {WSMessageType::PlayerJoinFail, WSMessageType::RoomDismiss,
                                            WSMessageType::CommonNotify};
      if (std::ranges::find(kRefuses, message.type) != std::end(kRefuses)) {
        Tell([message](Link& link) { link.Hear(message); });
        return Lose(Refusal(message.payload));
      }
      if (!Confirms(message.type)) return;
      Available(message);
    }
    if (message.type == WSMessageType::CloseAPPWithAlert) Close();
    if (const auto found = asked_.find(message.client_id); found != asked_.end()) {
      if (message.type == WSMessageType::CommonError && ErrorIn(message.payload)["can_retry"].Bool()) {
        if (!std::exchange(found->second.retried, true)) Write(found->second.message);
        return;
      }
      asked_.erase(found);
    }
    Tell([message = std::move(message)](Link& link) { link.Hear(message); });
  }
  void Answered(const Message& message, double time) {
    const auto probe = probes_.find(message.client_id);
    if (probe == probes_.end()) return;
    Tell([answer = Link::Probe{probe->first, probe->second, time, message.ts}](Link& link) {
      link.probes_.push_back(answer);
    });
    probes_.erase(probe);
  }

  void AskAgainLater(const std::string& id) {
    OnNetwork(
        [weak = weak_from_this(), id] {
          const auto line = weak.lock();
          if (!line || !line->asked_.contains(id)) return;
          if (line->GivesUp()) return line->Fail(id);
          line->Send(line->asked_[id].message);
          line->AskAgainLater(id);
        },
        rules_.resend / 1000.0);
  }
  bool GivesUp() const {
    return step_ != Step::Available && lasted_ && MachineTime() - gone_ > rules_.give_up / 1000.0;
  }
  void Fail(const std::string& id) {
    asked_.erase(id);
    Tell([id](Link& link) { link.Fail(id, std::make_exception_ptr(TimeoutError())); });
  }

  // A link that lasted opens again at once; one that breaks at each opening counts and waits.
  void Broken(int code, const std::string& reason) {
    Tell([=](Link& link) { link.Broken(code, reason); });
    const double now = MachineTime();
    const bool was_available = step_ == Step::Available, lasted = was_available && now - since_ > interval_;
    socket_.reset();
    if (lasted) attempts_ = 0;
    if (rules_.attempts > 0 && (!lasted_ || attempts_ >= rules_.attempts))
      return Lose(std::make_exception_ptr(NoResponseException(reason)));
    if (was_available) {
      gone_ = now;
      Tell([](Link& link) { link.State = LinkState::Reopening; });
    }
    Enter(Step::Pause);
    const double pause = lasted ? 0 : interval_;
    Later(rules_.pause ? rules_.pause(attempts_) : pause, &Line::Connect);
    ++attempts_;
  }
  void Lose(std::exception_ptr why) {
    Close();
    Tell([why](Link& link) { link.Lose(why); });
  }

  const Ref<Link> link_;
  const LinkRules rules_;
  const double interval_;  // s between attempts
  std::string address_;
  Message who_;  // what all messages from here begin with
  int battle_ = -1;
  std::unique_ptr<WebSocket> socket_;
  Step step_ = Step::Pause;
  int steps_ = 0, attempts_ = 0, openings_ = 0;
  bool lasted_ = false;          // it has been available
  double since_ = 0, gone_ = 0;  // when it became available, and when it was no longer
  std::map<std::string, Asked> asked_;
  std::map<std::string, double> probes_;  // when they left
};

Link::Link(std::string url, const Params& query, LinkRules rules)
    : url_(std::move(url)), sync_timeout_(rules.sync_timeout) {
  const auto attempts = AppConfigManager::TryGetNumValue("ws_reconnect_max_count");
  if (rules.attempts > 0 && attempts && *attempts >= 1) rules.attempts = static_cast<int>(*attempts);
  const auto interval = AppConfigManager::TryGetNumValue("ws_reconnect_min_interval");
  line_ = std::make_shared<Line>(this, rules, interval && *interval >= 1 ? *interval / 1000 : 1);
  SetRoom("", -1, query);
  OnNetwork([line = line_] { line->Connect(); });
  State.Subscribe(this, [this](LinkState state) {  // its next opening says anew who asks, and when
    if (state == LinkState::Reopening) SetRoom(token_, battle_, query_);
  });
}
Link::~Link() {
  auto asks = asks_;
  for (auto& [id, answer] : asks) answer.Cancel();
  OnNetwork([line = line_] { line->Close(); });
}

void Link::SetRoom(std::string token, int battle, const Params& query) {
  token_ = std::move(token);
  battle_ = battle;
  query_ = query;
  const std::string address = URLHelper::AssembleWebSocketURLStr(url_, query_);
  OnNetwork([line = line_, address, who = Envelope({}, {}), battle] { line->SetRoom(address, who, battle); });
}

Message Link::Envelope(WSMessageType type, Json payload) const {
  return {.client_id = PlainRandomId(),
          .auid = UDIDManager::AUID(),
          .token = token_,
          .type = type,
          .payload = std::move(payload)};
}

Task<Message> Link::Open(std::stop_token stop) {
  const std::stop_callback cancel(stop, [opened = opened_]() mutable { opened.Cancel(); });
  co_return co_await opened_;
}

void Link::Hurry() {
  OnNetwork([line = line_] { line->Hurry(); });
}

void Link::Send(WSMessageType type, Json payload) {
  OnNetwork([line = line_, message = Envelope(type, std::move(payload))] { line->Send(message); });
}

Task<Message> Link::Ask(WSMessageType type, Json payload, std::stop_token stop) {
  return Await(this, Envelope(type, std::move(payload)), std::move(stop));
}

// Belongs to nobody, so it ends with whoever awaits it.
Task<Message> Link::Await(Ref<Link> link, Message message, std::stop_token stop) {
  message.need_ack = message.type != WSMessageType::RequestGameResult;  // the result itself is its answer
  const std::string id = message.client_id;
  Completion<Message> answer = link->asks_[id];
  const Scope forget([link, id, line = link->line_] {
    if (link) link->asks_.erase(id);
    OnNetwork([line, id] { line->Forget(id); });
  });
  const std::stop_callback cancel(stop, [answer]() mutable { answer.Cancel(); });
  OnNetwork([line = link->line_, message] { line->Ask(message); });
  co_return co_await answer;
}

void Link::Hear(const Message& message) {
  const Ref open(this);
  Received(message);
  if (!open) return;  // whoever heard it has closed the link
  const auto ask = asks_.find(message.client_id);
  if (ask == asks_.end()) return;
  auto answer = ask->second;
  if (message.type == WSMessageType::CommonError) answer.Fail(Refusal(message.payload));
  else answer.Set(message);
}

void Link::Fail(const std::string& id, std::exception_ptr error) {
  if (const auto ask = asks_.find(id); ask != asks_.end()) Completion<Message>(ask->second).Fail(error);
}

void Link::Lose(std::exception_ptr why) {
  Completion<Message> opened = opened_;
  auto asks = asks_;
  State = LinkState::Lost;  // whoever hears this may close the link
  opened.Fail(why);
  for (auto& [id, answer] : asks) answer.Fail(why);
}

Task<> Link::SyncClock() {
  if (sync_timeout_ < 1) Tracker::Send("online_game", "time_sync_timeout_null", {{"app_location", App()}});
  Tracker::Send("online_game", "time_sync_manual");
  co_await Measure(sync_timeout_ < 1 ? kProbeLimit : sync_timeout_);
  Json::Array infos;
  for (const auto& [id, time] : probed_) infos.push_back(InfoOf(id, time));
  Tracker::Send(
      "websocket", "time_sync",
      {{"infos", std::move(infos)}, {"app_location", App()}, {"game_location", WriteJson(AppState::Game.Get())}});
  if (probes_.empty()) throw TimeSyncException("no answer");
}

Task<> Link::KeepClock() {
  for (;;) {
    co_await Measure(kProbeLimit);
    co_await UnscaledDelay(kMinute);
  }
}

Task<> Link::Measure(int timeout) {
  probed_.clear();
  probes_.clear();
  OnNetwork([line = line_] { line->BeginProbes(); });
  for (int round = 0; round < kRounds && probes_.empty(); ++round) {  // a line that broke meanwhile is asked again
    co_await Until([&] { return State == LinkState::Available || State == LinkState::Lost; });
    for (size_t i = 0; i < kProbes; ++i) {
      const Message probe = Envelope(WSMessageType::SyncTime, Json::Object{{"battle_id", battle_}});
      probed_[probe.client_id] = MachineTime();
      OnNetwork([line = line_, probe] { line->Probe(probe); });
      co_await UnscaledDelay(100);
    }
    const double limit = UnscaledRunningTime() + timeout / 1000.0;
    co_await Until([&] { return probes_.size() >= kProbes || UnscaledRunningTime() > limit; });
  }
  std::vector<double> offsets;
  std::erase_if(probes_, [](const Probe& probe) {
    if (probe.server <= 0)
      Tracker::Send("time_syncer", "invalid_ts",
                    {{"server_time", probe.server},
                     {"send_time", DateOf(probe.sent)},
                     {"receive_time", DateOf(probe.answered)},
                     {"app_location", App()}});
    return probe.server <= 0;
  });
  for (const Probe& probe : probes_)
    offsets.push_back(static_cast<double>(probe.server) - (probe.sent + probe.answered) * 500);
  if (!offsets.empty()) offset_ = ClockOffset(std::move(offsets));
}

// A probe as the log knows it: -1 for what never came.
Json Link::InfoOf(const std::string& id, double asked) const {
  const auto answer = std::ranges::find(probes_, id, &Probe::id);
  const bool lost = answer == probes_.end();
  const double sent = lost ? asked : answer->sent, back = lost ? MachineTime() : answer->answered;
  const int64_t server = lost ? -1 : answer->server;
  Json info = Json::Object{{"cid", id},
                           {"send_time", DateOf(sent)},
                           {"server_time", server},
                           {"receive_time", lost ? -1 : DateOf(back)},
                           {"is_timeout", lost},
                           {"cost_time_all", std::llround((back - asked) * 1000)},
                           {"cost_time_net", lost ? 1000 : std::llround((back - sent) * 1000)}};
  if (!lost) info.Set("delta_time", server - (DateOf(sent) + DateOf(back)) / 2);
  return info;
}

int64_t Link::Now() const { return offset_ ? std::llround(MachineTime() * 1000 + *offset_) : AppState::ServerTime(); }

}  // namespace game
