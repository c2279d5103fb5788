// In a battle against a player who is the boss, good hits fill a charge. A full one is a prank: the boss's on all others, a
// singer's on the boss.

#include <algorithm>

#include "battle/report.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/charge_mark.h"
#include "mechanics/gods.h"
#include "mechanics/knocks.h"
#include "modes/bossfight/boss_fight.h"
#include "net/app_config_manager.h"
#include "platform/tree/tween.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr ConfigKey<float> kTaken{"reduce_energy", 0.2f};  // by a prank, of those it hits
constexpr int kSkill = 4, kAssault = 5;                    // a message of the server, an event of a player
constexpr double kWord = 1.2, kSurprise = 1.6;             // s
constexpr double kPace = 500;                              // ms between the times at which recorded ones act
constexpr double kAgain = 3000;                            // ms until a release that nobody heard is over
constexpr float kDark = 10;                                // s from a prank until all is well again

class AssaultPanel : public View {  // the player's own charge, and what has just happened
 public:
  Button release = ui("release");

  void Show(float value) {
    bar.SetAmount(value);
    const bool full = value >= 1;
    if (std::exchange(full_, full) == full) return;
    release.SetClickable(full);
    light.SetActive(full);
    release.SetScale(full ? 1.3f : 1);
    ScaleTo(release, 1, 0.2);
  }
  void Say(const std::string& text) {
    word = text;
    KillTweens(word);
    word.SetAlpha(1);
    word.SetScale(1.35f);
    ScaleTo(word, 1, 0.12);
    FadeTo(word, 0, 0.3).After(kWord);
  }
  void Surprise() {
    KillTweens(surprise);
    surprise.SetActive(true);
    surprise.SetAlpha(1);
    surprise.SetScale(0.2f);
    ScaleTo(surprise, 1.15f, 0.1).Next(ScaleTo(surprise, 1, 0.1));
    FadeTo(surprise, 0, 0.3).After(kSurprise);
  }

 private:
  Image bar = ui("bar");
  Object light = ui("light"), surprise = ui("surprise");
  Text word = ui("word");
  bool full_ = true;
};

class AssaultSkill : public Mechanic {
 public:
  explicit AssaultSkill(BattleRoom& room) : room_(room), match_(*room.match) {
    for (Fighter& fighter : match_.fighters) {
      ChargedSinger& singer = singers_[&fighter];
      singer.charge.step = 2 / Needed(fighter.side);
      singer.mark = Open<ChargeMark>(Object::Make("charge"));
      singer.mark->Follow(fighter.actor);
    }
    panel_->release.OnClick([this] { Release(); });
    panel_->Show(0);
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (hit.kind == Hit::Touch || !IsValidScore(hit.result)) return;
    singers_[&by].charge.Add();
    Refresh(by);
    if (!by.live && &by != &match_.Self() && singers_[&by].charge.Full() && recorded_.Ended())
      recorded_ = ReleaseLater(&by);
  }
  void Told(const GlobalMessage& message) override {
    if (message.type != kSkill) return;
    if (Fighter* by = match_.Find(message.player)) Play(*by, message.id);
  }
  void Report(Json& play) override { SetEvents(play, done_); }
  Task<> Ended(Json) override {
    panel_->object.SetActive(false);
    singers_.HideMarks();
    return {};
  }

 private:
  float Needed(PlayType side) const {
    const HitType own = side == PlayType::Boss ? HitType::BOSS : HitType::BF;
    if (const auto others = match_.loaded.Of<OtherChart>(); others && side != match_.Self().side)
      return FullCharge(std::ranges::count(others->Actions, own, &BeatmapActionModel::GetHitType));
    const auto notes = std::ranges::count_if(room_.battle.timeline.notes,
                                             [own](const Note& note) { return note.action->GetHitType() == own; });
    return FullCharge(notes);
  }
  void Refresh(const Fighter& fighter) {
    const float value = std::clamp(singers_[&fighter].charge.value, 0.f, 1.f);
    singers_[&fighter].mark->Show(value);
    if (&fighter == &match_.Self()) panel_->Show(value);
  }

  // With live players the server's word to all is what counts.
  Task<> Release() {
    Fighter& self = match_.Self();
    if (!singers_[&self].charge.Full()) co_return;
    Tracker::Send("v2_battle_mode_boss_assault_game_room",
                  self.side == PlayType::Boss ? "boss_attack_released" : "bf_attack_released");
    panel_->release.SetClickable(false);
    done_.push_back({.id = int(done_.size()) + 1, .ts = int(room_.field->Now()), .cause = kAssault});
    if (!match_.live) co_return Play(self, done_.back().id);
    match_.live->Send(done_.back());
    co_await Delay(kAgain);
    panel_->release.SetClickable(singers_[&self].charge.Full());
  }
  // One at a time. Whoever was struck meanwhile has to gather anew.
  Task<> ReleaseLater(Fighter* by) {
    co_await Delay(kPace * static_cast<double>((match_.start.value_or(0) + HashOf(by->id)) % 5 + 1));
    if (singers_[by].charge.Full()) Play(*by, 0);
  }

  void Play(Fighter& by, int number) {
    const PlayType others = Opposite(by.side);
    singers_[&by].charge.value = 0;
    Refresh(by);
    for (Fighter& fighter : match_.fighters) {
      if (fighter.side != others) continue;
      float& left = singers_[&fighter].charge.value;
      left = std::max(0.f, left - kTaken());
      Refresh(fighter);
    }
    const bool god = by.side == PlayType::Boss && AgainstGod(match_);
    struck_[others].Cancel();
    struck_[others] = Darken(by.actor, ActorsOf(match_, others), god ? FromBox(match_, by, number) : CommonStrike());
    const std::string name = &by == &match_.Self() ? I18N::Text("vs_you") : by.name;
    if (by.side == PlayType::Boss) {
      panel_->Say(I18N::TextWithArgs("assault_sb_attack_all", {name}));
      panel_->Surprise();
    } else {
      const auto boss = std::ranges::find(match_.fighters, PlayType::Boss, &Fighter::side);
      panel_->Say(I18N::TextWithArgs("assault_sb_attack_sb", {name, boss->name}));
    }
  }

  static Task<> Darken(Ref<Actor> by, std::vector<Ref<Actor>> victims, StageEffectPtr effect) {
    const float after = std::max(1.f, kDark - float(effect ? effect->ms : 0) / 1000);
    std::vector<Task<>> parts;
    parts.push_back(Strike(by, victims, std::move(effect), after));
    for (const Ref<Actor>& victim : victims) parts.push_back(Batter(victim));
    co_await All(std::move(parts));
  }

  BattleRoom& room_;
  Match& match_;
  AssaultPanel* const panel_ = Open<AssaultPanel>(room_.object.FindBelow("hud"));
  ChargedSingers singers_;
  std::map<PlayType, Task<>> struck_;
  Task<> recorded_;                // one who isn't there, about to release
  std::vector<ActionEvent> done_;  // by the player
};
const MechanicKind kAssaultSkill{
    "boss assault", [](const Match& match) { return match.mode == PlayMode::BossFight && PlayerIsBoss(match); },
    [](BattleRoom& room) { return std::make_unique<AssaultSkill>(room); }};

}  // namespace
}  // namespace game
