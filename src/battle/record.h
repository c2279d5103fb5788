#pragma once
// What a player did in a song, as the server keeps it and hands it to later rivals.

#include "models/emoticon.h"
#include "playroom/core/hit.h"
#include "playroom/core/timeline.h"

namespace game {

struct Fighter;
class Battle;

struct HitRecord {
  struct Action {              // on one note
    int ts = 0, key = 0;       // of the note, as the chart has them
    int ts_hit_offset = 0;     // ms of music time: the touch, of a hold that of its head
    int ts_hit_end = 0;        // of a hold: when its end was judged
    int hit_result = -1;       // InnerHitResult
    int hit_check_count = -1;  // of a hold: the last check point that was passed
    void Json(platform::JsonFields& f);
  };
  struct Missed {
    int ts = 0, key = 0;
    void Json(platform::JsonFields& f);
  };
  struct Said {
    int64_t ts = 0;
    std::string eid;  // of an emoticon
    void Json(platform::JsonFields& f);
  };
  struct Combo {
    int ts = 0, combo = 0;
    void Json(platform::JsonFields& f);
  };

  std::string client_version, sid, bm_md5;
  int miss_expire = int(kGoodWindow);  // ms after which a note without an action was missed
  HitType role{};                      // whose notes were played
  std::vector<Action> actions;
  std::vector<Missed> miss_events;
  std::vector<Combo> combo_events;
  std::map<std::string, EmoticonInfoModel> emoticon_info;  // by their ids
  std::vector<Said> emoticon_send_actions;
  std::vector<int> changes;  // ms: by his own wish the next of his characters sings; in their order
  std::map<std::string, std::shared_ptr<const HitRecord>> bonus;  // of the rounds after the song, by their ids
  void Json(platform::JsonFields& f);
};

// All that a fighter does in a song, in the order in which it counts: each hit in the first frame that isn't before its
// `at`. Without a record a player misses all, and the computer plays perfectly. Notes of both sides are the player's at
// each screen, so nobody else plays them. `all`: as in a bonus round, where everybody sings the same notes.
std::vector<Hit> Perform(const Timeline& song, const Fighter& fighter, bool all = false);

HitRecord RecordOf(const Battle& battle);  // of the player, up to now

}  // namespace game
