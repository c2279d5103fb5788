#include "mechanics/phases.h"

#include "battle/load.h"
#include "mechanics/season_bundles.h"
#include "models/season.h"

namespace game {
namespace {

constexpr double kSettles = 2000;               // ms after its end
constexpr double kTooLate = 1000;               // ms: who comes later has missed its beginning, and so all of it
constexpr double kTold = 300, kTeamTold = 500;  // ms after its end: the last hits have come by then

// Two who sing against each other, and teams. Bosses and the gods of a trial know nothing of seasons.
bool OfSeason(const Match& match) {
  return match.mode != PlayMode::BossFight && match.mode != PlayMode::WorldBoss && match.mode != PlayMode::Trial;
}

Task<> Read(std::shared_ptr<Match> match) {
  match->phases.clear();
  if (!OfSeason(*match)) co_return;
  for (const Json& told : match->detail["pk_phases_v2"].Items())
    if (const Json& time = told["phase"]; time["end"].Int() > time["start"].Int())
      match->phases.push_back({int(time["start"].Int()), int(time["end"].Int()), told});
  co_return;
}
const MatchLoad kRead(Read);

class Phases : public Mechanic {
 public:
  explicit Phases(Battle& battle) : battle_(battle), match_(battle.match), steps_(match_.phases.size()) {}

  // A phase that begins before the last one is settled never runs.
  void Frame(double now) override {
    if (std::exchange(returned_, false)) Skip(now);
    for (int phase = 0; phase < int(steps_.size()); ++phase) {
      if (steps_[size_t(phase)] != Coming || now < match_.phases[size_t(phase)].start) continue;
      if (running_ >= 0 || now > match_.phases[size_t(phase)].start + kTooLate) steps_[size_t(phase)] = Missed;
      else Begin(phase);
    }
    if (running_ < 0) return;
    const double since = now - match_.phases[size_t(running_)].end;
    if (since > 0) steps_[size_t(running_)] = Over;
    if (since > (match_.fighters.size() > 2 ? kTeamTold : kTold) && !std::exchange(told_, true)) TellScores();
    if (since > kSettles) Settle();
  }
  void Told(const GlobalMessage& message) override {
    if (message.type != kScores) return;
    for (const auto& [player, points] : message.phase_scores)
      if (Fighter* by = match_.Find(player)) by->phase_points[message.phase] = points;
  }
  void Returned() override { returned_ = true; }
  void Report(Json& play) override {
    Json results = Json::Array{};
    for (int phase = 0; phase < int(steps_.size()); ++phase) results.Add(ResultOf(phase));
    play.Set("battle", Json(play["battle"]).Set("pk_results", results));
  }

 private:
  enum Step { Coming, Running, Over, Settled, Missed };
  static constexpr int kScores = 3;  // GlobalMessage::type

  void Begin(int phase) {
    running_ = phase;
    steps_[size_t(phase)] = Running;
    told_ = !match_.live || !match_.detail["is_centralized"].Bool();
    battle_.Tell([&](Mechanic& m) { m.PhaseBegan(phase); });
  }
  // Whoever looks away and returns to a phase has no part in it any more. One that is over by then is settled late.
  void Skip(double now) {
    if (running_ < 0 || now > match_.phases[size_t(running_)].end + kSettles) return;
    steps_[size_t(std::exchange(running_, -1))] = Missed;
  }
  void TellScores() {  // the server gathers them, and tells everybody the same
    PlayMark mark{.kind = PlayMark::PhaseOver, .phase = running_};
    for (Fighter& fighter : match_.fighters)
      if (!fighter.id.empty()) mark.scores[fighter.id] = fighter.phase_points[running_];
    match_.live->Send(mark);
  }
  void Settle() {
    const int phase = std::exchange(running_, -1);
    steps_[size_t(phase)] = Settled;
    winners_[phase] = WinnerOf(match_, phase);
    battle_.Tell([&](Mechanic& m) { m.PhaseWon(phase, winners_[phase]); });
  }

  Json ResultOf(int phase) const {
    constexpr int kUnknown = -1, kLost = 0, kDraw = 1, kWon = 2;
    const Fighter& self = match_.fighters[match_.self];
    const Phase& about = match_.phases[size_t(phase)];
    const auto made = self.phase_points.find(phase);
    Json result = Json::Object{{"result", kUnknown}, {"score", made == self.phase_points.end() ? 0 : made->second}};
    for (const Json& from : {about.about, OutcomeOf(about, WorldFaction::None)})
      if (const std::string npc = from["npcs"][size_t(0)]["npc_id"].String(); !npc.empty() && result["npc_id"].IsNull())
        result.Set("npc_id", npc);
    const Step step = steps_[size_t(phase)];
    if (step != Over && step != Settled) return result;  // a song may end before a phase is settled
    const PlayType winner = step == Settled ? winners_.at(phase) : WinnerOf(match_, phase);
    const Json& outcome = OutcomeOf(about, winner == PlayType::None ? self.faction : FactionOf(match_, winner));
    for (const char* told : {"display_type", "box_id"})
      if (!outcome[told].IsNull()) result.Set(told, outcome[told]);
    if (winner == PlayType::None) return result.Set("result", kDraw);
    return result.Set("result", winner == self.side ? kWon : kLost);
  }

  Battle& battle_;
  Match& match_;
  std::vector<Step> steps_;
  std::map<int, PlayType> winners_;
  int running_ = -1;
  bool told_ = false, returned_ = false;
};
const MechanicKind kPhases{"phases", [](const Match& match) { return !match.phases.empty(); },
                           [](BattleRoom& room) { return FollowPhases(room.battle); }};

}  // namespace

void PhaseLook::Take(Match& match, int phase) {
  const auto bundle = SeasonBundle(match, match.phases[size_t(phase)].about["pk_bar"]);
  const auto config = bundle ? bundle->Take("slider_config.json") : std::nullopt;
  if (!config) return;
  const Json names = Json::Parse(*config), &display = names["PkConfig"];
  if (const auto own = Template::Take(*bundle, names["SliderUIInfo"].String())) bar = own;
  const auto own = Template::Take(*bundle, display["displayAnimator"].String());
  if (!own) return;
  verdict = own;
  verdict_time = display["displayTs"].Double(verdict_time);
}

std::unique_ptr<Mechanic> FollowPhases(Battle& battle) { return std::make_unique<Phases>(battle); }

int SeasonIn(const Match& match) { return match.season && OfSeason(match) ? match.season->SeasonID : 0; }

const PhaseTheme& PhaseThemeOf(const Match& match) {
  static const std::map<int, PhaseTheme> kOld = {{18, {Reveal::Box, PhaseEffect::Outcome}},  // seasons
                                                 {19, {Reveal::Wheel, PhaseEffect::Outcome}}};
  static constexpr PhaseTheme kThemes[] = {
      // by VSSeasonModel::ThemeType
      {Reveal::Named, PhaseEffect::Song},
      {Reveal::Named, PhaseEffect::Outcome, PhaseTheme::Plain, PhaseTheme::OfWinner},
      {Reveal::None, PhaseEffect::Outcome, PhaseTheme::Race, PhaseTheme::OfTeam},
      {Reveal::Named, PhaseEffect::ShieldsAndBlow},
      {Reveal::Toss, PhaseEffect::Outcome, PhaseTheme::Giants},
      {Reveal::Always, PhaseEffect::Blow}};
  static constexpr PhaseTheme kPlain{Reveal::None, PhaseEffect::None};
  if (!match.season || !OfSeason(match)) return kPlain;
  if (const auto old = kOld.find(match.season->SeasonID); old != kOld.end()) return old->second;
  const auto theme = size_t(match.season->Theme);
  return theme < std::size(kThemes) ? kThemes[theme] : kPlain;
}

WorldFaction FactionOf(const Match& match, PlayType side) {
  if (side == PlayType::None) return WorldFaction::None;
  const auto of = std::ranges::find(match.fighters, side, &Fighter::side);
  const bool own = match.fighters.size() == 2 && of != match.fighters.end() && of->faction != WorldFaction::None;
  return own ? of->faction : side == PlayType::Bf ? WorldFaction::BF : WorldFaction::Boss;
}

int PhasePoints(const Match& match, int phase, PlayType side) {
  int points = 0;
  for (const Fighter& fighter : match.fighters)
    if (const auto made = fighter.phase_points.find(phase); fighter.side == side && made != fighter.phase_points.end())
      points += made->second;
  return points;
}

PlayType WinnerOf(const Match& match, int phase) {
  const int right = PhasePoints(match, phase, PlayType::Bf), left = PhasePoints(match, phase, PlayType::Boss);
  if (right == left) return PlayType::None;
  return right > left ? PlayType::Bf : PlayType::Boss;
}

const Json& OutcomeOf(const Phase& phase, WorldFaction faction) {
  enum Strategy { First, ByFaction };
  static const Json none;
  const Json& outcomes = phase.about["resolutions"];
  const int64_t strategy = phase.about["resolution_strategy"].Int();
  if (strategy == First) return outcomes[size_t(0)];
  if (strategy != ByFaction) return none;
  for (const Json& outcome : outcomes.Items())
    if (!outcome["world_faction"].IsNull() && outcome["world_faction"].Int() == int64_t(faction)) return outcome;
  return none;
}

const Json& OutcomeOf(const Match& match, int phase, PlayType winner) {
  const auto which = PhaseThemeOf(match).outcome;
  const bool own = which == PhaseTheme::OfWinner || (which == PhaseTheme::OfTeam && match.fighters.size() > 2);
  return OutcomeOf(match.phases[size_t(phase)], own ? FactionOf(match, winner) : WorldFaction::None);
}

const Json& InvitingOutcome(const Phase& phase, const Json& outcome) {
  const Json& common = OutcomeOf(phase, WorldFaction::None);
  return common["npcs"].Items().empty() ? outcome : common;
}

}  // namespace game
