#include "versus/seasons/prize_boards.h"

#include <algorithm>

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "shell/widgets/rewards.h"
#include "versus/seasons/season_points.h"

namespace game {
namespace {

constexpr size_t kLeastSteps = 12;  // of the light that runs over what is left

const BattleActiveRewardsModel& All() { return SeasonPoints::Instance().rewards; }
const std::vector<LotteryModelV2>& Boards() {
  static const std::vector<LotteryModelV2> none;
  return All().LotteryModels ? *All().LotteryModels : none;
}
using State = BattleActiveRewardsModel::LotteryPoolState;

}  // namespace

void PrizeBoards::Created() {
  draw.SetTask([this] { return Draw(); });
  Button(odds).OnClick([this] { ShowOdds(board.Probabilities); });
}

void PrizeBoards::Open(int wanted) {
  object.SetActive(!Boards().empty());
  if (Boards().empty()) return;
  const auto open = std::ranges::find_if(Boards(), [](const auto& b) { return !b.CheckHasAll(); });
  const auto first = open == Boards().end() ? Boards().size() - 1 : static_cast<size_t>(open - Boards().begin());
  Show(wanted < 0 ? first : std::min(static_cast<size_t>(wanted), Boards().size() - 1));
}
void PrizeBoards::Refresh() {
  if (!running && number < Boards().size()) Show(number);
}

void PrizeBoards::Show(size_t index) {
  const bool another = board.ID != Boards()[index].ID;
  number = index;
  board = Boards()[index];
  std::ranges::stable_sort(board.Probabilities, {}, &ProbabilitiesModel::Pos);
  while (tabs.ChildCount() < static_cast<int>(Boards().size())) MakeLayout("BoardTab", tabs);
  for (size_t i = 0; i < Boards().size(); ++i) {
    const Button tab(tabs.Child(static_cast<int>(i)));
    tab.SetCaption(All().GetTitle(i));
    tab.Find("chosen").SetActive(i == index);
    tab.SetAlpha(All().GetStateOfIndex(i) == State::Unavailable ? 0.5f : 1);
    tab.SetClick([this, i] {
      if (!running) Show(i);
    });
  }
  while (slots.size() < board.Probabilities.size()) slots.push_back(game::Open<ItemSlot>(grid));
  for (size_t i = 0; i < slots.size(); ++i) {
    slots[i]->object.SetActive(i < board.Probabilities.size());
    if (!slots[i]->object.Active()) continue;
    slots[i]->object.SetSize({168, 202});
    if (const Rewards& rewards = board.Probabilities[i].Rewards; !rewards.empty()) slots[i]->Show(rewards.front());
    slots[i]->ShowState(Won(i) ? "received" : "");
    Button(slots[i]->object).SetClick([this, i] {
      if (!running) ShowPrize(i);
    });
  }
  if (another) ShowPrize(0);

  const State state = All().GetStateOfIndex(index);
  draw.SetClickable(state == State::Drawing && Price() > 0);
  if (state == State::Finished) draw.SetCaption(I18N::Text("wheel_finished"));
  else if (state == State::Unavailable)
    draw.SetCaption(I18N::TextWithArgs("wheel_locked", {All().GetTitle(index - 1)}));
  else draw.SetCaption(I18N::TextWithArgs("wheel_draw", {std::to_string(Price())}));
}

void PrizeBoards::ShowPrize(size_t place) {
  if (place >= board.Probabilities.size() || board.Probabilities[place].Rewards.empty()) return;
  shown->Show(board.Probabilities[place].Rewards.front());
}

bool PrizeBoards::Won(size_t place) const {
  return std::ranges::find(board.OwnedProbabilityIDs, board.Probabilities[place].Pid) !=
         board.OwnedProbabilityIDs.end();
}
int PrizeBoards::Price() const {
  const auto payment = std::ranges::find(board.Payments, PType::SeasonActivePoint, &PaymentModel::PType);
  return payment == board.Payments.end() ? 0 : payment->Quantity;
}

Task<> PrizeBoards::Draw() {
  running = true;
  const Scope done([this] {
    running = false;
    Refresh();
  });
  const auto got = co_await SeasonPoints::Instance().Claim(SeasonPoints::Kind::Board, board.ID, Price());
  if (!got) co_return;
  co_await RunTo(got->data["pid"].String());
  co_await ShowRewardsTogether(got->rewards);
  co_await NextFrame();  // the boards come anew meanwhile
  if (number >= Boards().size() || !Boards()[number].CheckHasAll()) co_return;
  Prompt::Alert(I18N::TextWithArgs("wheel_cleared", {All().GetTitle(number)}));
  number = std::min(number + 1, Boards().size() - 1);
}

// The light runs over what is left, ever slower, and stops at the prize.
Task<> PrizeBoards::RunTo(std::string prize) {
  std::vector<size_t> left;
  for (size_t i = 0; i < board.Probabilities.size(); ++i)
    if (!Won(i)) left.push_back(i);
  if (left.empty()) co_return;
  const auto found = std::ranges::find_if(left, [&](size_t i) { return board.Probabilities[i].Pid == prize; });
  const auto end = static_cast<size_t>(found == left.end() ? 0 : found - left.begin());
  const size_t steps = left.size() == 1 ? 0 : (kLeastSteps / left.size() + 1) * left.size() + end;
  for (size_t step = 0; step <= steps; ++step) {
    const size_t place = left[step % left.size()];
    slots[place]->ShowState("claimable");
    ShowPrize(place);
    SEPlayer::Instance().PlayOneShot("SE_Click");
    co_await Delay(60 +
                   220. * static_cast<double>(step * step) / static_cast<double>(std::max<size_t>(steps * steps, 1)));
    if (step < steps) slots[place]->ShowState("");
  }
  SEPlayer::Instance().PlayOneShot("SE_Up_Level");
  co_await ScaleTo(shown->object, 1.15f, 0.15).Next(ScaleTo(shown->object, 1, 0.25));
  co_await Delay(200);
}

}  // namespace game
