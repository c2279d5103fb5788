// Several against a boss: cards for the three best, and everybody's head on the bar behind the front, as far as he trails.

#include <algorithm>
#include <ranges>

#include "battle/battle_room.h"
#include "battle/goal.h"
#include "foundation/i18n.h"
#include "modes/bossfight/boss_fight.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr double kChange = 0.3, kGoalShows = 6;  // s
constexpr float kCardsTop = 194, kCard = 336;    // below the top of the board; with the space beside it
constexpr float kSizes[] = {1, 0.9f, 0.8f};      // by place
constexpr float kHead = 52, kSmallHead = 40;     // widths on the bar; the second one where there are many
constexpr int kFew = 3;

class ScoreCard : public View {
 public:
  void Begin(const Fighter& of, bool own) {
    fighter = &of;
    name = own ? I18N::Text("vs_you") : of.name;
    name.SetColor(StyleColor(own ? "accent" : "ink"));
  }
  void Show(size_t at, double seconds) {
    if (std::exchange(now, int(at)) == int(at)) return;
    place = std::to_string(at + 1);
    place.SetColor(StyleColor(at == 0 ? "on_accent" : "ink"));
    badge.SetColor(StyleColor(at == 0 ? "accent" : "pressed"));
    object.SetActive(at < std::size(kSizes));
    if (!object.Active()) return;
    MoveTo(object, {(float(at) - 1) * kCard, object.Position().y}, seconds);
    ScaleTo(object, kSizes[at], seconds);
  }
  void Refresh() {
    if (std::exchange(points, fighter->tally.Points()) != points) score = std::to_string(points);
  }

 private:
  Text place = ui("place"), name = ui("name"), score = ui("score");
  Image badge = ui("badge");
  const Fighter* fighter = nullptr;
  int now = -1, points = 0;
};

class ScoreHead : public View {
 public:
  void Begin(const Fighter& of, bool own, float size) {
    size_ = size;
    object.SetScale(size);
    ShowHead(head, of);
    light.SetColor(StyleColor(own ? "accent" : "ink"));
  }
  void Bounce() {
    KillTweens(object);
    object.SetScale(1.25f * size_);
    ScaleTo(object, size_, 0.2);
  }

 private:
  Image head = ui("head"), light = ui("light");
  float size_ = 1;
};

class ScoreBoard : public Mechanic {
 public:
  explicit ScoreBoard(BattleRoom& room) : match_(*room.match) {
    const Object board = room.object.FindBelow("board");
    for (const char* covered : {"leftWord", "rightWord", "rightStrips", "gap"})
      board.FindBelow(covered).SetActive(false);
    front_ = board.FindBelow("front");
    for (const Fighter& fighter : match_.fighters) {
      const bool boss = fighter.side == PlayType::Boss;
      if (boss && fighter.id.empty()) continue;  // the computer
      const bool own = &fighter == &match_.Self();
      Singer& singer = singers_.emplace_back(&fighter);
      singer.helps = Helps(match_, fighter);
      singer.card = Open<ScoreCard>(board);
      singer.card->object.SetPosition({0, board.Size().y / 2 - kCardsTop});
      singer.card->Begin(fighter, own);
      if (boss) continue;
      singer.head = Open<ScoreHead>(front_);
      singer.head->Begin(fighter, own, head_ / kHead);
    }
    const auto goals = GoalOf(match_).conditions;
    const bool together = SingTogether(match_, goals.empty() ? WinCondition() : goals.front());
    if (!match_.sides.contains(PlayType::Bf))
      Text(board.FindBelow("rightName")) = I18N::Text(together ? "boss_fight_together" : "boss_fight_best");
    Arrange(0);
    ShowGoal(room.object.FindBelow("hud"));
  }

  void Frame(double) override { Arrange(kChange); }
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    const auto singer = std::ranges::find(singers_, &by, &Singer::fighter);
    if (singer != singers_.end() && singer->head && IsValidScore(hit.result)) singer->head->Bounce();
  }

 private:
  struct Singer {
    const Fighter* fighter = nullptr;
    ScoreCard* card = nullptr;
    ScoreHead* head = nullptr;  // the boss has none: the bar's other part is his
    bool helps = false;         // a god has no place
    auto Standing() const { return std::tuple(helps, -fighter->tally.Points(), std::string_view(fighter->name)); }
  };

  void Arrange(double seconds) {
    if (!std::ranges::is_sorted(singers_, {}, &Singer::Standing) || seconds == 0) {
      std::ranges::sort(singers_, {}, &Singer::Standing);
      for (const Singer& singer : singers_)
        if (singer.head) singer.head->object.SetIndex(0);  // the best one before the others
    }
    const float room = front_.Parent().Size().x * (1 - front_.AnchorMin().x);
    const auto heads = size_t(SingersOf(match_, PlayType::Bf));
    size_t place = 0, behind_front = 0;
    int best = 0;
    for (const auto& [fighter, card, head, helps] : singers_) {
      card->Show(place++, seconds);
      card->Refresh();
      if (!head) continue;
      const int points = fighter->tally.Points();
      if (behind_front == 0) best = points;
      head->object.SetPosition({BehindFront(behind_front++, heads, std::min(points, best), best, room, head_), 0});
    }
  }

  // What it takes to win, until the song is on its way.
  void ShowGoal(Object hud) const {
    std::string goals;
    for (const WinCondition& condition : GoalOf(match_).conditions)
      goals += (goals.empty() ? "" : "\n") + condition.Text();
    const Object plate = MakeLayout("BattleGoal", hud);
    plate.SetActive(!goals.empty());
    plate.SetHeight(plate.Size().y * float(1 + std::ranges::count(goals, '\n')));
    Text(plate.FindBelow("what")) = goals;
    FadeTo(plate, 0, 0.5).After(kGoalShows + double(match_.plan.Music()) / 1000);
  }

  Match& match_;
  const float head_ = SingersOf(match_, PlayType::Bf) > kFew ? kSmallHead : kHead;
  Object front_;
  std::vector<Singer> singers_;  // the best one first
};
const MechanicKind kScoreBoard{
    "boss fight's scores",
    [](const Match& match) { return match.mode == PlayMode::BossFight || match.mode == PlayMode::WorldBoss; },
    [](BattleRoom& room) { return std::make_unique<ScoreBoard>(room); }};

}  // namespace

float BehindFront(size_t place, size_t singers, int points, int best, float room, float head) {
  const float trails = best > 0 ? 1 - float(points) / float(best) : 0, each = std::min(head, room / float(singers));
  const float last = room - head / 2 - each * float(singers - 1 - place);  // there is room for those behind him
  return std::min(last, each * (float(place) + 0.6f) + room * trails);
}

}  // namespace game
