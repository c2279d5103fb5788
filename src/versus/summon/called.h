#pragma once
// The god's side of a call: from his offer to the battle that others have begun.

#include <deque>

#include "foundation/singleton.h"
#include "realtime/link.h"

namespace game {

class GodCalls : public Singleton<GodCalls> {
 public:
  Task<> Begin(bool asked);       // until the server counts on him; asked: others have called. Throws
  Task<> Over() { return run_; }  // once he is in a battle; throws why there will be none
  Task<bool> GiveUp();            // false: the server holds him to it
  void End();                     // tells the server, unless it knows
  void Dispose() {
    counted_on_ = false;  // his line to the server ends, too
    End();
  }

 private:
  void Offer();
  void Join(const std::string& url);
  static Task<Message> Next(Ref<GodCalls> god);
  Task<> Run(Message told);
  Task<> TellPings(std::vector<UdpServer> servers);
  std::deque<Message> heard_;   // and not yet acted upon, of both links
  std::unique_ptr<Link> game_;  // to which he is called
  bool counted_on_ = false;
  Task<> answer_, run_, pings_;
  std::exception_ptr pings_failed_;
  Scope listen_;
};

Task<> WaitForCalls();  // offers to come, and shows where he waits

}  // namespace game
