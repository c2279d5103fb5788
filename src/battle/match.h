#pragma once
// One battle, from the moment its players are known until the next one begins: who plays what, when it starts, who is
// told its result. Rooms make it, the battle's scene plays it.

#include <functional>
#include <memory>
#include <optional>

#include "battle/record.h"
#include "foundation/hooks.h"
#include "models/player.h"
#include "net/network_helper.h"
#include "realtime/play_link.h"
#include "songs/play.h"
#include "stage/actor.h"

namespace game {

enum class Presence { Here, Slow, Gone };  // how well a player is connected

struct Fighter {
  std::string id, name;                     // of the player; none: the computer
  PlayType side = PlayType::Bf;             // Boss stands left and plays the notes of BOSS; Bf right, those of BF
  int place = 0;                            // on its side; 3: a summoned god
  PlayerInfoModel card;                     // as others see him
  std::shared_ptr<const BattleTeam> team;   // the characters that it brought
  std::shared_ptr<const HitRecord> record;  // what it did, if it is recorded
  bool live = false;                        // its hits come over the network
  Presence presence{};                      // kept up to date by its room
  Tally tally;
  int role = 0;      // which of its characters plays
  Ref<Actor> actor;  // none in a battle without a screen
  int NextRole(int after) const;
  int NextRole() const { return NextRole(role); }
};

struct StartPlan {  // ms, one after the other from the match's start on
  static constexpr int kBeats = 4;
  int64_t entry = 0, classes = 0, beats = 0;  // entry effects and 1800 more, if any; the classes; four beats
  int64_t Countdown() const { return entry + classes; }
  int64_t Music() const { return Countdown() + beats + 1016; }  // also the "client_offset" of room messages
};

struct Match {
  static inline std::shared_ptr<Match> Current;  // the latest one; none before the first

  std::string id = NetworkHelper::GetNewClientID();  // "client_id" of its result
  PlayMode mode = PlayMode::MatchOffline;
  std::string label = "battle";                                    // in events and reports
  std::shared_ptr<const VSSeasonModel> season = AppState::Season;  // as it was when the match was made
  StageMetaModel stage;                                            // the song, with the player's side
  std::shared_ptr<PlayAssets> assets;                              // once they are loaded
  Json detail;                    // NPCs, win conditions, ...; whoever needs a part reads it
  std::vector<Fighter> fighters;  // complete before the play; then they keep their places
  size_t self = 0, shown = 1;     // shown: whose hits play the rival's notes on the lanes; may change
  bool free_touches = false;      // touches without a note move the character, at the others, too

  StartPlan plan;
  std::optional<int64_t> start;  // by `clock`
  std::function<int64_t()> clock = AppState::ServerTime;
  std::shared_ptr<PlayLink> live;  // none: nobody is live
  bool slow = false;               // a line is too slow for the rival's notes to be seen

  // What differs between the roads into a battle. Report brings the final result, however often the link breaks; a
  // refusal it shows itself, and leaves.
  std::function<void(Json play)> keep = [](Json) {};  // until it is reported, in case the player never comes back
  std::function<Task<Json>(Json play)> report;
  std::function<void()> next;  // after the battle: result, next round, ladder
  Json result;                 // that `report` brought; null: none, or refused

  Fighter& Self() { return fighters[self]; }
  Fighter* Find(const std::string& id);  // null: nobody of this id
  int FullScore() const { return stage.CurrentDifficulty() * 1000; }
};

std::vector<const Fighter*> Standing(const Match& match);  // the best first, equal scores by name

}  // namespace game
