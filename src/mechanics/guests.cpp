// Guests of a battle, and what they make of it: they dance for a side, turn to whoever sings, grow with long combos and
// have an opinion of broken ones. Each mode and season has a mind of its own.

#include <set>

#include "battle/load.h"
#include "foundation/notifications.h"
#include "mechanics/gods.h"
#include "mechanics/npc.h"
#include "mechanics/phases.h"
#include "models/season.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kListens = 2000;    // ms: so long after his last note somebody still seems to sing
constexpr float kAboveTeams = 0.7f;  // else nobody would see them
constexpr double kTurns = 1000;      // ms between two turns
constexpr double kStays = 15'000;    // ms that a guest sings for the winner of a phase
constexpr int kTourSeason = 16,
              kQuietSeasons[] = {14, 18, 19};  // by id; in the quiet ones guests only come with phases

struct Mind {
  enum Grows { Never, BySide, ByAnybody, ByOwn } grows = Never;  // with the sum of a side's combos, with the best one
  std::array<int, 3> marks{};                                    // from where on it has the next level
  bool each = false;                                             // one for each side, else one for all
  bool leans = false;                                            // goes to whoever is far ahead
  int joins = 0;  // the combo from which on it sings along; 0: always, with whom it follows
  int glad = 0;   // the combo that makes it happy; 0: none
  int sad = 100;  // the shortest combo whose end it minds
};
constexpr Mind kTeams{Mind::BySide, {600, 800, 1000}, true}, kBossFight{Mind::BySide, {600, 800, 1000}},
    kWorldBoss{Mind::BySide, {3000, 4800, 6000}}, kTour{Mind::ByOwn, {300, 400, 500}, true},
    kTwo{Mind::ByAnybody, {300, 400, 500}, false, true, 100, 100}, kPhaseGuest{.glad = 101, .sad = 20},
    kCompanion{.each = true};

bool ComesWithPhases(const Match& match) {
  return !match.phases.empty() && PhaseThemeOf(match).effect == PhaseEffect::Song;
}
const Mind* MindOf(const Match& match) {  // none: nobody comes
  if (ComesWithPhases(match) || match.detail["npcs"].Items().empty()) return nullptr;
  if (match.mode == PlayMode::TeamVS) return std::ranges::any_of(match.fighters, IsGod) ? nullptr : &kTeams;
  if (match.mode == PlayMode::BossFight) return &kBossFight;
  if (match.mode == PlayMode::WorldBoss) return &kWorldBoss;
  const int season = match.season ? match.season->SeasonID : 0;
  if (season == kTourSeason) return &kTour;
  return std::ranges::count(kQuietSeasons, season) ? nullptr : &kTwo;
}

// The side that rules the season has the grander one.
int FirstLevel(const Match& match, PlayType side) {
  const int rank = match.season ? int(match.season->Told["world_faction_rank"]["current_rank"].Int()) : 0;
  if (std::abs(rank) > 2) return 0;
  const bool rules = (rank > 0) == (side == PlayType::Bf);
  return std::max(std::abs(rank) - (rules ? 0 : 1), 0);
}

class Guests : public Mechanic {
 public:
  Guests(BattleRoom& room, const Mind& mind) : room_(room), match_(*room.match), mind_(mind) {
    const Json& told = match_.detail["npc_behavior"];
    if (mind_.grows != Mind::Never) mind_.sad = int(told["sarcasm_combo"].Int(mind_.sad));
    if (mind_.joins > 0) mind_.joins = mind_.glad = int(told["sing_combo"].Int(mind_.joins));
    lead_ = int(told["follow_combo"].Int(100));
    for (const Json& mark : told["upgrade_combos"].Items()) marks_.push_back(int(mark.Int()));
    if (marks_.empty()) marks_.assign(mind_.marks.begin(), mind_.marks.end());
    NotificationCenter::ShowEmojiMulti.Subscribe(this, [this](auto&, auto& by) {
      if (const Fighter* fighter = match_.Find(by)) Feel(fighter->side, Npc::Happy, std::nullopt);
    });
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor)
        fighter.actor->acted.Subscribe(this, [this, &fighter] { Feel(fighter.side, Npc::Happy, std::nullopt); });
  }
  void Invite() {  // those of the match; the first one is that of the left side
    const Json& all = match_.detail["npcs"];
    const auto come = [&](PlayType side, const Json& who) {
      const auto look = NpcLook::Take(match_, who);
      if (!look) return;
      if (side != Opposite(match_.Self().side)) id_ = look->id;
      Guest& guest = Welcome(side);
      guest.first = mind_.grows == Mind::BySide && mind_.each ? FirstLevel(match_, side) : 0;
      guest.npc->Bring(look, guest.first, PlaceBy(side));
    };
    if (mind_.each) come(PlayType::Boss, all[size_t(0)]), come(PlayType::Bf, all[size_t(1)]);
    else come(mind_.leans ? PlayType::None : match_.Self().side, all[size_t(0)]);
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (hit.kind != Hit::Judged) return;
    heard_[by.side == PlayType::Boss] = now_;
    for (const Guest& guest : guests_)
      if (Dances(guest, by)) guest.npc->Sing(hit.lane, IsValidScore(hit.result));
    const int before = std::exchange(combos_[&by], hit.combo);
    if (hit.combo == before) return;
    if (hit.combo < before && before >= mind_.sad) Feel(by.side, Npc::Sad, Npc::Sarcastic);
    if (hit.combo < before) praised_.erase(&by);
    if (mind_.glad > 0 && hit.combo >= mind_.glad && praised_.insert(&by).second)
      Feel(by.side, Npc::Happy, std::nullopt);
    for (Guest& guest : guests_) Impress(guest);
  }
  void Frame(double now) override {
    now_ = now;
    if (now < turned_ + kTurns) return;
    turned_ = now;
    for (const Guest& guest : guests_) {
      const PlayType towards = guest.follows == PlayType::None ? WhoSings() : Opposite(guest.follows);
      guest.npc->faces_left.Want(StandsLeft(towards));
      guest.npc->place.Want(PlaceBy(guest.follows));  // they may have changed places
    }
  }
  void Told(const GlobalMessage& message) override {
    if (message.type != kLevels || message.npc_levels.empty()) return;
    const auto& levels = message.npc_levels;  // of the left side, of the right one
    const int left = levels.front(), right = levels.size() > 1 ? levels[1] : 0;
    for (Guest& guest : guests_)
      if (mind_.leans) Raise(guest, std::max(left, right));
      else Raise(guest, mind_.each && guest.follows == PlayType::Boss ? left : right);
  }
  void Report(Json& play) override {
    if (mind_.grows != Mind::Never && guests_.empty()) return;  // who was invited couldn't be had
    Json about = play["battle"];
    about.Set("max_combo", mind_.grows == Mind::BySide ? best_ : match_.Self().tally.max_combo);
    about.Set("npc_level", level_ + 1);
    if (!id_.empty()) about.Set("npc_id", id_);
    play.Set("battle", about);
  }

 protected:
  struct Guest {
    Ref<Npc> npc;
    PlayType follows = PlayType::None;  // None: nobody yet
    int level = 0, first = 0;           // that it has reached, and that it came with
  };
  bool StandsLeft(PlayType side) const {
    const auto singers = ActorsOf(match_, side);
    return singers.empty() ? side == PlayType::Boss : singers.front()->Feet().x < 0;
  }
  Vec2 PlaceBy(PlayType side) const {
    const Vec2 above{0, match_.fighters.size() > 2 ? kAboveTeams : 0};
    const bool boss = match_.fighters.size() > 2 && ActorsOf(match_, side).size() == 1;  // his name is up there
    if (side == PlayType::None || boss) return Npc::kMiddle + above;
    return (StandsLeft(side) ? Npc::kLeft : Npc::kRight) + above;
  }
  Guest& Welcome(PlayType side) {
    Npc* npc = Object::Make("guest").Add<Npc>();
    npc->SetBeat(match_.assets->chart.Bpm);
    npc->Fly(match_.loaded.Of<Aloft>() != nullptr);
    npc->muted = &room_.battle.muted;
    return guests_.emplace_back(Guest{npc, side});
  }
  void Follow(Guest& guest, PlayType side) {
    if (std::exchange(guest.follows, side) != side) guest.npc->place.Want(PlaceBy(side));
  }

  void Raise(Guest& guest, int level) {
    constexpr int kMost = 1000;  // others may say anything
    level = std::min(level, kMost);
    if (level <= guest.level) return;
    guest.level = level;
    if (!mind_.each || guest.follows == match_.Self().side) level_ = level;
    guest.npc->level.Want(std::max(level, guest.first));
    guest.npc->Say(Npc::Happy);
  }

  BattleRoom& room_;
  Match& match_;
  std::vector<Guest> guests_;
  std::set<const Fighter*> praised_;  // for the combo that still lasts

 private:
  static constexpr int kLevels = 2;  // GlobalMessage::type

  bool Dances(const Guest& guest, const Fighter& by) const {
    const bool faces = mind_.leans && guest.npc->faces_left.Shown() == StandsLeft(by.side);
    return (guest.follows == PlayType::None ? faces : guest.follows == by.side) && by.tally.combo >= mind_.joins;
  }
  // Who has just sung, or who will.
  PlayType WhoSings() const {
    const bool left = now_ - heard_[1] <= kListens, right = now_ - heard_[0] <= kListens;
    if (left != right) return left ? PlayType::Boss : PlayType::Bf;
    const PlayType own = match_.Self().side;
    int rival_notes = 0;  // more than the player's
    for (const Note& note : room_.battle.timeline.notes)
      if (double(note.ts) >= now_ && double(note.ts) <= now_ + kListens) rival_notes += note.IsCPUCell() ? 1 : -1;
    return rival_notes > 0 ? Opposite(own) : own;
  }

  int CombosOf(PlayType side) const {
    int sum = 0;
    for (const Fighter& fighter : match_.fighters)
      if (fighter.side == side) sum += fighter.tally.combo;
    return sum;
  }
  int BestOf(PlayType side) const {  // None: of all
    int best = 0;
    for (const Fighter& fighter : match_.fighters)
      if (side == PlayType::None || fighter.side == side) best = std::max(best, fighter.tally.max_combo);
    return best;
  }
  void Impress(Guest& guest) {
    const int sum = CombosOf(guest.follows);
    if (guest.follows == match_.Self().side) best_ = std::max(best_, sum);
    const int heard =
        mind_.grows == Mind::BySide ? sum : BestOf(mind_.grows == Mind::ByOwn ? guest.follows : PlayType::None);
    const bool told = match_.live && match_.detail["is_centralized"].Bool();  // the server says it
    const auto next = size_t(guest.level);
    if (mind_.grows != Mind::Never && !told && next < marks_.size() && heard >= marks_[next])
      Raise(guest, guest.level + 1);
    if (!mind_.leans) return;
    const int ahead = CombosOf(PlayType::Bf) - CombosOf(PlayType::Boss);
    const PlayType leader = ahead > 0 ? PlayType::Bf : PlayType::Boss, before = guest.follows;
    Follow(guest, std::abs(ahead) >= lead_ ? leader : PlayType::None);
    if (guest.follows != before && guest.follows != PlayType::None) guest.npc->Say(Npc::Happy);
  }
  // About something that happened to a side. Guests of the other one feel otherwise, if at all.
  void Feel(PlayType side, Npc::Mood own, std::optional<Npc::Mood> others) {
    for (const Guest& guest : guests_)
      if (guest.follows == side || guest.follows == PlayType::None) guest.npc->Say(own);
      else if (others) guest.npc->Say(*others);
  }

  Mind mind_;
  std::vector<int> marks_;
  int lead_ = 100;
  std::map<const Fighter*, int> combos_;                             // as they were
  double now_ = 0, turned_ = 0, heard_[2] = {-kListens, -kListens};  // of the right side, of the left one
  int level_ = 0, best_ = 0;
  std::string id_;
};

// Comes when a phase begins, and sings for who has won it.
class PhaseGuest : public Guests {
 public:
  explicit PhaseGuest(BattleRoom& room) : Guests(room, kPhaseGuest) {}

  void Judged(Fighter& by, const Hit& hit, const Note* note) override {  // it minds those whose notes are seen
    if (InFront(match_, by.side) == &by) Guests::Judged(by, hit, note);
  }
  void PhaseBegan(int phase) override {
    SendAway();
    praised_.clear();
    const Phase& about = match_.phases[size_t(phase)];
    const auto look = NpcLook::Take(match_, about.about["npcs"][size_t(0)]);
    if (!look) return;
    const int level = int(OutcomeOf(about, WorldFaction::None)["npc_level"].Int(1)) - 1;
    visit_ = Welcome(PlayType::None).npc->Enter(look, level, PlaceBy(PlayType::None));
  }
  void PhaseWon(int, PlayType side) override {
    if (!guests_.empty()) visit_ = SingFor(side);
  }
  void Returned() override { SendAway(); }
  void Report(Json& play) override {
    if (match_.fighters.size() == 2) Guests::Report(play);  // of teams nobody counts combos
  }

 private:
  void SendAway() {
    visit_.Cancel();
    for (const Guest& guest : guests_) guest.npc->object.Destroy();
    guests_.clear();
  }
  Task<> SingFor(PlayType winner) {
    const Ref<Npc> npc = guests_.front().npc;
    if (winner != PlayType::None) {
      Follow(guests_.front(), winner);
      co_await npc->Attack(VictimsOf(match_, Opposite(winner)));
      co_await npc->Play("song");
      co_await Delay(kStays);
    }
    co_await npc->Leave(winner == PlayType::None ? "even" : "exit");
  }
  Task<> visit_;
};

// One for each side. They come when their side has won a phase, and have grown when it wins another.
class Companions : public Guests {
 public:
  static constexpr int kGrows = 2;  // "action_type" of an outcome
  explicit Companions(BattleRoom& room) : Guests(room, kCompanion) {}

  void PhaseWon(int phase, PlayType side) override {
    const Json& outcome = OutcomeOf(match_, phase, side);
    if (side == PlayType::None || outcome["action_type"].Int() != kGrows) return;
    const auto there = std::ranges::find(guests_, side, &Guest::follows);
    if (there != guests_.end()) return Raise(*there, there->level + 1);
    const Json& guests = InvitingOutcome(match_.phases[size_t(phase)], outcome)["npcs"];
    if (const auto look = NpcLook::Take(match_, guests[size_t(side == PlayType::Bf)]))
      visits_.push_back(Welcome(side).npc->Enter(look, 0, PlaceBy(side)));
  }
  void Report(Json&) override {}  // they don't mind combos

 private:
  std::vector<Task<>> visits_;
};

// In one season somebody must come to whoever sings in a team.
Task<> MissGuest(std::shared_ptr<Match> match) {
  constexpr int kSeason = 13;
  constexpr std::pair<const char*, const char*> kPlaces[] = {
      {"teamvs", "TeamVS"}, {"bossfight", "VSBossFight"}, {"godslaying", "GuildGodSlaying"}};
  if (!match->season || match->season->SeasonID != kSeason || !match->detail["npcs"].Items().empty()) return {};
  for (const auto& [mode, place] : kPlaces)
    if (match->label == mode)
      Tracker::Send("npc_loading", "error_no_npc_model", {{"location", place}, {"game_npc_info_null", true}});
  return {};
}
const MatchLoad kMissGuest(MissGuest);

const MechanicKind kGuests{"guests", [](const Match& match) { return MindOf(match) != nullptr; },
                           [](BattleRoom& room) {
                             auto guests = std::make_unique<Guests>(room, *MindOf(*room.match));
                             guests->Invite();
                             return guests;
                           }};
const MechanicKind kCompanions{"companions",
                               [](const Match& match) {
                                 const bool outcomes = PhaseThemeOf(match).effect == PhaseEffect::Outcome;
                                 return outcomes && match.fighters.size() == 2 && !match.phases.empty();
                               },
                               [](BattleRoom& room) { return std::make_unique<Companions>(room); }};
const MechanicKind kPhaseGuests{"phase guest", ComesWithPhases,
                                [](BattleRoom& room) { return std::make_unique<PhaseGuest>(room); }};

}  // namespace
}  // namespace game
