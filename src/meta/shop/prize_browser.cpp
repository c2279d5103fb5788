// All that a pool's rotation holds: by category, with what the player has already drawn.

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "meta/shop/pool_view.h"
#include "platform/ui/list.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kColumns = 3;
constexpr float kTitle = 152, kCells = 400;  // heights

struct Category {
  LotteryRewardCategory type;
  const char *title, *about;
};
constexpr Category kCategories[] = {
    {LotteryRewardCategory::None, TextKey("prizes_other"), TextKey("prizes_other_about")},
    {LotteryRewardCategory::SeasonLimited, TextKey("prizes_season_limited"), TextKey("prizes_season_limited_about")},
    {LotteryRewardCategory::Activity, TextKey("prizes_activity"), TextKey("prizes_activity_about")},
    {LotteryRewardCategory::Season, TextKey("prizes_season"), TextKey("prizes_season_about")},
    {LotteryRewardCategory::Banner, TextKey("prizes_banner"), TextKey("prizes_banner_about")},
    {LotteryRewardCategory::VSPassPremium, TextKey("prizes_pass"), TextKey("prizes_pass_about")},
};

class PrizeTitle : public View {
 public:
  void Show(LotteryRewardCategory type) {
    const auto known = std::ranges::find(kCategories, type, &Category::type);
    const Category& category = known == std::end(kCategories) ? kCategories[0] : *known;
    title = I18N::Text(category.title);
    about = I18N::Text(category.about);
  }

 private:
  Text title = ui("title"), about = ui("about");
};

class PrizeBrowserDialog : public BaseDialog {
 public:
  void Load(const LotteryModelV2& pool) {
    probabilities_ = pool.Probabilities;
    won_ = pool.Rotate->Wins;
    for (const CategorizedRewardModel& prize : pool.Rotate->AllRewards) {
      if (!prize.Reward) continue;
      const auto group =
          std::ranges::find(groups_, prize.Category, [](const auto& known) { return known[0].Category; });
      if (group == groups_.end()) groups_.push_back({prize});
      else group->push_back(prize);
    }
    for (const auto& group : groups_)
      for (int first = -kColumns; first < static_cast<int>(group.size()); first += kColumns)
        rows_.push_back({&group, first});
    prizes.SetSource({.count = [this] { return static_cast<int>(rows_.size()); },
                      .size = [this](int row) { return rows_[row].first < 0 ? kTitle : kCells; },
                      .view = [this](int row) { return Fill(rows_[row]); }});
    prizes.Reload();
    oddsButton.OnClick([this, event = PoolKind::Of(pool.Type)->event] {
      Tracker::Send(event, "click_probability");
      ShowOdds(probabilities_);
    });
  }

 private:
  struct Row {
    const std::vector<CategorizedRewardModel>* group;
    int first;  // below 0: the title
  };
  View* Fill(const Row& row) {
    if (row.first < 0) {
      auto* title = prizes.Take<PrizeTitle>();
      title->Show(row.group->front().Category);
      return title;
    }
    auto* cells = prizes.Take<CellRow>();
    cells->Show<ItemSlot>(kColumns, row.first, static_cast<int>(row.group->size()), 20, [&](ItemSlot& slot, int i) {
      const CategorizedRewardModel& prize = (*row.group)[i];
      ItemLook look = LookOf(*prize.Reward);
      if (prize.Tag == CategorizedRewardModel::TagType::Limited) look.badge = I18N::Text("prizes_limited");
      slot.Show(look);
      slot.ShowState(std::ranges::find(won_, prize.RewardID) == won_.end() ? "" : "received");
    });
    return cells;
  }

  std::vector<std::vector<CategorizedRewardModel>> groups_;
  std::vector<Row> rows_;
  std::vector<ProbabilitiesModel> probabilities_;
  std::vector<std::string> won_;
  List prizes = ui("prizes");
  Button oddsButton = ui("oddsButton");
};

}  // namespace

void ShowPrizesOf(const LotteryModelV2& pool) {
  if (!pool.Rotate) return;
  auto* dialog = DialogManager::GetIndependentDialog<PrizeBrowserDialog>();
  dialog->Load(pool);
  dialog->ShowWithOKSE();
}

}  // namespace game
