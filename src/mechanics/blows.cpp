#include "mechanics/blows.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/knocks.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kBetween = 2000;                       // ms, of two rounds
constexpr double kAtOnce = 0.05;                     // s: blows of many singers look like one
constexpr double kDark = 2000, kFeast = 3000;        // ms
constexpr float kShake = 8 / 175.f, kLarge = 1.25f;  // units of the stage; who strikes alone

Vec2 View() { return Camera::Main() ? Camera::Main()->object.Position() : Vec2(); }
void Shake(Vec2 at) {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  KillTweens(camera->object);
  MoveTo(camera->object, at + Vec2{kShake, 0}, 0.03).Next(MoveTo(camera->object, at, 0.09));
}

// Each hit is a blow: of a player for the boss, of the boss for all.
struct Blow : Mechanic {
  explicit Blow(std::shared_ptr<Match> match) : match(std::move(match)) {}
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (hit.kind == Hit::Touch || hit.check > 0 || !IsValidScore(hit.result)) return;
    if (!by.id.empty() && RunningTime() < last + kAtOnce) return;
    last = RunningTime();
    for (const Ref<Actor>& struck : ActorsOf(*match, Opposite(by.side))) Knock(struck);
    if (!by.id.empty()) return;
    Shake(view);
    flash.Destroy();  // two of them are no more than one
    flash = MakeLayout("RedFlash", FindAny<BattleRoom>()->object);
    flash.SetTakesTouches(false);
  }
  const Vec2 view = View();  // before the first one: the next may come while it still shakes
  Object flash;
  const std::shared_ptr<Match> match;
  double last = 0;
};

class Blows : public Mechanic {
 public:
  explicit Blows(BattleRoom& room) : room_(room) {}
  Task<> Ended(Json result) override {
    const std::shared_ptr<Match> match = room_.match;
    const auto charts = match->loaded.Of<BonusCharts>();
    if (!charts) co_return;
    const auto rounds = BlowRounds(*match, *charts, result);
    for (const BonusRound& round : rounds) {
      const Ref<Actor> alone = round.singers.size() == 1 ? match->fighters[round.shown].actor : Ref<Actor>();
      if (alone) alone->Grow(kLarge);
      co_await Sing(room_, round, std::make_unique<Blow>(match));
      if (alone) alone->Grow(1);
    }
    const FightEnd end = HowItEnded(match->detail["world_boss"]["win_conditions"], result["condition_meet"]);
    if (rounds.empty() || end == FightEnd::Undecided) co_return;
    const PlayType own = match->Self().side;
    const bool classes = match->plan.classes > 0;  // then who is beaten bursts
    for (const Ref<Actor>& beaten : ActorsOf(*match, end == FightEnd::Lost ? own : Opposite(own)))
      Dismiss(beaten, classes);
    if (end == FightEnd::Survived) {
      SEPlayer::Instance().PlayOneShot("SE_Survive");
      MakeLayout("Feast", room_.object);
    }
    co_await Delay(end == FightEnd::Survived ? kFeast : kDark);
  }

 private:
  BattleRoom& room_;
};
const MechanicKind kBlows{"blows", [](const Match& match) { return match.mode == PlayMode::WorldBoss; },
                          [](BattleRoom& room) { return std::make_unique<Blows>(room); }};

}  // namespace

std::unique_ptr<Mechanic> MakeBlows(std::shared_ptr<Match> match) { return std::make_unique<Blow>(std::move(match)); }

// Of each kind the latest one counts: all together, one alone, and only without them the boss.
std::vector<BonusRound> BlowRounds(const Match& match, const BonusCharts& charts, const Json& result) {
  std::optional<BonusRound> all, one, boss;
  for (const Json& earned : result["fever_hits"].Items()) {
    BonusRound round{.chart = earned["fever_id"].String()};
    if (!charts.rounds.contains(round.chart)) continue;
    for (const Json& id : earned["player_ids"].Items()) {
      const auto singer = std::ranges::find(match.fighters, id.String(), &Fighter::id);
      if (singer != match.fighters.end()) round.singers.push_back(size_t(singer - match.fighters.begin()));
    }
    (round.singers.empty() ? boss : round.singers.size() == 1 ? one : all) = round;
  }
  std::vector<BonusRound> rounds;
  int64_t start = result["fever_start_ts"].Int(match.clock());
  for (std::optional<BonusRound>& round : {std::ref(all), std::ref(one)}) {
    if (!round) continue;
    const bool joins = std::ranges::find(round->singers, match.self) != round->singers.end();
    round->shown = joins ? match.self : round->singers.front();
    round->title =
        joins ? I18N::Text("blow_round") : I18N::TextWithArgs("blow_round_of", {match.fighters[round->shown].name});
    round->start = start;
    start += charts.rounds.at(round->chart).TotalTime + kBetween;
    rounds.push_back(*round);
  }
  const auto computer = std::ranges::find(match.fighters, "", &Fighter::id);
  if (!rounds.empty() || !boss || computer == match.fighters.end()) return rounds;
  boss->shown = size_t(computer - match.fighters.begin());
  boss->title = I18N::Text("blow_round_of_boss");
  boss->start = start;
  return {*boss};
}

// The last condition of these four says which kind of fight it was.
FightEnd HowItEnded(const Json& conditions, const Json& met) {
  enum Condition { BestScore = 1, ThreeScores, Survive, Slain };
  std::map<int64_t, bool> reached;
  int64_t last = 0;
  if (conditions.Items().size() != met.Items().size()) return FightEnd::Undecided;
  for (size_t i = 0; i < conditions.Items().size(); ++i) {
    const int64_t type = conditions[i]["type"].Int();
    if (type < BestScore || type > Slain) continue;
    last = type;
    reached[type] = met[i].Int() == 1;
  }
  if (last == 0) return FightEnd::Lost;
  if (last < Survive) return reached[BestScore] || reached[ThreeScores] ? FightEnd::Won : FightEnd::Lost;
  if (reached[Survive]) return FightEnd::Survived;
  return reached[Slain] ? FightEnd::Won : FightEnd::Lost;
}

}  // namespace game
