#pragma once
// The rules of a battle while its notes are played, without a screen or a network.

#include "battle/match.h"
#include "playroom/core/lane_play.h"

namespace game {

// Something that listens to a battle, or to a bonus round after it: figures, the link to live players, what a season adds.
// It lives as long as what it listens to. The order in which they are told means nothing.
struct Mechanic : platform::Owner {
  virtual void Judged(Fighter& /*by*/, const Hit&, const Note* /*on the lanes, or none*/) {}  // touches, too
  virtual void Counted(Fighter& /*by*/, const Hit&) {}     // each judgement, also one that nobody sees any more
  virtual void JudgedFree(const Note&, InnerHitResult) {}  // the player's, one that scores nothing; of a hold its head
  virtual void Frame(double /*now*/) {}
  virtual void Told(const GlobalMessage&) {}               // by the server, each once
  virtual void Asked(Fighter& /*by*/, const CoinSync&) {}  // by a live player
  virtual void Returned() {}                               // the player was away; the music has moved on
  virtual void PhaseBegan(int /*phase*/) {}
  virtual void PhaseWon(int /*phase*/, PlayType /*side; None: a draw*/) {}
  virtual void PhaseOver(int /*phase*/) {}              // what it has brought has been shown, too
  virtual void Report(Json& /*play*/) {}                // adds its part
  virtual Task<> Ended(Json /*result*/) { return {}; }  // before the result page: last strike, bonus round
  virtual Task<> Bow(Json /*result*/) { return {}; }    // once all that is over
};

class Battle : public platform::Owner, private Recorder {
 public:
  // In a bonus round everybody with a record of it sings the same notes, or the computer those that the player only watches.
  // It has tallies of its own, and changes nothing of the song's.
  enum Kind { Song, Bonus };
  Battle(Match& match, BeatmapModel chart, double length, PlayView& view, Kind kind = Song);  // length: ms, of the song

  void Frame(double now);                                            // ms of music time
  void Lanes(const std::array<bool, kLaneCount>& down, double now);  // a touch report
  void ReleaseAll(double now) { lanes_.ReleaseAll(now); }
  void Apply(Fighter& by, Hit hit);  // as it was judged elsewhere
  void Leave(Fighter& who);          // a live player: from now on he misses all
  void Tell(const auto& what) {      // Tell([&](Mechanic& m) { m.Told(message); });
    for (const auto& mechanic : mechanics) platform::Guarded([&] { what(*mechanic); });
  }

  const Tally& TallyOf(const Fighter& by) const;  // in this round
  bool Over() const { return over_; }             // the song
  double Share() const { return now_ / length; }  // of the song; goes on past 1
  const std::vector<Note*>& Visible() const { return lanes_.Visible(); }

  Match& match;
  const float speed;    // of the notes, units per ms
  const double length;  // ms, of the song
  Timeline timeline;
  std::vector<std::unique_ptr<Mechanic>> mechanics;
  std::vector<std::pair<Hit, const Note*>> done;            // the player's judgements, and their notes
  std::vector<std::pair<int64_t, EmoticonInfoModel>> said;  // by the player, and when
  double patience = 300;                                    // ms; an older hit is counted, but has no effect
  bool muted = false;                                       // emoticons of others don't show
  bool alone = false;                                       // nobody hears what others do
  int clicks = 0, absences = 0, breaks = 0;                 // how often he pressed, went away, lost the network

 private:
  struct Part {               // of each fighter
    int64_t steps = 0;        // that score for him
    Tally bonus;              // of a bonus round
    std::vector<Hit> coming;  // unless a finger or the network tells them
    size_t next = 0;
  };
  void Count(Note& note, double now) override;
  void CountClicks(int presses) override { clicks += presses; }
  void Count(Fighter& by, Hit& hit, const Note* note);
  Part& PartOf(const Fighter& by) { return parts_[size_t(&by - match.fighters.data())]; }
  Tally& TallyOf(Fighter& by) { return kind_ == Song ? by.tally : PartOf(by).bonus; }

  const Kind kind_;
  std::vector<Part> parts_;
  std::array<bool, kLaneCount> down_{};
  double now_ = 0;
  bool over_ = false;
  LanePlay lanes_;
};

}  // namespace game
