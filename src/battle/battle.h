#pragma once
// The rules of a battle while its notes are played, without a screen or a network.

#include "battle/match.h"
#include "playroom/core/lane_play.h"

namespace game {

// Something that listens to a battle: figures, the link to live players. It lives as long as the battle. The order in
// which they are told means nothing.
struct Mechanic : platform::Owner {
  virtual void Judged(Fighter& /*by*/, const Hit&, const Note* /*on the lanes, or none*/) {}  // touches, too
  virtual void Frame(double /*now*/) {}
  virtual void Told(const GlobalMessage&) {}               // by the server, each once
  virtual void Asked(Fighter& /*by*/, const CoinSync&) {}  // by a live player
  virtual void Returned() {}                               // the player was away; the music has moved on
  virtual void PhaseBegan(int /*phase*/) {}
  virtual void PhaseWon(int /*phase*/, PlayType /*side; None: a draw*/) {}
  virtual void Report(Json& /*play*/) {}                // adds its part
  virtual Task<> Ended(Json /*result*/) { return {}; }  // before the result is shown: last strike, bonus round
};

class Battle : public platform::Owner, private Recorder {
 public:
  enum Kind { Song, Bonus };  // a bonus round changes no tally and no record
  Battle(Match& match, BeatmapModel chart, double length, PlayView& view, Kind kind = Song);  // length: ms, of the song

  void Frame(double now);                                            // ms of music time
  void Lanes(const std::array<bool, kLaneCount>& down, double now);  // a touch report
  void ReleaseAll(double now) { lanes_.ReleaseAll(now); }
  void Apply(Fighter& by, Hit hit);  // of anybody but the player
  void Leave(Fighter& who);          // a live player, for good: misses all that is left
  void Tell(const auto& what) {      // Tell([&](Mechanic& m) { m.Told(message); });
    for (const auto& mechanic : mechanics) platform::Guarded([&] { what(*mechanic); });
  }

  bool Over() const { return over_; }              // the song
  double Share() const { return now_ / length_; }  // of the song; goes on past 1
  const std::vector<Note*>& Visible() const { return lanes_.Visible(); }

  Match& match;
  const float speed;  // of the notes, units per ms
  Timeline timeline;
  std::vector<std::unique_ptr<Mechanic>> mechanics;
  std::vector<std::pair<Hit, const Note*>> done;            // the player's judgements, and their notes
  std::vector<std::pair<int64_t, EmoticonInfoModel>> said;  // by the player, and when
  bool muted = false;                                       // emoticons of others don't show
  int clicks = 0, absences = 0, breaks = 0;                 // how often he pressed, went away, lost the network

 private:
  struct Part {  // of a fighter whose hits are known
    Fighter* by;
    std::vector<Hit> hits;
    size_t next = 0;
  };
  void Count(Note& note, double now) override;
  void CountClicks(int presses) override { clicks += presses; }
  void Count(Fighter& by, Hit& hit, const Note* note);
  int64_t Steps(const Fighter& by) const {
    return &by == &match.Self() ? own_steps_ : steps_[by.side == PlayType::Boss];
  }

  const Kind kind_;
  const double length_;
  const int64_t own_steps_, steps_[2];  // of the player; of others on the right, on the left
  std::vector<Part> parts_;
  std::array<bool, kLaneCount> down_{};
  double now_ = 0;
  bool over_ = false;
  LanePlay lanes_;
};

}  // namespace game
