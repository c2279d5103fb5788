#pragma once
// The gods' side of a trial: each takes a song, records it as often as he likes, may bless it, and gives it to the others.

#include "models/reward.h"
#include "modes/trial/trial.h"
#include "net/polled.h"

namespace game {

struct GodSong {
  enum State { Free, Taken, Submitted };
  std::string id;
  StageMetaModel stage;
  int state = Free;
  const std::string& Key() const { return id; }
  void Apply(int now) { state = now; }
  void Json(JsonFields& f) { f("level_id", id)("stage", stage)("state", state); }
};

struct GodSongs : Listing<GodSong, int> {  // GET /korvandel/battle/trial/prepare/list
  std::string mine, description;           // mine: the id of the player's own song, once he has taken one
  int64_t pick_end = 0, end = 0;           // until then gods take songs and record them; and submit them
  const GodSong* Find(const std::string& id) const;
  void Json(JsonFields& f) {
    Listing::Json(f);
    f("my_level_id", mine)("pick_expiration", pick_end)("expiration", end)("description", description);
  }
};

using Blessings = std::vector<RewardAdjustmentModel>;  // each brings what those before it bring, too
// The highest one up to the wanted one that the god can pay; none when there is none.
std::optional<size_t> Affordable(const Blessings& blessings, std::optional<size_t> wanted, int divinity);
Rewards BroughtBy(const Blessings& blessings, std::optional<size_t> chosen);

struct GodDesk {  // the player's own song
  int least = 0;  // points; with fewer a record doesn't count
  std::vector<Rewards> star_rewards;
  std::optional<TrialRecord> record;
  Blessings blessings;
  void Json(JsonFields& f) {
    f("min_accept_score", least)("progress_rewards", star_rewards)("record_info", record);
    f("reward_adjustment", blessings);
  }
};

Task<> PostForGods(std::string what, platform::Json body);  // "confirm" or "submit" a record. Throws

class TrialGod : public Singleton<TrialGod> {
 public:
  Polled<GodSongs> songs{"/korvandel/battle/trial/prepare/list", [] {
                           const auto now = TrialEntry::Now();
                           return Params{{"trial_id", now ? now->id : ""}};
                         }};
  GodSong song;
  GodDesk desk;
  bool returns = false;                    // from a recording
  std::optional<size_t> blessing;          // chosen
  Task<bool> Sit(GodSong at, bool takes);  // opens his own song, or takes one. False: it can't be had
  void Record() { run_ = RecordSong(); }
  Task<bool> Submit();

 private:
  Task<> RecordSong();
  Task<> Keep(TrialRecord record);
  Task<> run_;
};

}  // namespace game
