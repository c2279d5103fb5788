#include "battle/live_players.h"

#include "net/app_config_manager.h"

namespace game {
namespace {

constexpr ConfigKey<int> kLate{"vs_lag_duration", 150};  // ms after which a hit seems wrong to see
constexpr ConfigKey<int> kLateLimit{"vs_lag_bad_limit", 5}, kPromptLimit{"vs_lag_recover_limit", 1};

class LiveLink : public Mechanic {
 public:
  LiveLink(Battle& battle, PlayField* field) : battle_(battle), field_(field), link_(battle.match.live) {
    battle_.patience = link_->Patience();
    if (battle.match.rounds == 0) link_->Send(PlayMark{PlayMark::Begun});
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (&by != &battle_.match.Self()) return;
    link_->Send(hit);
    told_ = battle_.done.size();
  }

  void Frame(double now) override {
    // Of what passed while the player was away, the others need no more than the outcome.
    if (std::exchange(told_, battle_.done.size()) < battle_.done.size()) link_->Send(battle_.done.back().first);
    const auto [hits, told, coins] = link_->Take();
    for (const GlobalMessage& message : told) battle_.Tell([&](Mechanic& m) { m.Told(message); });
    for (const auto& [player, sync] : coins)
      if (Fighter* by = Live(player)) battle_.Tell([&](Mechanic& m) { m.Asked(*by, sync); });
    std::optional<double> lag;  // of the only rival's latest hit; of several, one with a good line is shown
    for (const auto& [player, hit] : hits) {
      Fighter* by = Live(player);
      if (by) battle_.Apply(*by, hit);
      if (by && two_) lag = now - hit.at;
    }
    if (lag) Watch(*lag);
    if (field_) field_->hide_rival = hides_ || battle_.match.slow || battle_.alone;
    if (!battle_.Over() || std::exchange(over_, true)) return;
    link_->Send(PlayMark{.kind = PlayMark::Over, .phase = two_ ? 0 : battle_.match.rounds});  // they don't count rounds
  }

 private:
  // In a battle of two, whoever speaks is the other one. Who has left is heard no more.
  Fighter* Live(const std::string& player) const {
    Match& match = battle_.match;
    Fighter* by = two_ ? &match.fighters[1 - match.self] : match.Find(player);
    return by && by->live && by->presence != Presence::Left ? by : nullptr;
  }

  // Notes that are hit long after their time had better not be seen.
  void Watch(double lag) {
    if (lag > kLate()) {
      if (++late_ >= kLateLimit()) {
        hides_ = true;
        prompt_ = 0;
      }
    } else if (++prompt_ >= kPromptLimit()) {
      hides_ = false;
      late_ = 0;
    }
  }

  Battle& battle_;
  PlayField* const field_;
  const std::shared_ptr<PlayLink> link_;
  const bool two_ = battle_.match.fighters.size() == 2;
  size_t told_ = 0;  // of the player's judgements
  int late_ = 0, prompt_ = 0;
  bool hides_ = false, over_ = false;
};

}  // namespace

std::unique_ptr<Mechanic> LivePlayers(Battle& battle, PlayField* field) {
  return std::make_unique<LiveLink>(battle, field);
}

}  // namespace game
