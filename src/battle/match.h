#pragma once
// One battle, from the moment its players are known until the next one begins: who plays what, and when it starts.

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "foundation/hooks.h"
#include "models/stage.h"
#include "realtime/play_link.h"
#include "songs/play.h"

namespace game {

struct Fighter {
  std::string id, name;         // of the player
  PlayType side = PlayType::Bf;  // Boss stands left and plays the notes of BOSS; Bf right, those of BF
  int place = 0;                // on its side
  bool live = false;            // its hits come over the network
};

struct StartPlan {                            // ms, one after the other from the match's start on
  int64_t entry = 0, classes = 0, beats = 0;  // entry effects and 1800 more, if any; the classes; four beats
  int64_t Countdown() const { return entry + classes; }
  int64_t Music() const { return Countdown() + beats + 1016; }  // also the "client_offset" of room messages
};

struct Match {
  static inline std::shared_ptr<Match> Current;  // the latest one; none before the first

  PlayMode mode = PlayMode::MatchOffline;
  std::string label = "battle";             // in events and reports
  StageMetaModel stage;                     // the song, with the player's side
  std::shared_ptr<PlayAssets> assets;  // once they are loaded
  Json detail;                              // NPCs, win conditions, ...; whoever needs a part reads it
  std::vector<Fighter> fighters;            // complete before the play; then they keep their places
  size_t self = 0, shown = 1;               // shown: whose hits play the rival's notes on the lanes; may change

  StartPlan plan;
  std::optional<int64_t> start;  // by `clock`
  std::function<int64_t()> clock = AppState::ServerTime;
  std::shared_ptr<PlayLink> live;  // none: nobody is live

  Fighter& Self() { return fighters[self]; }
};

}  // namespace game
