#include "versus/seasons/keepsakes.h"

#include "foundation/i18n.h"
#include "models/milestones.h"
#include "models/season.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/widgets/items.h"

namespace game {
namespace {

constexpr int kOfKeepsakes = 2;  // the type of their tasks

ItemLook LookOfKeepsake(const std::string& id) { return {.name = I18N::Text("keepsake"), .drawing = id}; }
const RewardKind kKeepsake(RewardType::Keepsake,
                           [](const RewardModel& reward) { return LookOfKeepsake(reward.Keepsake->ID); });

struct Chains {
  std::vector<std::vector<TaskModel>> tasks;
  void Json(JsonFields& f) { f("tasks", tasks); }
};
Task<Chains> Ask() {
  const Params list{{"id", AppState::Season ? AppState::Season->KeepsakeTasksID : ""}};
  return NetworkHelper::TrySimpleGetRequestAsync<Chains>("/korvandel/battle/keepsake/tasks", list);
}

// The step that a chain is at; none when that leads to no keepsake.
std::optional<TaskModel> Present(std::vector<TaskModel> chain) {
  const Milestones steps(std::move(chain));
  if (steps.tasks.empty()) return std::nullopt;
  const auto reached =
      std::ranges::find_if(steps.tasks, [&](const TaskModel& t) { return t.Target >= steps.progress; });
  const TaskModel& at = reached == steps.tasks.end() ? steps.tasks.back() : *reached;
  const bool leads = at.Type == kOfKeepsakes && at.Keepsake && !at.Keepsake->ID.empty() && !at.Rewards.empty();
  return leads ? std::optional(*steps.Next()) : std::nullopt;
}

class KeepsakeRow : public View {
 public:
  void Show(const TaskModel& step) {
    keepsake->object.SetActive(step.Keepsake.has_value());
    if (step.Keepsake) keepsake->Show(LookOfKeepsake(step.Keepsake->ID));
    name = step.Desc;
    progress = std::to_string(step.Finish) + "/" + std::to_string(step.Target);
    bar.SetAmount(static_cast<float>(step.Finish) / static_cast<float>(std::max(step.Target, 1)));
    prize->object.SetActive(!step.Rewards.empty());
    if (!step.Rewards.empty()) prize->Show(step.Rewards.front());
    prize->ShowState(step.Status == TaskRewardStatus::Received ? "received" : "");
  }

 private:
  ItemSlot *keepsake = Open<ItemSlot>(ui("keepsake")), *prize = Open<ItemSlot>(ui("prize"));
  Text name = ui("name"), progress = ui("progress");
  Image bar = ui("bar");
};

}  // namespace

void KeepsakesPage::Shown() {
  list.Rows<KeepsakeRow>(
      176, [this] { return rows.size(); }, [this](KeepsakeRow& row, int i) { row.Show(rows[static_cast<size_t>(i)]); });
  load = Load();
}

Task<> KeepsakesPage::Load() {
  rows.clear();
  list.Reload();
  const auto chains = co_await ExceptionHelper::ManualRetry(Ask);
  if (!chains) co_return;
  for (const auto& chain : chains->tasks)
    if (auto step = Present(chain)) rows.push_back(std::move(*step));
  list.Reload();
}

}  // namespace game
