// In every second week each singer brings an instrument against the world boss. Bells keep off the notes that would take
// breath, good hits fill flutes and drums: a full flute gives breath back, a full drum turns the next notes into strokes. How
// much breath that gives or takes the server says.

#include <algorithm>

#include "battle/report.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/burst.h"
#include "mechanics/knocks.h"
#include "modes/worldboss/fight.h"
#include "net/app_config_manager.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kFluteHits = 100, kDrumHits = 50;
constexpr ConfigKey<int> kFlute{"healer_fixed_value", kFluteHits}, kDrum{"attacker_fixed_value", kDrumHits};
constexpr int kBreathTold = 1;  // a message of the server
constexpr float kUnit = 1 / 190.f;
constexpr double kRise = 0.8;     // s
constexpr float kHighest = 2.4f;  // below the scores
constexpr float kOut = 0.5f;      // how much is left to see of who has no breath

struct Deed {
  int type, cause;  // as the server counts them
  const char* sound;
};
constexpr Deed kBurnt{2, 0, "SE_HitFire"}, kUnguarded{2, 1, "SE_ShieldBroken"}, kMended{1, 2, "SE_Healing"},
    kStruck{4, 3, nullptr}, kGuarded{0, 4, "SE_HitShield"};

const Install kMarks([] {
  CurrentNoteModes().WorldBossRpg = [] {
    return AppState::App == AppLocation::VSWorldBoss && Match::Current && Match::Current->plan.classes > 0;
  };
});

void ShowOne(Object of, Instrument own) {
  for (const auto& [name, which] : {std::pair("bell", Instrument::Bell), std::pair("flute", Instrument::Flute),
                                    std::pair("drum", Instrument::Drum)})
    of.FindBelow(name).SetActive(which == own);
}

// Before the song: what the player has brought, and what it is good for.
class InstrumentCard : public View {
 public:
  void Show(Instrument own) {
    ShowOne(ui("instruments"), own);
    const std::string number = std::to_string(int(own));
    const std::string key = "instrument_" + number, use_key = "instrument_use_" + number;
    name = I18N::Text(key);
    use = I18N::Text(use_key);
    panel.SetScale(0);
    ScaleTo(panel, 1, 0.25, Ease::OutCubic);
  }

 private:
  Object panel = ui("panel");
  Text name = ui("name"), use = ui("use");
};

// Beside the lanes.
class InstrumentPanel : public View {
 public:
  Button play = ui("play");

  void Begin(Instrument own) {
    ShowOne(ui("instruments"), own);
    play.SetActive(own != Instrument::None);
    track.SetActive(own != Instrument::Bell);
    taps_ = own == Instrument::Flute;
  }
  void Show(float charge, bool waits) {
    bar.SetAmount(charge);
    play.SetClickable(waits || !taps_);
    if (std::exchange(waits_, waits) == waits) return;
    light.SetActive(waits);
    KillTweens(play);
    play.SetScale(1);
    if (waits) ScaleTo(play, 1.2f, 0.52, Ease::Linear).Next(ScaleTo(play, 1, 0.52, Ease::Linear)).Repeat();
  }
  void Hurt() {
    KillTweens(hurt);
    hurt.SetActive(true);
    hurt.SetAlpha(1);
    FadeTo(hurt, 0, 0.5);
  }

 private:
  Object light = ui("light"), track = ui("track"), hurt = ui("hurt");
  Image bar = ui("bar");
  bool taps_ = false, waits_ = false;
};

// In place of the board's numbers, which are only shares.
class BreathScores : public View {
 public:
  void Show(const Breath& breath) const {
    boss = std::to_string(breath.boss) + "/" + std::to_string(breath.most_boss);
    singers = std::to_string(breath.singers) + "/" + std::to_string(breath.most_singers);
  }

 private:
  Text boss = ui("boss"), singers = ui("singers");
};

// Above who has lost breath, or got some.
class BreathMark : public View {
 public:
  void Rise(int gained, Vec2 from) {
    object.SetScale(kUnit);
    object.SetPosition(from);
    count = (gained > 0 ? "+" : "") + std::to_string(gained);
    count.SetColor(StyleColor(gained > 0 ? "good" : "warn"));
    MoveTo(object, from + Vec2{0, 0.6f}, kRise, Ease::OutCubic);
    FadeTo(object, 0, kRise / 2).After(kRise / 2).OnEnd([object = object] { object.Destroy(); });
  }

 private:
  Text count = ui("count");
};

class Instruments : public Mechanic {
 public:
  explicit Instruments(BattleRoom& room) : room_(room) {
    const auto step = [](int hits, int usual) { return 1 / float(hits < 1 ? usual : hits); };
    charge_.step = own_ == Instrument::Flute ? step(kFlute(), kFluteHits) : step(kDrum(), kDrumHits);
    for (const char* covered : {"leftScore", "rightScore"})
      scores_->object.Parent().FindBelow(covered).SetActive(false);
    scores_->Show(*breath_);
    panel_->Begin(own_);
    panel_->play.OnClick([this] {
      if (own_ == Instrument::Flute && charge_.Release()) Do(kMended);
      Refresh();
    });
    Refresh();
  }

  void Judged(Fighter& by, const Hit& hit, const Note* note) override {
    if (&by != &match_.Self() || !note || hit.kind == Hit::Touch || hit.check > 0) return;
    const bool good = IsValidScore(hit.result);
    if (note->action->IsShieldNode() && own_ == Instrument::Bell) Do(good ? kGuarded : kUnguarded);
    if (!good) return;
    if (note->effectType == EffectNodeType::DPS) return Do(kStruck);
    if (own_ != Instrument::Flute && own_ != Instrument::Drum) return;
    if (charge_.Add()) SEPlayer::Instance().PlayOneShot("SE_Energy_Out");
    Refresh();
  }
  void JudgedFree(const Note& note, InnerHitResult result) override {
    if (!IsValidScore(result)) return;
    if (note.action->IsFireNode()) Do(kBurnt);
    else if (note.effectType == EffectNodeType::DPS) Do(kStruck);
  }
  void Frame(double now) override {
    if (own_ != Instrument::Drum || !charge_.Full()) return;
    if (!TurnIntoStrokes(room_.battle.timeline, now, match_.assets->chart.BeatMs(), match_.Self().id)) return;
    charge_.Release();
    Refresh();
  }

  void Told(const GlobalMessage& told) override {
    if (told.type != kBreathTold || told.id < latest_) return;  // an older one knows less
    latest_ = told.id;
    const Breath before = *breath_;
    breath_->boss = std::max(told.boss_hp, 0);
    breath_->singers = std::clamp(told.bf_hp, 0, breath_->most_singers);
    scores_->Show(*breath_);
    const Fighter* by = match_.Find(told.player);
    const Ref<Actor> singer = by ? by->actor : Ref<Actor>();
    const Played what{told.cause};
    Show(singer, what);
    if (what == Played::Burnt || what == Played::Unguarded) Knock(singer);
    for (const Ref<Actor>& boss : ActorsOf(match_, PlayType::Boss)) {
      if (what == Played::Struck) Knock(boss);
      Mark(boss, breath_->boss - before.boss);
    }
    Mark(singer, breath_->singers - before.singers);
    for (const PlayType side : {PlayType::Boss, PlayType::Bf}) {
      const bool breathes = breath_->Percent(side) > 0;
      if (breathes == (before.Percent(side) > 0)) continue;
      for (const Ref<Actor>& actor : ActorsOf(match_, side)) FadeTo(actor->object, breathes ? 1 : kOut, 0.2);
    }
  }

  void Report(Json& play) override {
    SetEvents(play, done_, int(own_));
    play.Set("health_info", Json::Object{{"boss_hp", breath_->boss}, {"bf_hp", breath_->singers}});
    const Json room = Json(play["battle"]["room"]).Set("player_class", int(own_));
    play.Set("battle", Json(play["battle"]).Set("room", room));
  }
  Task<> Ended(Json) override {
    panel_->object.SetActive(false);
    return {};
  }

 private:
  Task<> Introduce() {
    co_await Until([this] { return match_.start && match_.clock() >= *match_.start + match_.plan.entry; });
    if (own_ == Instrument::None) co_return;
    auto* card = Open<InstrumentCard>(room_.object.FindBelow("hud"));
    const Scope gone([card = card->object] { card.Destroy(); });
    card->Show(own_);
    co_await Until([this] { return match_.clock() >= *match_.start + match_.plan.Countdown(); });
  }

  void Refresh() const { panel_->Show(charge_.value, own_ == Instrument::Flute && charge_.Full()); }

  void Do(const Deed& deed) {
    if (deed.sound) SEPlayer::Instance().PlayOneShot(deed.sound);
    if (deed.type == kBurnt.type) panel_->Hurt();
    done_.push_back(
        {.id = int(done_.size()) + 1, .ts = int(room_.field->Now()), .type = deed.type, .cause = deed.cause});
    if (match_.live) match_.live->Send(done_.back());
  }
  static void Mark(const Ref<Actor>& whose, int gained) {
    if (!whose || gained == 0) return;
    const Vec2 head = whose->LabelPlace();
    Open<BreathMark>(Object::Make("breath"))->Rise(gained, {head.x, std::min(head.y, kHighest)});
  }

  BattleRoom& room_;
  Match& match_ = *room_.match;
  const std::shared_ptr<Breath> breath_ = match_.loaded.Of<Breath>();
  const Instrument own_ = breath_->own;
  BreathScores* const scores_ = Open<BreathScores>(room_.object.FindBelow("board"));
  InstrumentPanel* const panel_ = Open<InstrumentPanel>(room_.object.FindBelow("hud"));
  Charge charge_;
  std::vector<ActionEvent> done_;
  int latest_ = 0;  // word of the server
  const Task<> card_ = Introduce();
};
const MechanicKind kInstruments{
    "instruments", [](const Match& match) { return match.mode == PlayMode::WorldBoss && match.plan.classes > 0; },
    [](BattleRoom& room) { return std::make_unique<Instruments>(room); }};

}  // namespace
}  // namespace game
