#include "shell/widgets/rewards.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/result.h"
#include "foundation/sounds.h"
#include "models/lottery.h"
#include "platform/tree/tween.h"
#include "platform/ui/list.h"
#include "shell/places.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/items.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

void Pop(Object object, double after = 0) {
  object.SetScale(after > 0 ? 0 : 0.3f);
  ScaleTo(object, 1.06f, 0.16, Ease::OutCubic).Next(ScaleTo(object, 1, 0.1)).After(after).Unscaled();
}

bool Great(const RewardModel& reward) { return reward.Role || reward.Decor; }

void Turn(Object rays) { RotateTo(rays, 360, 60, Ease::Linear).Repeat().Unscaled(); }

void Sound(const Rewards& won) {  // who joins the player is heard in his own voice
  SEPlayer::Instance().PlayOneShot("SE_Reward");
  const auto singer = std::ranges::find_if(won, [](const RewardModel& one) { return one.Role.has_value(); });
  if (singer != won.end()) SEPlayer::Instance().PlayOneShot("Call_" + singer->Role->Rid);
}

template <class Dialog>
Dialog* Begin() {
  auto* dialog = DialogManager::GetIndependentDialog<Dialog>();
  dialog->doneButton.OnClick([dialog] { dialog->DismissWithOKSE(); });
  return dialog;
}

Task<> ShowUntilSeen(Ref<BaseDialog> dialog) {
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
}

// What comes one after another doesn't follow the player into a room.
struct Visit {
  const AppLocation at = AppState::App;
  bool Over() const { return at != AppState::App && !AtATab(); }
};

// --- what was won, large ---

class GetRewardDialog : public BaseDialog {
 public:
  void Load(const Rewards& rewards) {
    static constexpr Vec2 kSizes[] = {{480, 576}, {440, 528}, {325, 390}};  // of one, two and three
    const size_t shown = std::min(rewards.size(), std::size(kSizes));
    Sound(rewards);
    for (size_t i = 0; i < shown; ++i) {
      const Object prize = Object::Make("prize", prizes);
      prize.SetSize(kSizes[shown - 1]);
      Open<ItemSlot>(prize)->Show(rewards[i]);
      if (rewards[i].Type == RewardType::Diamond) SendHome(prize, rewards[i].Quantity.value_or(0));
      Pop(prize, 0.1 + 0.12 * static_cast<double>(i));
    }
    const size_t left = rewards.size() - shown;
    more = left > 0 ? I18N::TextWithArgs("and_so_on_rewards", {std::to_string(left)}) : "";
    SetTitle(I18N::Text("reward_title"));
    confetti.SetActive(std::ranges::any_of(rewards, Great));
    Turn(rays);
  }

 private:
  void SendHome(Object prize, int diamonds) {
    const auto held = std::make_shared<Scope>(DiamondBar::Hold(diamonds));
    OnDismissAction([=] { DiamondBar::FlyHome(prize, std::move(*held)); });
  }
  Object prizes = ui("prizes"), rays = ui("rays"), confetti = ui("confetti");
  Text more = ui("more");
};

Task<> ShowInOne(Rewards rewards) {
  if (rewards.empty()) co_return;
  if (Sings()) co_await Until([] { return !Sings(); });  // he was quicker than what comes before it
  auto* dialog = Begin<GetRewardDialog>();
  dialog->Load(rewards);
  co_await ShowUntilSeen(dialog);
}

// --- a character's next look ---

class EXBFLevelUpDialog : public BaseDialog {
 public:
  bool begun = false;

  void Load(const RewardModel& old_look, const RewardModel& new_look) {
    Open<ItemSlot>(before)->Show(old_look);
    Open<ItemSlot>(after)->Show(new_look);
    after.SetAlpha(0.35f);
    SetTitle(I18N::Text("ex_title"));
    upgradeButton.OnClick([this] {
      begun = true;
      upgradeButton.SetActive(false);
    });
  }
  void Rise() {
    SEPlayer::Instance().PlayOneShot("SE_Ahyeah");
    arrow.SetActive(false);
    FadeTo(before, 0, 0.5).Unscaled();
    MoveXTo(before, -90, 0.5).Unscaled();
    FadeTo(after, 1, 0.4).Unscaled();
    MoveXTo(after, 0, 0.5, Ease::OutCubic).Unscaled();
    ScaleTo(after, 1.35f, 0.5, Ease::OutCubic).Next(ScaleTo(after, 1.25f, 0.3)).Unscaled();
  }

 private:
  Object before = ui("before"), after = ui("after"), arrow = ui("arrow");
  Button upgradeButton = ui("upgradeButton");
};

RewardModel AtLevel(RewardModel reward, int level) {
  reward.UnlockedEXLevel = level;
  reward.Cover.reset();
  return reward;
}

Task<> LoadLook(RewardModel reward) {  // well or not
  co_await Caught(Pictures::Load(LookOf(reward).cover.value_or(CoverModel())));
}

Task<> ShowLevelUp(RewardModel reward) {
  const RewardModel old_look = AtLevel(reward, *reward.UnlockedEXLevel - 1),
                    new_look = AtLevel(reward, *reward.UnlockedEXLevel);
  const Ref<EXBFLevelUpDialog> dialog = Begin<EXBFLevelUpDialog>();
  dialog->Load(old_look, new_look);
  dialog->ShowWithOKSE();
  co_await LoadLook(old_look);
  co_await LoadLook(new_look);
  co_await Until([=] { return !dialog || !dialog->IsShowing() || dialog->begun; });
  if (!dialog) co_return;
  dialog->Rise();
  co_await UnscaledDelay(2000);
  if (!dialog) co_return;
  dialog->doneButton.SetActive(true);
  co_await dialog->WaitForDismiss();
}

Task<> ShowLevelUps(Rewards rewards) {
  const Visit visit;
  for (const RewardModel& reward : rewards)
    if (reward.IsEXUpgrade() && !visit.Over()) co_await ShowLevelUp(reward);
}

// --- a challenge that has opened ---

void JumpToRole(const std::string& rid, JumpToRoleEventArgs::Dialog open) {
  DialogManager::DismissAllDialog();
  JumpHome({.Code = BusEventCode::JumpToRole, .Role = JumpToRoleEventArgs{.BFRid = rid, .OpenDialogType = open}});
}

class RoleChallengeUnlockedDialog : public BaseDialog {
 public:
  void Load(const RewardModel& reward) {
    const RoleModel& challenger = reward.BFChallenge->Role ? *reward.BFChallenge->Role : *reward.Role;
    Open<ItemSlot>(role)->Show(RewardModel{.Type = RewardType::Role, .Role = challenger});
    SetTitle(I18N::Text("role_challenge_unlocked"));
    SetMessage(I18N::TextWithArgs("role_challenge_unlocked_tips", {challenger.Title}));
    cancelButton.SetActive(false);
    if (!MainRoomPage::Find(NavigationType::Custom)) return;
    doneButton.SetCaption(I18N::Text("role_challenge_go"));
    doneButton.SetClick([rid = reward.Role->Rid] { JumpToRole(rid, JumpToRoleEventArgs::Dialog::RoleChallenge); });
  }

 private:
  Object role = ui("role");
};

Task<> ShowOpenedChallenge(Rewards rewards) {
  const RewardModel* reward = GetChallengeShownInSequence(rewards);
  if (!reward) co_return;
  auto* dialog = Begin<RoleChallengeUnlockedDialog>();
  dialog->Load(*reward);
  co_await ShowUntilSeen(dialog);
}

// --- gifts ---

class GiftDialog : public BaseDialog {
 public:
  bool taken = false, skipped = false;

  void Load(bool may_skip) {
    takeButton.OnClick([this] { taken = true; });
    skipButton.OnClick([this] { skipped = true; });
    skipButton.SetActive(may_skip);
    Turn(rays);
  }
  void Close() {  // and shake
    taken = false;
    prize.SetActive(false);
    takeButton.SetActive(false);
    for (const Object& part : {gift, lid}) {
      KillTweens(part);
      part.SetAngle(0);
      part.SetAlpha(1);
    }
    gift.SetActive(true);
    gift.SetScale(size);
    lid.SetPosition({});
    RotateTo(gift, 9, 0.07).Next(RotateTo(gift, -9, 0.12)).Next(RotateTo(gift, 0, 0.07)).Hold(0.06).Repeat().Unscaled();
  }
  void OpenUp(const RewardModel& reward) {
    Sound({reward});
    KillTweens(gift);
    gift.SetAngle(0);
    ScaleTo(gift, size * Vec2{1.25f, 0.7f}, 0.1, Ease::OutCubic).Next(FadeTo(gift, 0, 0.16)).Unscaled();
    MoveTo(lid, {90, 260}, 0.3, Ease::OutCubic).With(RotateTo(lid, -70, 0.3)).Unscaled();
    prize.SetActive(true);
    slot->Show(reward);
    Pop(prize);
    takeButton.SetActive(true);
    const bool great = Great(reward);
    confetti.SetActive(false);
    confetti.SetActive(great);
    glow.SetGraphicColor(StyleColor(great ? "ultra/0.5" : "accent/0.25"));
  }

 private:
  Object confetti = ui("confetti"), rays = ui("rays"), glow = ui("glow"), gift = ui("gift"), prize = ui("prize");
  Button takeButton = ui("takeButton"), skipButton = ui("skipButton");
  ItemSlot* slot = Open<ItemSlot>(prize);
  Object lid = gift.FindBelow("lid");
  const Vec2 size = gift.Scale();
};

// Whether the player wants to see the next one.
Task<bool> OpenIn(Ref<GiftDialog> dialog, RewardModel reward, double shaking) {
  const auto left = [=] { return !dialog || !dialog->IsShowing() || dialog->skipped; };
  if (left()) co_return false;
  dialog->Close();
  const double open = UnscaledRunningTime() + shaking;
  co_await Until([=] { return left() || UnscaledRunningTime() >= open; });
  if (left()) co_return false;
  dialog->OpenUp(reward);
  co_await Until([=] { return left() || dialog->taken; });
  co_return !left();
}

// False: skipped.
Task<bool> OpenBoxes(Rewards rewards, bool may_skip, double first_shaking) {
  const Ref<GiftDialog> dialog = DialogManager::GetIndependentDialog<GiftDialog>();
  dialog->Load(may_skip);
  dialog->Show();
  for (size_t i = 0; i < rewards.size(); ++i)
    if (!co_await OpenIn(dialog, rewards[i], i == 0 ? first_shaking : 0.5)) break;
  const bool skipped = dialog && dialog->skipped;
  if (dialog) dialog->DismissWithOKSE();
  co_return !skipped;
}

// Up to four beside each other, ten as three, four and three.
class GiftRow : public View {
 public:
  void Show(const Rewards& rewards, int row, int rows) {
    const auto before = [&](int some) { return (2 * static_cast<int>(rewards.size()) * some + rows) / (2 * rows); };
    const int first = before(row), count = before(row + 1) - first;
    for (int i = 0; i < std::max(count, object.ChildCount()); ++i) {
      if (i == object.ChildCount()) {
        const Object place = Object::Make("prize", object);
        place.SetSize({235, 282});
        Open<ItemSlot>(place);
        Pop(place, 0.05 * (first + i));
      }
      object.Child(i).SetActive(i < count);
      if (i < count) object.Child(i).Child(0).Get<ItemSlot>()->Show(rewards[size_t(first + i)]);
    }
  }
};

class GiftListDialog : public BaseDialog {
 public:
  void Load(Rewards rewards) {
    const int rows = (static_cast<int>(rewards.size()) + 3) / 4;
    SetTitle(I18N::Text("reward_title"));
    prizes.SetHeight(std::min(1180.f, static_cast<float>(rows) * 302));
    prizes.Rows<GiftRow>(282, [=] { return rows; }, [=](GiftRow& row, int i) { row.Show(rewards, i, rows); });
    prizes.Reload();
    Turn(rays);
  }

 private:
  List prizes = ui("prizes");
  Object rays = ui("rays");
};

// --- what a lottery holds, whom a bundle brings ---

class OddsRow : public View {
 public:
  void Show(const ProbabilitiesModel& prize) {
    ItemLook look = LookOf(prize.Rewards.front());
    if (prize.Cover) look.cover = prize.Cover;
    const std::string& name = prize.Title.empty() ? look.name : prize.Title;
    title = name.empty() ? std::to_string(look.count.value_or(1)) : name;
    share = !prize.DisplayProbability.empty() ? prize.DisplayProbability : std::to_string(prize.Probability) + "%";
    look.name = "";
    slot->Show(look);
  }

 private:
  ItemSlot* slot = Open<ItemSlot>(ui("prize"));
  Text title = ui("title"), share = ui("share");
};

class OddsDialog : public BaseDialog {
 public:
  List odds = ui("odds");
};

class BundleRole : public View {
 public:
  ItemSlot* slot = Open<ItemSlot>(object);
};

class BundleRolesDialog : public BaseDialog {
 public:
  List roles = ui("roles");
};

bool IsShown(const RewardModel& reward) {
  return reward.Type != RewardType::ActivePoint && reward.Type != RewardType::EventActivePoint;
}

}  // namespace

Task<> ShowRewards(Rewards rewards) {
  const Visit visit;
  for (const RewardModel& reward : rewards) {
    for (const RewardModel* next = &reward; next; next = next->BFChallengeReward.get()) {
      if (!IsShown(*next)) continue;
      if (next->IsEXUpgrade()) co_await ShowLevelUp(*next);
      else co_await ShowInOne({*next});
      if (visit.Over()) co_return;
    }
  }
  co_await ShowOpenedChallenge(rewards);
}

Task<> ShowRewardsTogether(Rewards rewards) {
  std::erase_if(rewards, [](const RewardModel& reward) { return !IsShown(reward); });
  Rewards things;
  std::ranges::remove_copy_if(rewards, std::back_inserter(things), &RewardModel::IsEXUpgrade);
  const Visit visit;
  co_await ShowInOne(things);
  if (!visit.Over()) co_await ShowLevelUps(rewards);
}

Task<bool> OpenGift(RewardModel reward, bool others_follow) {
  return OpenBoxes({std::move(reward)}, others_follow, 0.25);
}

Task<> ListGifts(Rewards rewards) {
  if (rewards.empty()) co_return;
  {
    const Scope mask = Prompt::LoadingMask();
    std::vector<Task<>> pictures;  // or some cells would be empty at first
    for (const RewardModel& reward : rewards) pictures.push_back(LoadLook(reward));
    const double limit = UnscaledRunningTime() + 1.5;
    co_await Until([&] { return UnscaledRunningTime() > limit || std::ranges::all_of(pictures, &Task<>::Ended); });
  }
  auto* dialog = Begin<GiftListDialog>();
  dialog->Load(rewards);
  co_await ShowUntilSeen(dialog);
}

Task<> OpenGifts(Rewards rewards) {
  if (rewards.empty()) co_return;
  co_await OpenBoxes(rewards, rewards.size() > 1, 1.2);
  if (rewards.size() > 1) co_await ListGifts(rewards);
  co_await ShowWhatFollows(rewards);
}

Task<> ShowWhatFollows(Rewards rewards) {
  co_await ShowLevelUps(rewards);
  for (const RewardModel& reward : rewards)
    if (reward.BFChallengeReward) co_await ShowInOne({*reward.BFChallengeReward});
  co_await ShowOpenedChallenge(rewards);
}

Scope HoldButtons(const std::vector<Object>& places) {
  std::vector<Button> held;
  for (const Object& place : places)
    for (const ButtonPart* part : place.AllBelow<ButtonPart>())
      if (part->clickable) held.emplace_back(part->object);
  for (const Button& button : held) button.SetClickable(false);
  return Scope([held] {
    for (const Button& button : held) button.SetClickable(true);
  });
}

void ShowOdds(std::vector<ProbabilitiesModel> prizes) {
  std::erase_if(prizes, [](const ProbabilitiesModel& prize) { return prize.Rewards.empty(); });
  if (prizes.empty()) return;
  auto* dialog = Begin<OddsDialog>();
  dialog->SetTitle(I18N::Text("lottery_odds"));
  dialog->SetMessage(I18N::Text("lottery_odds_about"));
  dialog->cancelButton.SetActive(false);
  dialog->odds.Rows<OddsRow>(
      168, [count = prizes.size()] { return count; }, [=](OddsRow& row, int i) { row.Show(prizes[i]); });
  dialog->odds.Reload();
  dialog->ShowWithOKSE();
}

void ShowRolesOf(const std::vector<Goods<RoleModel>>& goods) {
  std::vector<RoleModel> roles;
  for (const auto& good : goods)
    if (good.item) roles.push_back(*good.item);
  auto* dialog = Begin<BundleRolesDialog>();
  dialog->SetTitle(I18N::Text("bundle_roles"));
  dialog->SetMessage(I18N::Text("bundle_roles_about"));
  for (const Button& button : {dialog->doneButton, dialog->cancelButton}) button.SetActive(false);
  dialog->roles.SetWidth(std::min(800.f, static_cast<float>(roles.size()) * 320 - 20));  // few stand in the middle
  dialog->roles.Rows<BundleRole>(
      300, [count = roles.size()] { return count; },
      [=](BundleRole& row, int i) {
        row.slot->Show(RewardModel{.Type = RewardType::Role, .Role = roles[i]});
        Button(row.object).SetClick([rid = roles[i].Rid, dialog] {
          Tracker::Send("v2_market_banner_bundle", "click_jump_to_character");
          dialog->Dismiss();
          JumpToRole(rid, JumpToRoleEventArgs::Dialog::None);
        });
      });
  dialog->roles.Reload();
  dialog->ShowWithOKSE();
}

}  // namespace game
