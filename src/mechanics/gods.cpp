#include "mechanics/gods.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/blows.h"
#include "mechanics/season_bundles.h"
#include "mechanics/strike.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

// --- to be sung to sleep ---

constexpr double kNods = 2600, kNext = 400, kTip = 2500;  // ms

class Lullaby : public Mechanic {
 public:
  explicit Lullaby(BattleRoom& room) : room_(room) {}

  void Frame(double now) override {
    if (now > 0 && !std::exchange(begun_, true) && room_.match->fighters.size() == 2) tip_ = ShowTip();
  }

  // Whoever has beaten him sings on, and each note makes him more tired. Else they all get what he has for them.
  Task<> Ended(Json result) override {
    const std::shared_ptr<Match> match = room_.match;
    const auto god = std::ranges::find_if(match->fighters, IsGod);
    if (god == match->fighters.end() || !result.IsObject()) co_return;
    const int won = Won(*match, result) * (&*god == &match->Self() ? -1 : 1);
    const PlayType others = Opposite(god->side);
    if (won < 0) co_await StrikeAll(god->actor, ActorsOf(*match, others));
    if (won <= 0) co_return;
    BonusRound round{.start = result["fever_start_ts"].Int(match->clock())};
    for (size_t i = 0; i < match->fighters.size(); ++i)
      if (match->fighters[i].side == others) round.singers.push_back(i);
    const bool sings = match->Self().side == others;
    round.shown = sings ? match->self : round.singers.front();
    round.title = I18N::Text(sings ? TextKey("god_lullaby") : TextKey("god_lullaby_for_you"));
    co_await Sing(room_, round, MakeBlows(match));
    if (god->actor) RotateTo(god->actor->object, god->side == PlayType::Boss ? 6 : -6, 0.9, Ease::InOutSine);
    Text(MakeLayout("GodSleeps", room_.object).FindBelow("who")) = I18N::TextWithArgs("god_sleeps", {god->name});
    co_await Delay(kNods);
  }

 private:
  Task<> ShowTip() {  // more than two are told what it takes
    const Object tip = MakeLayout("GodTip", room_.object);
    const Scope gone([tip] { tip.Destroy(); });
    Text(tip.FindBelow("what")) =
        I18N::Text(IsGod(room_.match->Self()) ? TextKey("god_lullaby_for_you") : TextKey("god_lullaby"));
    co_await Delay(kTip);
  }
  static Task<> StrikeAll(Ref<Actor> god, std::vector<Ref<Actor>> victims) {  // one after the other
    std::vector<Task<>> strikes;
    for (const Ref<Actor>& victim : victims) {
      strikes.push_back(Strike(strikes.empty() ? god : Ref<Actor>(), {victim}, CommonStrike()));
      co_await Delay(kNext);
    }
    for (const Task<>& strike : strikes) co_await strike;
  }
  // For the player: 1, or -1 when he has lost. A draw wakes nobody.
  static int Won(const Match& match, const Json& result) {
    constexpr int kLost = 0, kWon = 2;
    const int64_t told = result["result"].Int(-1);
    if (match.fighters.size() > 2) return told == kWon ? 1 : told == kLost ? -1 : 0;
    const int lead = match.fighters[match.self].tally.Points() - match.fighters[1 - match.self].tally.Points();
    return lead > 0 ? 1 : lead < 0 ? -1 : 0;
  }
  BattleRoom& room_;
  bool begun_ = false;
  Task<> tip_;
};
const MechanicKind kLullaby{"lullaby", AgainstGod, [](BattleRoom& room) { return std::make_unique<Lullaby>(room); }};

// --- to help a team ---

constexpr int kSkill = 4, kRelease = 5;  // a message of the server, an event of a player
constexpr float kUnit = 1 / 190.f;       // of a layout, on the stage

constexpr const char* kInside[] = {"confetti", "salt", "ink", "coat"};  // strikes, as they stand in its layout
constexpr int kTurns = 10, kStands = 300, kOpen = 1250;                 // ms

size_t Draw(const Match& match, const Fighter& god, int number, size_t of) {
  return size_t(match.start.value_or(0) + HashOf(god.id) + number) % of;
}
StageEffectPtr Brought(Match& match, const Fighter& god, int number) {  // by the server; none: the game's own is drawn
  const auto& all = match.detail.Path("team_vs.god_effects").Items();
  const auto bundle = all.empty() ? std::nullopt : SeasonBundle(match, all[Draw(match, god, number, all.size())]);
  return bundle ? StageEffect::Take(*bundle, kStrike) : nullptr;
}

class GodPanel : public View {  // of the player, if he is one
 public:
  Button release = ui("release");
  void Show(const Charge& charge) {
    const bool full = charge.Full();
    bar.SetAmount(charge.value);
    light.SetActive(full);
    release.SetClickable(full);
  }

 private:
  Image bar = ui("bar");
  Object light = ui("light");
};

// Good hits fill his box. What is in it is chance, and the same at every screen.
class GodBox : public Mechanic {
 public:
  explicit GodBox(BattleRoom& room) : room_(room) {
    for (const Fighter& fighter : match_.fighters) {
      const bool shared = fighter.live || &fighter == &match_.Self();
      charges_[&fighter].step = 1 / FullCharge(room.battle.timeline.Steps(fighter.side, shared, 0));
    }
    panel_->object.SetActive(IsGod(match_.Self()));
    panel_->release.OnClick([this] { Release(); });
    panel_->Show(Charge());
  }
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (!IsGod(by) || hit.kind == Hit::Touch || !IsValidScore(hit.result)) return;
    Charge& charge = charges_[&by];
    const bool full = charge.Add();
    if (&by == &match_.Self()) panel_->Show(charge);
    else if (full && !by.live && charge.Release()) strikes_.push_back(Open(&by, ++opened_));
  }
  void Told(const GlobalMessage& message) override {
    Fighter* by = message.type == kSkill ? match_.Find(message.player) : nullptr;
    if (by && IsGod(*by)) strikes_.push_back(Open(by, message.id));
  }
  Task<> Ended(Json) override {
    panel_->object.SetActive(false);
    return {};
  }

 private:
  void Release() {
    Fighter& self = match_.Self();
    if (!charges_[&self].Release()) return;
    panel_->Show(charges_[&self]);
    const int id = ++opened_;
    if (!match_.live) strikes_.push_back(Open(&self, id));
    else match_.live->Send(ActionEvent{.id = id, .ts = int(room_.field->Now()), .cause = kRelease});
  }
  Task<> Open(const Fighter* by, int id) {
    const Object place = Object::Make("box"), box = MakeLayout("GodBox", place);
    const Scope gone([place] { place.Destroy(); });
    if (by->actor) place.SetPosition(by->actor->LabelPlace());
    place.SetScale(0.2f * kUnit);
    ScaleTo(place, 0.9f * kUnit, 0.25, Ease::OutCubic);
    const Object kinds = box.FindBelow("kinds");
    int drawn = int(Draw(match_, *by, id, std::size(kInside)));
    if (const StageEffectPtr brought = Brought(match_, *by, id)) {
      drawn = kinds.ChildCount();
      const Object picture = Object::Make("brought", kinds);
      if (brought->icon) brought->icon->Make(picture);
      else MakeLayout("DrawnStars", picture).SetScale(0.6f);  // a surprise
    }
    co_await Spin(kinds, drawn);
    const Object lid = box.FindBelow("lid");
    MoveYTo(lid, 150, 0.3, Ease::OutCubic);
    RotateTo(lid, 70, 0.3);
    const Task<> strikes = Strike(by->actor, VictimsOf(match_, Opposite(by->side)), FromBox(match_, *by, id));
    co_await Delay(kOpen);
    box.SetActive(false);
    co_await strikes;
  }
  // Slower and slower, and stops at this one.
  static Task<> Spin(Object kinds, int at) {
    for (int left = kTurns; left >= 0; --left) {
      for (int i = 0; i < kinds.ChildCount(); ++i) kinds.Child(i).SetActive(i == (at + left) % kinds.ChildCount());
      SEPlayer::Instance().PlayOneShot(left > 0 ? "SE_Click" : "SE_Tap");
      co_await Delay(left > 0 ? 40 + 12 * (kTurns - left) : kStands);
    }
  }

  BattleRoom& room_;
  Match& match_ = *room_.match;
  GodPanel* const panel_ = platform::Open<GodPanel>(room_.object.FindBelow("hud"));
  std::map<const Fighter*, Charge> charges_;
  std::vector<Task<>> strikes_;
  int opened_ = 0;
};
const MechanicKind kBox{
    "god's box",
    [](const Match& match) { return match.mode == PlayMode::TeamVS && std::ranges::any_of(match.fighters, IsGod); },
    [](BattleRoom& room) { return std::make_unique<GodBox>(room); }};

}  // namespace

StageEffectPtr FromBox(Match& match, const Fighter& god, int number) {
  const StageEffectPtr brought = Brought(match, god, number);
  return brought ? brought : CommonStrike(kInside[Draw(match, god, number, std::size(kInside))]);
}

bool IsGod(const Fighter& fighter) {
  const auto& effects =
      fighter.card.User ? fighter.card.User->EntryEffects : std::vector<std::optional<EntryEffectModel>>();
  return std::ranges::any_of(
      effects, [](const auto& effect) { return effect && effect->EFID == EntryEffectModel::GOD_ENTRY_EFID; });
}

bool AgainstGod(const Match& match) {
  return match.detail["god_slaying"].IsObject() || match.detail.Path("mode_info.vs.is_god_slaying").Bool();
}

}  // namespace game
