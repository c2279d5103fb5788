#include "shell/widgets/rewards.h"

#include "foundation/dialog.h"
#include "shell/widgets/items.h"

namespace game {
namespace {

class GetRewardDialog : public BaseDialog {
 public:
  void Load(const RewardModel& reward) { Open<ItemSlot>(Content())->Show(reward); }
};

}  // namespace

Task<> ShowRewards(Rewards rewards) {
  for (const RewardModel& reward : rewards) {
    auto* dialog = DialogManager::GetIndependentDialog<GetRewardDialog>();
    dialog->Load(reward);
    dialog->doneButton.OnClick([dialog] { dialog->DismissWithOKSE(); });
    dialog->Show();
    co_await dialog->WaitForDismiss();
  }
}
Task<> ShowRewardsTogether(Rewards rewards) { return ShowRewards(std::move(rewards)); }
Task<> OpenGift(RewardModel reward) { return ShowRewards({std::move(reward)}); }
Task<> ListGifts(Rewards rewards) { return ShowRewards(std::move(rewards)); }
Task<> OpenGifts(Rewards rewards) { return ShowRewards(std::move(rewards)); }

}  // namespace game
