#pragma once
// A web socket that stays open: the app's own, a room's, an arena run's. It reopens and resends by itself, on the
// network thread, also while the app is paused. What stands here belongs to the main thread.
//
//   const Message reply = co_await Home().Ask(WSMessageType::PlayerSendDuelRequest, payload);

#include <map>
#include <optional>

#include "models/message_type.h"
#include "net/url_helper.h"
#include "platform/data/json.h"
#include "platform/run/task.h"
#include "platform/run/value.h"

namespace game {

struct Message {  // the envelope, both ways
  std::string client_id, auid, player_id, token;
  int64_t ts = 0;  // ms, by the server's clock
  WSMessageType type{};
  platform::Json payload;
  bool need_ack = false;
  void Json(JsonFields& f);
};

struct LinkRules {                                 // all that tells the links apart
  enum class Until { Open, Join, Start };          // usable at once, after a 1010 or 1190, after a 1040
  Until first = Until::Join, again = Until::Join;  // until it has been available once, and from then on
  bool says_join = false;                          // sends a 1010 at each opening
  bool echoes = false;                             // a plain acknowledgement is no answer; what was asked comes back
  int keep_alive = 2000, resend = 3000, give_up = 15'000;  // ms; after the last without a connection all Asks fail
  int attempts = 60;                       // in a row, then it is lost, as it is when the first one fails; 0: for ever
  double (*pause)(int attempt) = nullptr;  // seconds before each, counted from 0; none: the rooms' own
  int sync_timeout = 0;                    // ms: later answers about the clock don't count; 0: nobody has said
};
enum class LinkState {
  Opening,
  Confirming,
  Available,
  Reopening,
  Lost
};  // confirming: open for the first time, not yet usable

class Link : public Owner {
 public:
  Link(std::string url, const Params& query, LinkRules rules);
  ~Link() override;

  Value<LinkState> State{LinkState::Opening};
  void SetRoom(std::string token, int battle,
               const Params& query);                 // for its messages from now on, and its next opening
  Task<Message> Open(std::stop_token stop = {});     // until it is available; brings the message that made it so
  void Hurry();                                      // ends a pause before an attempt
  void Send(WSMessageType type, Json payload = {});  // dropped unless available
  // Resends until the answer is there. Throws a refusal, and when there is no connection for too long.
  Task<Message> Ask(WSMessageType type, Json payload = {}, std::stop_token stop = {});

  Task<> SyncClock();   // five probes; before each load, never during a play
  Task<> KeepClock();   // once a minute, until it is cancelled
  int64_t Now() const;  // ms by the server's clock
  bool Synced() const { return offset_.has_value(); }

  Signal<Message> Received;         // in order
  Signal<int, std::string> Broken;  // each time the line does: a code of web sockets, and why
  template <class T>
  void On(WSMessageType type, Owner* owner, std::function<void(const T&)> heard) {
    Received.Subscribe(owner, [=](const Message& message) {
      if (message.type == type) heard(FromJson<T>(message.payload));
    });
  }

 private:
  friend class Line;
  static Task<Message> Await(Ref<Link> link, Message message, std::stop_token stop);
  struct Probe {
    std::string id;
    double sent = 0, answered = 0;  // MachineTime()
    int64_t server = 0;
  };
  Task<> Measure(int timeout);
  void Hear(const Message& message);
  void Fail(const std::string& id, std::exception_ptr error);
  void Lose(std::exception_ptr why);
  Message Envelope(WSMessageType type, Json payload) const;
  Json InfoOf(const std::string& probe, double asked) const;

  std::shared_ptr<class Line> line_;  // belongs to the network thread
  std::string url_, token_;
  int battle_ = -1;
  Params query_;
  Completion<Message> opened_;
  std::map<std::string, Completion<Message>> asks_;
  const int sync_timeout_;
  std::map<std::string, double> probed_;  // when each probe of the latest measurement was asked for
  std::vector<Probe> probes_;             // those that were answered
  std::optional<double> offset_;          // ms from MachineTime() to the server's clock
};

// Of the server's clock, from what single probes say: without the extremes when there are enough.
double ClockOffset(std::vector<double> offsets);

// Where the player is, for whoever speaks from there: emoticons, requests, status replies.
struct GameRoom {
  Ref<Link> link;            // none: the app's own
  std::string token, refer;  // "boss_fight" in logs
  int battle = -1, met = 0;  // met: what a friend request from here says
  static GameRoom Now;       // set by whoever opens a room or an arena run
};
inline GameRoom GameRoom::Now;
Link& Home();  // the app's own link
inline Link& CurrentLink() { return GameRoom::Now.link ? *GameRoom::Now.link : Home(); }

}  // namespace game
