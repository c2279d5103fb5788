// Whom one has beaten: each boss of a collection, how often, and what the first win has brought.

#include <algorithm>

#include "foundation/i18n.h"
#include "modes/bossfight/screens.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/ui/list.h"
#include "shell/widgets/items.h"
#include "versus/seasons/collection_dialog.h"

namespace game {
namespace {

class BeatenBoss : public View {
 public:
  void Show(const CollectionModel& boss) {
    slot->Show(RewardModel{.Type = RewardType::Role, .Role = boss.Role});
    slot->ShowState(boss.Count > 0 ? "owned" : "");
    name = boss.Role.Title;
    times = boss.Count > 0 ? I18N::TextWithArgs("boss_fight_beaten_times", {std::to_string(boss.Count)}) : boss.Desc;
    prize->object.SetActive(boss.Reward.has_value());
    if (!boss.Reward) return;
    prize->Show(boss.Reward->Reward);
    prize->ShowState(boss.Reward->Status == static_cast<int>(TaskRewardStatus::Received) ? "received" : "");
  }

 private:
  ItemSlot *slot = Open<ItemSlot>(ui("boss")), *prize = Open<ItemSlot>(ui("prize"));
  Text name = ui("name"), times = ui("times");
};

class BeatenBossesDialog : public BaseDialog {
 public:
  void Fill(std::vector<CollectionModel> all) {
    bosses = std::move(all);
    const auto won = std::ranges::count_if(bosses, [](const CollectionModel& boss) { return boss.Count > 0; });
    count = std::to_string(won) + "/" + std::to_string(bosses.size());
    rows.Rows<BeatenBoss>(
        232, [this] { return static_cast<int>(bosses.size()); },
        [this](BeatenBoss& row, int i) { row.Show(bosses[size_t(i)]); });
    rows.Reload();
    closeButton.SetClick([this] { DismissWithOKSE(); });
  }

 private:
  std::vector<CollectionModel> bosses;
  Text count = ui("count");
  List rows = ui("rows");
};

Task<CollectionRolesModel> Fetch(std::string collection) {
  auto found = co_await NetworkHelper::TrySimpleGetRequestAsync<CollectionRolesModel>("/korvandel/role/collection",
                                                                                      {{"collection_id", collection}});
  if (found.collectionRoles.empty()) throw NoResponseException();
  co_return found;
}
Task<> Show(std::string collection) {
  const auto all = co_await ExceptionHelper::ManualRetry([&] { return Fetch(collection); });
  if (!all) co_return;
  auto* dialog = co_await MakeCollectionDialog<BeatenBossesDialog>(collection);
  if (!dialog) co_return;
  dialog->Fill(all->collectionRoles);
  dialog->ShowWithOKSE();
}

}  // namespace

void ShowBeaten(const std::string& collection) { Show(collection); }

}  // namespace game
