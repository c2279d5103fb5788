#pragma once
// The arena: one ticket, three rounds, each against a better singer. Before a round one may go with what one has won, and
// so may the rival.

#include "models/report_result.h"
#include "models/role.h"
#include "platform/run/task.h"

namespace game {

struct Arena {  // GET /korvandel/battle/arena
  struct Tickets {
    int most = 0, used = 0;           // diamonds that a run can bring; tickets of today
    std::vector<int> costs;           // of a day's tickets
    int64_t refresh = 0;              // ms: when there are new ones
    std::optional<int> Cost() const;  // none: there is none left today
    void Json(platform::JsonFields& f) {
      f("max_diamond", most)("used_ticket", used)("ticket_costs", costs)("refresh_ts", refresh);
    }
  };
  struct Record {
    int runs = 0, wins = 0;  // wins: of single rounds
    void Json(platform::JsonFields& f) { f("used_ticket", runs)("win_count", wins); }
  };
  std::string description, url;
  Record record;
  Tickets tickets;
  std::vector<ArenaPendingInfoModel> unseen;  // runs whose prize waits
  std::vector<RemoteLocationModel> singers;   // who stand on the boats
  void Json(platform::JsonFields& f) {
    f("description", description)("ws_url", url)("record", record)("entry", tickets);
    f("pending_infos", unseen)("bf_assets", singers);
  }
};

platform::Task<> ShowArena(
    std::optional<ArenaPendingInfoModel> ended = {});  // ended: a run whose result is shown first
bool ArenaSettled();                                   // false: a ticket may have been paid, and its run has no end yet
platform::Task<> SettleArena();                        // ends a run that was cut off: its prize waits
platform::Task<> EnterArena(Arena arena);              // buys a ticket, and begins. Throws

// --- before a round ---

enum class ArenaChoice { None, Sing, Escape, RivalGone };
struct ArenaRound {
  int countdown = 0, rival_decides = 0;  // ms
  int prize = 0, next_prize = 0;         // diamonds: what was won, and what the round adds
  bool rival_escapes = false;
  void Json(platform::JsonFields& f) {
    f("countdown", countdown)("wait_duration", rival_decides);
    f("current_diamond", prize)("next_diamond", next_prize)("rival_escaped", rival_escapes);
  }
  // So many ms after the question. Who doesn't answer goes; who sings waits for the rival's word.
  ArenaChoice Decide(double ms, ArenaChoice pressed) const;
};

}  // namespace game
