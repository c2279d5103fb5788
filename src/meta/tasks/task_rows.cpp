#include "meta/tasks/task_rows.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "models/milestones.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

Task<> ClaimAndShow(Task<Rewards> (*claim)(std::string), std::string tid) {
  co_await ShowRewardsTogether(co_await claim(std::move(tid)));
}

ItemLook PointsOf(const TaskModel& task, RewardType type) {  // all together, as a number
  ItemLook points{.count = 0};
  for (const RewardModel& reward : task.Rewards) {
    if (reward.GetRewardType() != type) continue;
    points.drawing = LookOf(reward).drawing;
    *points.count += reward.Quantity.value_or(0);
  }
  return points;
}

class TaskHead : public View {
 public:
  void Show(const TaskGroup& group, bool done) {
    title = done ? I18N::Text("tasks_done") : group.title;
    left.Until(group.expiration, TextKey("tasks_reset_in"), TextKey("tasks_expired"));
  }

 private:
  Text title = ui("title");
  TimeLeft left = ui("left");
};
constexpr float kHead = 64, kCell = 176;

}  // namespace

TaskGroup GroupOf(const TaskKind& kind, const std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel>& period,
                  std::string title) {
  TaskGroup group{.kind = &kind, .title = std::move(title)};
  if (!period) return group;
  group.expiration = period->Expiration;
  for (const auto& chain : period->TaskModels)
    if (const TaskModel* open = Current(chain)) group.tasks.push_back(*open);
  return group;
}

std::vector<TaskRow> Rows(const std::vector<TaskGroup>& groups) {
  std::vector<TaskRow> rows;
  const auto add = [&](const TaskGroup& group, std::initializer_list<TaskRewardStatus> statuses) {
    const size_t begin = rows.size();
    for (const TaskRewardStatus status : statuses)
      for (const TaskModel& task : group.tasks)
        if (task.Status == status) rows.push_back({&group, task, rows.size() == begin});
  };
  for (const TaskGroup& group : groups)
    add(group, {TaskRewardStatus::CompleteNotReceived, TaskRewardStatus::Incomplete});
  for (const TaskGroup& group : groups) add(group, {TaskRewardStatus::Received});
  return rows;
}

const char* StateOf(TaskRewardStatus status) {
  if (status == TaskRewardStatus::CompleteNotReceived) return "claimable";
  return status == TaskRewardStatus::Received ? "received" : "";
}

void TaskCell::Show(const TaskRow& row) {
  const TaskModel& task = row.task;
  const bool done = task.Status == TaskRewardStatus::Received;
  for (const Object& look : looks.Children())
    look.SetActive(look.Name() == (done ? "received" : row.group->kind->look));
  name = task.Desc;
  name.SetAlpha(done ? 0.5f : 1);

  // The points stand in the prize's place, or beside it.
  const RewardType type = row.group->kind->points;
  const auto other =
      std::ranges::find_if(task.Rewards, [=](const auto& reward) { return reward.GetRewardType() != type; });
  const ItemLook paid = PointsOf(task, type);
  const bool pays = *paid.count > 0, beside = other != task.Rewards.end();
  prize->object.SetActive(beside || pays);
  prize->Show(beside ? LookOf(*other) : paid);
  points = "+" + std::to_string(*paid.count);
  points.Parent().SetActive(beside && pays);
  coin.DestroyChildren();
  if (beside && pays) MakeLayout(paid.drawing, coin);

  progress.SetActive(task.NeedProgress);
  left.SetActive(!task.NeedProgress);
  if (task.NeedProgress) {
    progressText = std::to_string(task.Finish) + "/" + std::to_string(task.Target);
    progressBar.SetAmount(static_cast<float>(task.Finish) / static_cast<float>(std::max(task.Target, 1)));
  } else {
    left.Until(row.group->expiration, TextKey("tasks_reset_in"), TextKey("tasks_expired"));
  }

  received.SetActive(done);
  getButton.SetActive(task.Status == TaskRewardStatus::CompleteNotReceived);
  getButton.SetTask([claim = row.group->kind->claim, tid = task.Tid] {
    Tracker::Send("v2_holiday_click", "task");
    return ClaimAndShow(claim, tid);
  });
}

TaskList::TaskList() {
  list.SetSource({[this] { return static_cast<int>(lines_.size()); },
                  [this](int i) { return lines_[static_cast<size_t>(i)].head ? kHead : kCell; },
                  [this](int i) { return Fill(lines_[static_cast<size_t>(i)]); }});
}

void TaskList::Show(std::vector<TaskGroup> groups) {
  groups_ = std::move(groups);
  rows_ = Rows(groups_);
  lines_.clear();
  for (const TaskRow& row : rows_) {
    if (row.first) lines_.push_back({&row, true});
    lines_.push_back({&row, false});
  }
  list.Reload(list.Position() == 1 ? 0 : 1 - list.Position());
}

View* TaskList::Fill(const Line& line) {
  if (line.head) {
    auto* head = list.Take<TaskHead>();
    head->Show(*line.row->group, line.row->task.Status == TaskRewardStatus::Received);
    return head;
  }
  auto* cell = list.Take<TaskCell>();
  cell->Show(*line.row);
  return cell;
}

}  // namespace game
