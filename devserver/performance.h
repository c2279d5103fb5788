#pragma once
// What somebody did in a song: the hit records that players upload and later rivals are played from, and those that the
// server makes of its own singers.

#include <map>
#include <random>

#include "devserver/songs.h"
#include "playroom/core/timeline.h"

namespace game::devserver {

struct Performance {
  struct Action {              // on one note
    int ts = 0, key = 0;       // of the note, as the chart has them
    int ts_hit_offset = 0;     // ms of music time
    int ts_hit_end = 0;        // of a hold
    int hit_result = -1;       // InnerHitResult
    int hit_check_count = -1;  // of a hold: check points that were passed; -1: all
    void Json(JsonFields& f) {
      f("ts", ts)("key", key)("ts_hit_offset", ts_hit_offset)("ts_hit_end", ts_hit_end);
      f("hit_result", hit_result)("hit_check_count", hit_check_count);
    }
  };
  std::string sid;
  HitType role{};
  std::vector<Action> actions;
  void Json(JsonFields& f) { f("sid", sid)("role", role)("actions", actions); }
};

struct SeatedSingers {  // of singers whom a room has seated, by their process ids
  std::map<std::string, Performance> all;
};

PlayType Other(PlayType side);
// Of a song that there is. With marks it is without the hot notes, which score nothing.
Timeline ChartOf(const std::string& sid, PlayType player, const std::vector<int>& marks = {});

struct Total {
  float score = 0, step = 0;             // points: of all, of one judgement at most
  std::map<InnerHitResult, int> counts;  // of judgements
};
// Of one of the two sides. Notes of both belong to the player whose chart it is.
Total ScoreOf(const Timeline& chart, PlayType side, const Performance& performance);

// Can the judgements that a player reports bring his score? Misses cost nothing while there are no points yet.
bool AddsUp(const Timeline& chart, const Json& play);

// A singer of the server, with a skill between 0 and 1. He misses where people miss: in fast runs, after long holds,
// and once more after a miss.
Performance Sing(const std::string& sid, PlayType side, double skill, std::mt19937& dice);

}  // namespace game::devserver
