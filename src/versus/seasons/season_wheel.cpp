#include "versus/seasons/season_wheel.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "shell/widgets/items.h"
#include "versus/seasons/season_points.h"

namespace game {
namespace {

using State = BattleActiveRewardsModel::LotteryPoolState;

const std::vector<LotteryModelV2>& Boards() {
  static const std::vector<LotteryModelV2> none;
  const auto& boards = SeasonPoints().Prizes.LotteryModels;
  return boards ? *boards : none;
}

class BoardTab : public View {
 public:
  void Show(const LotteryModelV2& board, const std::string& title, bool chosen, bool locked) {
    const auto first = std::ranges::min_element(board.Probabilities, {}, &ProbabilitiesModel::Pos);
    prize->object.SetActive(first != board.Probabilities.end() && !first->Rewards.empty());
    if (prize->object.Active()) prize->Show(first->Rewards.front());
    name = title;
    mark.SetActive(chosen);
    object.SetAlpha(locked ? 0.5f : 1);
  }

 private:
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Text name = ui("name");
  Object mark = ui("chosen");
};

}  // namespace

void SeasonWheel::Created() {
  SeasonPoints().Changed.Subscribe(this, [this] { Follow(); });
}

void SeasonWheel::Open(int wanted) {
  object.SetActive(!Boards().empty());
  if (Boards().empty()) return;
  const auto open = std::ranges::find_if(Boards(), [](const auto& board) { return !board.CheckHasAll(); });
  const auto board = wanted < 0 ? open - Boards().begin() : wanted;
  Show(std::min(static_cast<size_t>(board), Boards().size() - 1));
}

void SeasonWheel::Show(size_t board) {
  shown = board;
  won = Boards()[board].CheckHasAll();
  const BattleActiveRewardsModel& all = SeasonPoints().Prizes;
  for (size_t i = 0; i < Boards().size(); ++i) {
    const auto at = static_cast<int>(i);
    BoardTab* tab = at < tabs.ChildCount() ? tabs.Child(at).Get<BoardTab>() : game::Open<BoardTab>(tabs);
    tab->Show(Boards()[i], all.GetTitle(i), i == board, all.GetStateOfIndex(i) == State::Unavailable);
    Button(tab->object).SetClick([this, i] { Show(i); });
  }
  const bool closed = all.GetStateOfIndex(board) == State::Unavailable;
  open.SetActive(!closed);
  locked.SetActive(closed);
  if (closed) locked = I18N::TextWithArgs("wheel_locked", {all.GetTitle(board - 1)});
  pool->Show(Boards()[board].ID, SeasonPoints());
}

// The player has seen what he drew.
void SeasonWheel::Follow() {
  if (pool->Drawing() || shown >= Boards().size()) return;
  const bool cleared = !won && Boards()[shown].CheckHasAll();
  if (cleared) Prompt::Alert(I18N::TextWithArgs("wheel_cleared", {SeasonPoints().Prizes.GetTitle(shown)}));
  if (cleared) Open(-1);
  else Show(shown);
}

}  // namespace game
