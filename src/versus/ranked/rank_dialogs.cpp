#include "versus/ranked/rank_dialogs.h"

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "platform/tree/tween.h"
#include "platform/ui/controls.h"
#include "platform/ui/list.h"
#include "roles/team_roles.h"
#include "shell/season.h"
#include "shell/widgets/items.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rank_text.h"
#include "stage/figure.h"
#include "telemetry/tracker.h"
#include "versus/hub/linked_dialog.h"
#include "versus/ranked/replay.h"
#include "versus/seasons/keepsakes.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

constexpr double kPlaceSeconds = 0.2;  // for each place on the board

class RankChangeDialog : public BaseDialog {
 public:
  void Change(VSRankModel from, VSRankModel to) {
    const int new_place = to.GetRank() >= Ranks::Legend ? to.RankNum.value_or(0) : 0;
    const int known = from.RankNum.value_or(0), old_place = new_place > 0 && known > 0 ? known : new_place;
    const bool same_rank = !ChangesLevel(from, to);
    another = from.GetRank() != to.GetRank();
    up = same_rank ? new_place < old_place : to.IsAbove(from);
    const bool top = to.GetRank() == Ranks::Vantarch;
    SetTitle(I18N::Text(top ? TextKey("vantarch_rankchange") : up ? TextKey("vs_rank_up") : TextKey("vs_rank_down")));
    rank->Show(from);
    name = RankText(from);
    glow.SetActive(false);
    rays.SetActive(false);
    place.SetActive(new_place > 0);
    const int rise = old_place - new_place;
    moved.SetActive(rise != 0);
    moved.SetTint(StyleColor(rise > 0 ? "good" : "warn"));
    moved.Find("arrow").SetAngle(rise > 0 ? 0 : 180);
    Text(moved.Find("count")) = std::to_string(std::abs(rise));
    counted = new_place > 0 ? LastReset(to.UpdateTs.value_or(0)) : "";
    doneButton.SetActive(false);
    Run(std::move(to), old_place, new_place);
  }

 private:
  Task<> Run(VSRankModel to, int old_place, int new_place) {
    place = Place(old_place);
    co_await Delay(500);
    SoundManager::Instance().Play(up ? SoundType::UpLevel : SoundType::DownLevel);
    co_await ScaleTo(light, up ? 1.3f : 0.7f, 0.2, Ease::OutCubic);
    rank->Show(to);
    name = RankText(to);
    glow.SetActive(up);
    rays.SetActive(up && another);
    co_await ScaleTo(light, 1, 0.25, Ease::OutCubic);
    if (new_place != old_place) co_await CountPlaces(old_place, new_place);
    doneButton.SetActive(true);
    doneButton.SetAlpha(0);
    FadeTo(doneButton, 1, 0.2);
  }
  Task<> CountPlaces(int from, int to) {  // a tap shows the end
    skip.SetActive(true);
    bool skipped = false;
    skip.SetClick([&] { skipped = true; });
    for (int at = from; at != to && !skipped; at += at < to ? 1 : -1) {
      place = Place(at);
      const double until = RunningTime() + kPlaceSeconds;
      co_await Until([&] { return skipped || RunningTime() >= until; });
    }
    place = Place(to);
    skip.SetClick({});
    skip.SetActive(false);
  }
  static std::string Place(int number) { return I18N::TextWithArgs("vs_place", {std::to_string(number)}); }

  Object light = ui("light"), glow = ui("glow"), rays = ui("rays"), moved = ui("moved");
  RankImage* rank = Open<RankImage>(light);
  Text name = ui("name"), place = ui("place"), counted = ui("counted");
  Button skip = ui("skip");
  bool up = false, another = false;  // rank, not only a level
};

class HeartsDialog : public BaseDialog {  // those that are left before a rank is lost
 public:
  void Break(int left, int of) {
    Tracker::Send("v2_battle_mode_rank_revive", "window_show");
    SetTitle(I18N::Text("vs_heart_lost"));
    SetMessage(left > 0 ? I18N::TextWithArgs("vs_hearts_left", {std::to_string(left)})
                        : I18N::Text("vs_no_heart_left"));
    while (hearts.ChildCount() < of) MakeLayout("RankHeart", hearts);
    for (int i = 0; i < hearts.ChildCount(); ++i) {
      hearts.Child(i).SetActive(i < of);
      hearts.Child(i).Find("whole").SetActive(i <= left);
    }
    Run(hearts.Child(left));
  }
  void Revive() {
    Tracker::Send("v2_battle_mode_rank_revive", "window_show");
    SetTitle(I18N::Text("vs_revived"));
    SetMessage(I18N::Text("vs_revived_about"));
    while (hearts.ChildCount() < 1) MakeLayout("RankHeart", hearts);
    for (int i = 0; i < hearts.ChildCount(); ++i) hearts.Child(i).SetActive(i == 0);
    hearts.Child(0).Find("whole").SetActive(true);
  }

 private:
  Task<> Run(Object heart) {
    co_await Delay(1000);
    SoundManager::Instance().Play(SoundType::DownStar);
    const Object whole = heart.Find("whole");
    co_await ScaleTo(whole, 1.3f, 0.12).Next(ScaleTo(whole, 0, 0.25));
    whole.SetActive(false);
    co_await Delay(2000);
    Dismiss();
  }
  Object hearts = ui("hearts");
};

// --- the season's rewards ---

class RankRewardRow : public View {
 public:
  void Show(const VSRankRewardModel& reward, bool reached) {
    rank->Show(reward.RankInfo);
    name = RankText(reward.RankInfo);
    about = reward.RankDescription;
    const std::string more = reward.RewardDescription;
    const bool top = reward.RankInfo.GetRank() == Ranks::Vantarch;
    Button(object).SetClick([more, top] {
      if (more.empty()) return;
      if (top) Tracker::Send("battle_mode_home", "rank_reward_click_vantarch_info");
      if (top && GodsCome()) ShowGods();
      else Prompt::Alert(more);
    });
    for (size_t i = 0; i < std::size(slots); ++i) {
      const bool there = i < reward.Rewards.size();
      slots[i]->object.Parent().SetActive(there);
      if (!there) continue;
      slots[i]->Show(reward.Rewards[i]);
      slots[i]->ShowState(reward.Status == VSRankRewardModel::RewardStatus::Received ? "received" : "");
    }
    const size_t rest = reward.Rewards.size() - std::min(reward.Rewards.size(), std::size(slots));
    others = rest > 0 ? "+" + std::to_string(rest) : "";
    object.SetAlpha(reached ? 1 : 0.6f);
  }

 private:
  RankImage* rank = Open<RankImage>(ui("rank"));
  Text name = ui("name"), about = ui("about"), others = ui("others");
  ItemSlot* slots[2] = {Open<ItemSlot>(ui("first")), Open<ItemSlot>(ui("second"))};
};

class SeasonRewardsDialog : public BaseDialog {
 public:
  void Fill(std::shared_ptr<const VSSeasonModel> from, int tab) {
    Take(std::move(from));
    SetTitle(SeasonText(season->SeasonID, season->Title));
    const bool keeps = !season->KeepsakeTasksID.empty();
    tabs.SetActive(keeps);
    if (keeps && tab > 0 && tab < tabs.ChildCount()) Toggle(tabs.Child(tab)).Set(true);
    const VSRecordModel record = season->Record.value_or(VSRecordModel());
    const float more = CountDeeds(record) ? kDeeds : 0;
    box.SetHeight(kRecord + more);
    tabs.SetPosition(tabs_at - Vec2{0, more});
    pages.SetEdges(32, 0, 32, (keeps ? kBelowTabs : kBelowRecord) + more);
    played = std::to_string(record.Wins + record.Fails);
    won = std::to_string(record.Wins);
    lost = std::to_string(record.Fails);
    who->FollowSelf();
    singer->Show(OwnTeam().front());
    best->Show(record.MaxRankInfo);
    list.Rows<RankRewardRow>(
        176, [this] { return rows.size(); },
        [this](RankRewardRow& row, int i) { row.Show(*rows[size_t(i)], !Above(rows[size_t(i)]->RankInfo)); });
    list.Reload();
    const auto next = std::ranges::find_if(rows, [this](const auto* row) { return !Above(row->RankInfo); });
    list.JumpTo(static_cast<int>(next - rows.begin()), 0.5f, 0.5f);
  }

 private:
  static constexpr float kRecord = 232, kDeeds = 56, kBelowRecord = 392, kBelowTabs = 524;
  bool CountDeeds(const VSRecordModel& record) {  // false: there are none
    const auto show = [](const Text& line, const char* text, int count) {
      line.SetActive(count > 0);
      line = I18N::TextWithArgs(text, {std::to_string(count)});
    };
    show(assaults, TextKey("vs_assault_kills"), record.BossAssaultKills);
    show(as_god, TextKey("vs_divinity_times"), record.DivinityDisplayTimes);
    return assaults.Active() || as_god.Active();
  }
  void Created() override {
    Open<KeepsakesPage>(ui("keepsakes"));
    PairTabs(tabs, pages);
    Seasons::Changed.Subscribe(this, [this] {  // a prize was handed out, or another season has begun
      if (season->SeasonID != AppState::SeasonID()) return Dismiss();
      Take(AppState::Season);
      list.Reload(1 - list.Position());
    });
  }
  void Take(std::shared_ptr<const VSSeasonModel> now) {
    season = std::move(now);
    rows.clear();
    for (const VSRankRewardModel& reward : season->RankRewards)
      if (!reward.Rewards.empty() || reward.RankInfo.GetRank() == Ranks::Vantarch) rows.push_back(&reward);
    std::ranges::reverse(rows);
  }
  bool Above(VSRankModel level) const {  // what the player has never reached
    level.Star = 0;
    return !season->Record || !season->Record->MaxRankInfo || level.IsAbove(*season->Record->MaxRankInfo);
  }
  std::shared_ptr<const VSSeasonModel> season;
  std::vector<const VSRankRewardModel*> rows;
  Object box = ui("record"), tabs = ui("tabs"), pages = ui("pages");
  const Vec2 tabs_at = tabs.Position();
  List list = ui("list");
  Text played = ui("played"), won = ui("won"), lost = ui("lost");
  Text assaults = ui("assaults"), as_god = ui("asGod");
  NameBox* who = Open<NameBox>(ui("who"));
  Figure* singer = Object(ui("singer")).Add<Figure>();
  RankImage* best = Open<RankImage>(ui("best"));
};

const LinkedDialog kLink{"vs_rank_reward", [](const BusEvent& jump) {
                           const auto tab = jump.QueryParams.find("dialog_index");
                           ShowSeasonRewards(tab == jump.QueryParams.end() ? 0 : std::atoi(tab->second.c_str()));
                         }};

}  // namespace

Task<> ShowRankChange(VSRankModel before, VSRankModel after) {
  auto* dialog = DialogManager::GetDialog<RankChangeDialog>();
  dialog->doneButton.SetClick([dialog] { dialog->DismissWithOKSE(); });
  dialog->ShowWithOKSE();
  dialog->Change(std::move(before), std::move(after));
  co_await dialog->WaitForDismiss();
}

Task<> ShowLostHeart(int left, int of) {
  auto* dialog = DialogManager::GetDialog<HeartsDialog>();
  dialog->doneButton.SetClick([dialog] { dialog->DismissWithOKSE(); });
  dialog->Break(left, of);
  dialog->Show();
  co_await dialog->WaitForDismiss();
}

Task<> ShowRevival() {
  auto* dialog = DialogManager::GetDialog<HeartsDialog>();
  dialog->doneButton.SetClick([dialog] { dialog->DismissWithOKSE(); });
  dialog->Revive();
  dialog->Show();
  co_await dialog->WaitForDismiss();
}

void ShowSeasonRewards(int tab) {
  if (!AppState::Season) return;
  Tracker::Send("battle_mode_home", "click_show_rank_reward");
  auto* dialog = DialogManager::GetDialog<SeasonRewardsDialog>();
  dialog->closeButton.SetClick([dialog] { dialog->DismissWithCancelSE(); });
  dialog->Fill(AppState::Season, tab);
  dialog->ShowWithOKSE();
}

}  // namespace game
