// Three old seasons end a match of two with a show. In the first the winner decides what the loser gets; in the second his
// singers have something with them, and then one of them has the stage for himself; in the third a guest has.

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/curtain.h"
#include "mechanics/fate_dialog.h"
#include "mechanics/knocks.h"
#include "mechanics/npc.h"
#include "mechanics/phases.h"
#include "mechanics/season_bundles.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kFate = 9, kTriumph = 10, kPresent = 13;  // seasons
constexpr ConfigKey<bool> kUsesEnds{"use_end_effect", true};
constexpr double kBreath = 500, kBang = 1000, kVictory = 3000, kPresents = 5000, kCheers = 500;  // ms
constexpr Vec2 kAboveHead{0, 0.4f};
constexpr float kEyes = 1.4f;             // where one looks when nobody plays
constexpr int kInFront = 30, kOver = 80;  // of all on the stage; the room, and below curtains

class Finale : public Mechanic {
 public:
  explicit Finale(BattleRoom& room) : room_(room), match_(room.match) {
    if (match_->live && GameRoom::Now.link)
      GameRoom::Now.link->Received.Subscribe(this, [this](const Message& message) {
        if (const std::string fate = FateIn(message); !fate.empty()) told_ = fate;
      });
  }

  Task<> Ended(Json) override {
    const int ahead = SideScore(*match_, match_->Self().side) - SideScore(*match_, Opposite(match_->Self().side));
    const size_t rival = 1 - match_->self;
    winner_ = &match_->fighters[ahead > 0 ? match_->self : rival];
    loser_ = &match_->fighters[ahead > 0 ? rival : match_->self];
    const int season = match_->season->SeasonID;
    if (!winner_->actor || !loser_->actor) co_return;
    if (season == kFate) co_await Decide(ahead);
    if (season == kTriumph && ahead != 0) co_await Triumph();
    if (season == kPresent && ahead != 0 && kUsesEnds()) co_await Unwrap();
  }

 private:
  void Clear() const {  // only the two are left
    room_.object.SetAlpha(0);
    for (Npc* guest : FindAll<Npc>()) guest->object.SetActive(false);
  }
  void ShowWord(std::string text) const {
    const Object victory = MakeLayout("Victory", {});
    victory.MakeCanvas(kOver);
    Text(victory.FindBelow("word")) = std::move(text);
    victory.SetAlpha(0);
    FadeTo(victory, 1, 0.5).After(0.3);
  }
  // The loser leaves, and the winner stands in the middle.
  void LeaveAlone() const {
    loser_->actor->object.SetActive(false);
    winner_->actor->Recover();
    winner_->actor->Stand({-Actor::kAlone.x, 0}, 1, 0);
    if (const Camera* camera = Camera::Main()) camera->object.SetPosition({0, kEyes});
  }
  Task<> Cheer() const {
    for (const Ref<Actor> actor = winner_->actor; actor; co_await Delay(kCheers))
      actor->Sing(GameDetailKeyType::Third, true);
  }

  Task<> Decide(int ahead) {
    const std::string fate = co_await DecideFate(match_, ahead, told_);
    if (fate.empty()) co_return;
    StageEffectPtr kill = fate == kCommonFate ? CommonStrike() : nullptr;
    const auto& roles = winner_->team ? winner_->team->roles : std::vector<RoleLook>();
    for (size_t i = 0; i < roles.size(); ++i) {
      const auto own = roles[i].effects.find("kill_effect_config");
      if (roles[i].role.Rid != fate || own == roles[i].effects.end()) continue;
      winner_->actor->ShowRole(int(i));
      kill = own->second;
    }
    if (!kill) co_return;
    FadeTo(room_.object, 0, 0.3);
    co_await Strike(winner_->actor, {loser_->actor}, kill);
    if (kill->bursts) {
      Dismiss(loser_->actor, true);
      co_await Delay(kBang);
    }
  }

  Task<> Triumph() {
    const auto& roles = winner_->team ? winner_->team->roles : std::vector<RoleLook>();
    const auto brings = [](const RoleLook& role) { return role.effects.contains("mid_effect_config"); };
    const auto role = std::ranges::find_if(roles, brings);
    const StageEffectPtr own = role == roles.end() ? nullptr : role->effects.at("mid_effect_config");
    const auto stage = match_->assets->Of<Bundle>();
    const StageEffectPtr last = stage && own ? StageEffect::Take(*stage, "background_effect_config") : nullptr;
    if (last) {
      Task<> strike;
      co_await Change(Curtain::Dark, [&] {
        Clear();
        winner_->actor->ShowRole(int(role - roles.begin()));
        strike = Strike(winner_->actor, {loser_->actor}, last);
      });
      co_await strike;
      co_await Delay(kBreath);
    }
    co_await Change(Curtain::Dark, [&] {
      Clear();
      LeaveAlone();
      if (own && own->place && room_.backdrop) room_.backdrop->Leave({own->place, ""});
      SEPlayer::Instance().PlayOneShot("SE_Victory");
    });
    const Task<> cheers = Cheer();
    ShowWord(I18N::TextWithArgs("online_battle_winner", {winner_->name}));
    co_await Delay(kVictory - 1000);
  }

  // A guest has a present to hold up, a prank, or both; then the match says which it is.
  Task<> Unwrap() {
    StageEffectPtr present, prank;
    const auto bundle = SeasonBundle(*match_, match_->detail["npcs"][size_t(0)]["animation"]);
    const auto config = bundle ? bundle->Take("config.json") : std::nullopt;
    const Json about = config ? Json::Parse(*config) : Json();
    for (const Json& name : about["ends"].Items())
      if (const StageEffectPtr end = StageEffect::Take(*bundle, name.String())) (end->icon ? present : prank) = end;
    if (!present && !prank) co_return;
    const bool holds_up = present && (!prank || match_->start.value_or(0) % 2 == 0);
    Task<> show;
    co_await Change(Curtain::Bubbles, [&] {
      Clear();
      if (holds_up) LeaveAlone();
      show = holds_up ? HoldUp(winner_->actor, present) : Strike(winner_->actor, {loser_->actor}, prank);
    });
    ShowWord(I18N::TextWithArgs("online_battle_winner", {winner_->name}));
    const Task<> cheers = holds_up ? Cheer() : Task<>();
    co_await Delay(kPresents);
  }
  static Task<> HoldUp(Ref<Actor> winner, StageEffectPtr present) {
    const Object made = MakeSounding(*present->icon);
    const Scope taken([made] { made.Destroy(); });
    made.SetPosition(winner->LabelPlace() + kAboveHead);
    made.SetSorting(kInFront);
    co_await winner->Perform(present);
    co_await Delay(kPresents);
  }

  BattleRoom& room_;
  const std::shared_ptr<Match> match_;
  const Fighter *winner_ = nullptr, *loser_ = nullptr;
  std::string told_;  // by a live rival: what he has chosen
};
const MechanicKind kFinale{"finale",
                           [](const Match& match) {
                             const int season = SeasonIn(match);
                             return match.fighters.size() == 2 &&
                                    (season == kFate || season == kTriumph || season == kPresent);
                           },
                           [](BattleRoom& room) { return std::make_unique<Finale>(room); }};

}  // namespace
}  // namespace game
