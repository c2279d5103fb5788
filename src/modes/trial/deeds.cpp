// What a god does beside singing: every touch, his skills, a change of the singer. The lanes' margin has buttons for it
// while he records, and whoever sings against him later sees it all again.

#include <algorithm>

#include "battle/battle_room.h"
#include "battle/load.h"
#include "content/directories.h"
#include "mechanics/strike.h"
#include "modes/trial/deeds.h"
#include "modes/trial/trial.h"
#include "platform/tree/tween.h"
#include "songs/pictures.h"

namespace game {
namespace {

constexpr double kChangePause = 1000;  // ms

struct Skill {
  CoverModel cover;
  StageEffectPtr effect;
};
struct Skills : std::map<std::string, Skill> {};

Task<> LoadSkills(std::shared_ptr<Match> match) {
  if (match->mode != PlayMode::Trial) co_return;
  auto& skills = match->loaded.Of<Skills>();
  skills = std::make_shared<Skills>();
  for (const platform::Json& told : match->detail["skill_effects"].Items()) {
    auto effects =
        co_await LoadEffects(FromJson<RemoteLocationModel>(told["animation"]), AssetPathCenter::WinActionDirectory);
    if (effects[kStrike]) (*skills)[told["eff_id"].String()] = {FromJson<CoverModel>(told["cover"]), effects[kStrike]};
  }
}
const MatchLoad kLoad(LoadSkills);

class Recorded : public Mechanic {  // of the god
 public:
  explicit Recorded(BattleRoom& room)
      : match_(*room.match),
        goal_(MakeLayout("TrialGoal", room.object)),
        touches_(EventsIn<GodsTouch>(match_.detail["free_moves"])),
        deeds_(Skillful(match_)) {
    ShowGoal();
  }
  void Judged(Fighter& by, const Hit&, const Note*) override {
    if (&by == &match_.Self()) ShowGoal();
  }
  void Frame(double now) override {
    Fighter& god = match_.fighters[match_.shown];
    if (!god.actor) return;
    if (const GodsTouch* touch = touches_.Due(now)) god.actor->Sing(GameDetailKeyType(touch->key), true);
    if (const GodsDeed* deed = deeds_.Due(now))
      strike_ = Strike(god.actor, {match_.Self().actor}, match_.loaded.Of<Skills>()->at(deed->skill).effect);
  }

 private:
  static std::vector<GodsDeed> Skillful(Match& match) {  // changes of the singer come with his notes
    auto deeds = EventsIn<GodsDeed>(match.detail["god_effects"]);
    const auto& skills = match.loaded.Of<Skills>();
    std::erase_if(deeds, [&](const GodsDeed& deed) {
      return deed.type != GodsDeed::Skill || !skills || !skills->contains(deed.skill);
    });
    return deeds;
  }
  void ShowGoal() {  // the points that bring the next star
    const auto mark = TrialRun::Instance().Level().NextMark(match_.Self().tally.Points());
    if (mark == shown_) return;
    shown_ = mark;
    goal_.SetActive(mark.has_value());
    if (!mark) return;
    Text(goal_.FindBelow("points")) = std::to_string(*mark);
    const Object sign = goal_.FindBelow("sign");
    sign.SetScale(1.35f);
    ScaleTo(sign, 1, 0.25, Ease::OutCubic);
  }
  Match& match_;
  const Object goal_;
  std::optional<int> shown_ = 0;
  Track<GodsTouch> touches_;
  Track<GodsDeed> deeds_;
  Task<> strike_;
};

class Recording : public Mechanic {  // by the player
 public:
  explicit Recording(BattleRoom& room)
      : match_(*room.match), hand_(MakeLayout("GodsHand", room.object)), change_(hand_.FindBelow("change")) {
    const auto own = [](const Note& note) { return !note.IsCPUCell() && !note.action->IsInvalidNode(); };
    charge_.step = 1 / FullCharge(std::ranges::count_if(room.battle.timeline.notes, own));
    change_.SetActive(match_.Self().team && match_.Self().team->roles.size() > 1);
    change_.SetTask([this] { return Change(); });
    if (const auto& skills = match_.loaded.Of<Skills>())
      for (const auto& [id, skill] : *skills) {
        const Button button(MakeLayout("GodsSkill", hand_.FindBelow("skills")));
        Pictures::Show(Image(button.FindBelow("cover")), skill.cover);
        button.OnClick([this, id, effect = skill.effect] { Use(id, effect); });
        buttons_.push_back(button);
      }
    Show();
  }
  void Frame(double now) override { now_ = int(now); }
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (&by != &match_.Self()) return;
    if (hit.kind == Hit::Touch) touches_.push_back({hit.at, int(hit.lane)});
    else if (hit.check == 0 && IsValidScore(hit.result)) {
      charge_.Add();
      Show();
    }
  }
  void Report(platform::Json& play) override {
    platform::Json process = play["process"], used = platform::Json::Array{};
    process.Set("free_moves", WriteJson(touches_)).Set("god_effects", WriteJson(deeds_));
    for (const auto& [id, skill] : *match_.loaded.Of<Skills>())
      if (std::ranges::find(deeds_, id, &GodsDeed::skill) != deeds_.end()) used.Add(id);
    play.Set("process", process).Set("eff_ids", used);
  }

 private:
  void Show() {
    for (const Button& button : buttons_) {
      Image(button.FindBelow("charge")).SetAmount(charge_.value);
      button.SetClickable(charge_.value >= 1);
    }
  }
  void Use(const std::string& id, const StageEffectPtr& effect) {
    if (!charge_.Release()) return;
    Show();
    deeds_.push_back({now_, GodsDeed::Skill, id});
    strike_ = Strike(match_.Self().actor, {match_.fighters[match_.shown].actor}, effect);
  }
  Task<> Change() {
    Fighter& self = match_.Self();
    self.role = self.NextRole();
    if (self.actor) self.actor->ShowRole(self.role);
    deeds_.push_back({now_, GodsDeed::RoleChange});
    co_await Delay(kChangePause);
  }

  Match& match_;
  Object hand_;
  Button change_;
  std::vector<Button> buttons_;
  Charge charge_;
  int now_ = 0;
  std::vector<GodsTouch> touches_;
  std::vector<GodsDeed> deeds_;
  Task<> strike_;
};

// A god's song may bring a place of its own.
void GoToItsPlace(BattleRoom& room) {
  const auto stage = room.match->assets->Of<Bundle>();
  const TemplatePtr place = stage ? Template::Take(*stage, "trial_bg") : nullptr;
  if (place && room.backdrop) room.backdrop->Leave({place, ""});
}

const MechanicKind kDeeds{"gods' deeds", [](const Match& match) { return match.mode == PlayMode::Trial; },
                          [](BattleRoom& room) -> std::unique_ptr<Mechanic> {
                            Guarded([&] { GoToItsPlace(room); });
                            if (room.match->Self().side == PlayType::Boss) return std::make_unique<Recording>(room);
                            return std::make_unique<Recorded>(room);
                          }};

}  // namespace
}  // namespace game
