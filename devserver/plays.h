#pragma once
// Finished plays of every mode. Each counts once, however often it is reported.

#include <functional>

#include "devserver/server.h"

namespace game::devserver {

constexpr const char* kVersus = "versus";

struct CountedPlay {
  std::string round, sid;       // these two name it
  std::string mode;             // "free", "story", "adventure", kVersus, ...
  std::string room = "";        // of a battle of several players: the kind of its room
  int score = 0, progress = 0;  // percent
  bool won = false, full_combo = false;
  bool first_win = false;  // of this song
  Json report;             // as it was sent

  // Sung to its end; a match also by who lost it.
  bool Ended() const { return won || (mode == kVersus && progress == 100); }
};

// Told of each play once; may add to its reply.
struct PlayListener {
  explicit PlayListener(std::function<void(const Request&, const CountedPlay&, Json& reply)> told);
};

void AddTo(Json& reply, const char* list, const Json& items);

// The reply, with "result" and "new_record"; for a play that was counted before, its first one.
Json Count(const Request& request, CountedPlay play);

struct Reported {
  std::string round, sid;
  Json facts, reply;
  Json bonus;  // the reply to the multiplied diamonds, once they are claimed
  void Json(JsonFields& f) { f("round", round)("sid", sid)("facts", facts)("reply", reply)("bonus", bonus); }
};
Reported* FindPlay(const Request& request, const std::string& round, const std::string& sid);  // the latest

// What the player got out of his songs.
struct Scores {
  static constexpr const char* kKept = "scores";
  struct Best {
    int progress = 0, score = 0;
    void Json(JsonFields& f) { f("progress", progress)("score", score); }
  };
  std::map<std::string, Best> best;  // by sid
  int plays = 0;
  void Json(JsonFields& f) { f("best", best)("plays", plays); }
};

}  // namespace game::devserver
