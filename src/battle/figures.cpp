// The singers of a battle: everybody's hits move his own.

#include "battle/battle_room.h"
#include "foundation/i18n.h"
#include "foundation/text_line.h"
#include "stage/stage_figures.h"

namespace game {
namespace {

constexpr float kInFront = 0.6f;             // of his full size: so large is who stands there
constexpr double kNamed = 7;                 // s until the name is gone
constexpr float kUnits = 1920 / 11.f;        // of the canvas in one of the stage, on a screen of 9:16
constexpr float kBoard = 217, kTag = 0.75f;  // heights: of the scores, in units of the canvas; of a name with a guild

const char* const kLines[] = {nullptr, TextKey("vs_line_slow"), TextKey("vs_player_away"),
                              TextKey("vs_line_left")};  // by Presence

// Above the head of a player's singer: his name and guild, of two only as long as the board hasn't been read, of a crowd only who is
// "you"; later what is wrong with his line. It shows with all that lies over the stage.
class NameTag : public View {
 public:
  void Follow(std::shared_ptr<const Match> match, const Fighter& fighter, Object screen) {
    match_ = std::move(match);
    fighter_ = &fighter;
    screen_ = screen;
    two_ = match_->fighters.size() == 2;
    me.SetActive(&fighter == &match_->fighters[match_->self]);
    const bool crowd = Crowded(*match_, fighter.side), alone = SingersOf(*match_, fighter.side) == 1;
    nameless_ = crowd || (!two_ && alone && !me.Active());  // the board names him
    if (!two_) name.SetWidth(crowd ? kNarrow : kWide);
    if (const auto& of = fighter.card.Guild; two_ && of) guild = NameAsWritten(of->GuildName);
    object.SetScale(kOnStage * (two_ ? 1 : kOfMany));
    object.SetSorting(kAboveSingers);
    Write();
  }

 private:
  void Write() {
    const bool troubled = line_ != Presence::Here;
    name = nameless_ ? "" : me.Active() ? I18N::Text("vs_you") : fighter_->name;
    if (troubled) name = I18N::Text(kLines[size_t(line_)]);
    name.SetColor(StyleColor(troubled ? "warn" : me.Active() ? "accent" : "ink"));
  }
  void Late() override {
    if (!fighter_->actor) return;
    seen_ += screen_.Alpha() >= 1 ? FrameTime() : 0;
    if (std::exchange(line_, fighter_->presence) != fighter_->presence) Write();
    const bool stays = line_ != Presence::Here || !two_;
    object.SetAlpha(screen_.Alpha() * (stays ? 1 : float(std::clamp(kNamed - seen_, 0., 1.))));
    const Vec2 top = fighter_->actor->Top();
    const Vec2 below_scores{0, ScreenSize().y - kBoard * CanvasFactor()};
    const float highest = (Camera::Main()->ToScreen().Inverse() * below_scores).y - kTag;
    object.SetPosition({top.x, std::min(top.y, highest)});
  }
  static constexpr float kOfMany = 0.8f, kWide = 280, kNarrow = 200;  // scale; widths, so that neighbours have room
  Text name = ui("name"), guild = ui("guild");
  Object me = ui("me");
  std::shared_ptr<const Match> match_;
  const Fighter* fighter_ = nullptr;
  Object screen_;
  Presence line_{};
  bool two_ = false, nameless_ = false;
  double seen_ = 0;  // s
};

// A hold moves its singer at every second check point, and those behind only once.
struct Singing : Mechanic {
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (!by.actor) return;
    by.actor->ShowRole(by.role);
    const bool in_front = by.actor->object.Scale().y >= kInFront;
    if (hit.check == 0 || (in_front && hit.check % 2 == 0))
      by.actor->Sing(hit.lane, hit.kind == Hit::Touch || IsValidScore(hit.result));
  }
};

}  // namespace

// Where somebody stands, in units of a screen of 1080x1920: outwards from its middle, and his feet from its top.
static Spot At(float x, float feet, float scale, int order) {
  return {Vec2{x, 960 - feet} * (1 / kUnits) - Actor::kAlone, scale, order};
}

Spot SpotInTeam(size_t place) {
  static const Spot kTeam[] = {At(292, 860, 0.7f, 5), At(412, 716, 0.5f, 3), At(122, 716, 0.5f, 4),
                               At(267, 582, 0.4f, 2)};
  return kTeam[std::min(place, std::size(kTeam) - 1)];
}

// Three sing on each side, or many against one. Who is in the light stands in front.
Spot SpotOf(const Match& match, const Fighter& fighter) {
  static const Spot kCrowd[] = {At(0, 866, 0.41f, 9),    At(235, 866, 0.32f, 8),  At(-235, 866, 0.32f, 8),
                                At(450, 866, 0.32f, 8),  At(-450, 866, 0.32f, 8), At(140, 770, 0.28f, 7),
                                At(-140, 770, 0.28f, 7), At(400, 770, 0.28f, 7),  At(-400, 770, 0.28f, 7)};
  static const Spot kAgainstMany = At(0, 716, 0.8f, 1);
  if (fighter.spot) return *fighter.spot;
  if (Helps(match, fighter)) return SpotInTeam(kHelper);
  if (SingersOf(match, fighter.side) == 1) return Crowded(match, Opposite(fighter.side)) ? kAgainstMany : Spot();
  std::vector<const Fighter*> singers;
  for (const Fighter& mate : match.fighters)
    if (mate.side == fighter.side && !Helps(match, mate)) singers.push_back(&mate);
  std::ranges::stable_partition(singers, [&](const Fighter* mate) { return mate == InFront(match, fighter.side); });
  const auto place = size_t(std::ranges::find(singers, &fighter) - singers.begin());
  return Crowded(match, fighter.side) ? kCrowd[std::min(place, std::size(kCrowd) - 1)] : SpotInTeam(place);
}

// Who sings now comes to the front.
class Places : public Component {
 public:
  void Arrange(std::shared_ptr<Match> match, double seconds) {
    match_ = std::move(match);
    shown_ = match_->shown;
    for (Fighter& fighter : match_->fighters) {
      const Spot spot = SpotOf(*match_, fighter);
      if (fighter.actor && !(fighter.spot && seconds > 0))
        fighter.actor->Stand(spot.by, spot.scale, spot.order, seconds);
    }
  }

 private:
  void Frame() override {
    if (match_ && match_->shown != shown_) Arrange(match_, kChange);
  }
  static constexpr double kChange = 0.2;  // s
  std::shared_ptr<Match> match_;
  size_t shown_ = 0;
};

// The computer looks like whom the song is sung with, unless it was told whom it plays.
static bool IsOfSong(const Fighter& fighter) { return fighter.id.empty() && !fighter.card.User; }
static std::shared_ptr<const BattleTeam> TeamOfSong(const Match& match, TemplatePtr figure) {
  RoleLook look{.figure = {.prefab = std::move(figure)}};
  if (match.stage.ProgressIcon) look.role.HeadIcon = match.stage.ProgressIcon->Light;
  return std::make_shared<BattleTeam>(BattleTeam{.roles = {std::move(look)}});
}

void ChangeFigure(Match& match, TemplatePtr figure) {
  for (Fighter& fighter : match.fighters) {
    if (!IsOfSong(fighter) || !fighter.actor) continue;
    fighter.team = TeamOfSong(match, figure);
    fighter.actor->Bring(fighter.team, fighter.side == PlayType::Boss);
  }
}

void PlaceFigures(BattleRoom& room) {
  for (Fighter& fighter : room.match->fighters) {
    if (IsOfSong(fighter))
      fighter.team = TeamOfSong(*room.match, StageFigures(room.match->stage, *room.match->assets).boss.front());
    Actor* actor = Object::Make("fighter").Add<Actor>();
    actor->Bring(fighter.team, fighter.side == PlayType::Boss);
    actor->SetBeat(room.match->assets->chart.Bpm);
    fighter.actor = actor;
    Open<NameTag>(Object::Make("tag"))->Follow(room.match, fighter, room.object);
  }
  Object::Make("places").Add<Places>()->Arrange(room.match, 0);
  room.field->Mark("NewSinger", [match = room.match](const Note& note) {  // of a team
    const Fighter& singer = match->fighters[note.IsCPUCell() ? match->shown : match->self];
    return note.action->actionFlag == NoteActionFlag::SwitchBF && singer.NextRole() != singer.role;
  });
}

std::unique_ptr<Mechanic> MakeSinging() { return std::make_unique<Singing>(); }

}  // namespace game
