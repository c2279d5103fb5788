#include "modes/trial/tower.h"

#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "roles/team_roles.h"
#include "shell/widgets/items.h"
#include "songs/pictures.h"

namespace game {
namespace {

constexpr float kFloor = 430, kLamp = 560, kRock = 330;  // heights
constexpr float kCard = 300, kGifts = 92;                // of what stands beside a floor, and of what it brings
constexpr Color kDark{0.42f, 0.4f, 0.6f, 1};             // of a floor that isn't open yet

class TrialLamp : public View {
 public:
  void Show(bool burns, const Rewards& rest) {
    light.SetActive(burns);
    prizes.SetActive(burns && !rest.empty());
    if (prizes.Active()) ShowGifts(gifts, rest);
  }

 private:
  Object light = ui("light"), prizes = ui("prizes"), gifts = ui("gifts");
};
class TrialRock : public View {};

}  // namespace

std::string Roman(size_t number) {
  std::string text;
  constexpr std::pair<const char*, size_t> kSigns[] = {{"C", 100}, {"XC", 90}, {"L", 50}, {"XL", 40}, {"X", 10},
                                                       {"IX", 9},  {"V", 5},   {"IV", 4}, {"I", 1}};
  for (const auto& [sign, worth] : kSigns)
    for (; number >= worth; number -= worth) text += sign;
  return text;
}

std::vector<RoleModel> SingersOf(const TrialRecord& record, const PlayerInfoModel& god) {
  UserModel user = god.User.value_or(UserModel());
  user.BattleBFs = record.singers;
  return TeamOf(user);
}

void TrialSong::Show(const StageMetaModel& stage) {
  title = stage.Title;
  artist = stage.Artist;
  difficulty->Refresh(stage.CurrentDifficulty());
  Pictures::Show(cover, stage.Cover);
}

void TrialFloor::Show(size_t index, std::string_view name, std::string_view about, int hard,
                      const std::optional<RoleModel>& who) {
  number = Roman(index + 1);
  title = name;
  song = about;
  difficulty->Refresh(hard);
  god->Show(who);
  band.SetActive(index % 2 == 0);
  light.SetAlpha(1);
  card.SetHeight(kCard);
  for (const Object& mark : {here, lock, stars, rank->object, gifts}) mark.SetActive(false);
  says = "";
}
void TrialFloor::ShowStars(int of, int won, const std::optional<RoleModel>& heads) {
  stars.SetActive(true);
  for (int i = 0; i < stars.ChildCount(); ++i) {
    stars.Child(i).SetActive(i < of);
    ShowMark(stars.Child(i), i < won, heads.value_or(RoleModel()));
  }
}
void TrialFloor::ShowGod(const PlayerInfoModel& of, const Rewards& brings, bool won) {
  rank->object.SetActive(of.RankInfo.has_value());
  rank->Show(of.RankInfo);
  ShowGifts(gifts, brings);
  gifts.SetAlpha(won ? 0.35f : 1);
  card.SetHeight(kCard + kGifts);
}
void TrialFloor::Say(std::string_view text, const char* color) {
  says = text;
  says.SetColor(StyleColor(color));
}

void TrialTower::Show(size_t levels, size_t lit) {
  lit_ = lit;
  if (levels == levels_) return floors.Refresh();
  levels_ = levels;
  floors.SetSource({[this] { return int(levels_) + 2; },
                    [this](int row) { return row == 0         ? kLamp
                                             : row > RowOf(0) ? kRock
                                                              : kFloor; },
                    [this](int row) { return Row(row); }});
  floors.Reload(1);
}

View* TrialTower::Row(int row) {
  if (row > RowOf(0)) return floors.Take<TrialRock>();
  if (row == 0) {
    auto* lamp = floors.Take<TrialLamp>();
    lamp->Show(lit_ > levels_, rest);
    return lamp;
  }
  auto* floor = floors.Take<TrialFloor>();
  const size_t level = levels_ - size_t(row);
  Fill(*floor, level);
  floor->tower.SetTint(level < lit_ ? Color() : kDark);
  floor->god->act = level < lit_ ? Figure::Act::Idle : Figure::Act::Still;
  floor->light.SetActive(level < lit_);
  return floor;
}

void TrialTower::GoTo(size_t level) { floors.JumpTo(RowOf(level), 0.5f, 0.5f); }

Task<> TrialTower::RollDown(size_t level) {
  const Scope still = HoldTouches();
  ScrollPart* scroller = floors.part();
  GoTo(level);
  const float there = scroller->Offset();
  floors.Reload();
  co_await Delay(1000);
  co_await TweenTo(
      scroller, [=] { return scroller->Offset(); }, [=](float offset) { scroller->Move(offset); }, there, 1,
      Ease::InOutCubic);
}

Task<> TrialTower::Open(size_t level) {
  const Scope still = HoldTouches();
  if (level > 0) GoTo(level - 1);
  co_await Delay(1000);
  floors.Glide(RowOf(level));
  co_await Delay(400);
  lit_ = level + 1;
  floors.Refresh();
  SEPlayer::Instance().PlayOneShot("SE_Trial_Unlock");
  const Object light = floors.Row(RowOf(level)).FindBelow("light");
  light.SetAlpha(0);
  FadeTo(light, 1, 0.6);
  co_await Delay(1500);
}

Scope TrialTower::HoldTouches() {
  object.SetTakesTouches(false);
  return Scope([object = object] { object.SetTakesTouches(true); });
}

}  // namespace game
